#include "tests/specimen/ui_options.h"

#include "engine/platform/preferences.h"
#include "foundation/ui/user_setting.h"
#include "tests/specimen/windows.h"

SCENE_FIELDS(UI_Options, Languages, Music, Sounds, Mute, Volume, Track)

namespace {

constexpr const char *kVolumeKey = "Specimen_Volume";
constexpr float kDefaultVolume = 0.4f;
constexpr std::string_view kTrackPrefix = "Specimen_Track_"; // of a track's text; the name of its sound file follows

} // namespace

void UI_Options::Init() {
    FocusRows::Row languages;
    for (const auto &toggle : Languages) {
        toggle->changed = Callback(this, &UI_Options::applyLanguage);
        languages.push_back(&toggle->object());
    }
    Music->changed = Sounds->changed = Callback(this, &UI_Options::applySound);
    Mute->changed = Callback(this, &UI_Options::applyMute);
    Volume->changed = Callback(this, &UI_Options::applyVolume);
    Track->changed = Callback(this, &UI_Options::applyTrack);
    SetUpButtonLink(FocusRows({ToList(BackButton), languages, ToList(Music, Sounds, Mute), ToList(Volume), ToList(Track)}));
    UI_Control::Init();
    Volume->setValue(Preferences::current().real(kVolumeKey, kDefaultVolume));
    Track->setValue("Specimen_Track_Common"); // the music that the scene plays
}

Task UI_Options::Show() {
    showSettings();
    co_await UI_Control::Show();
}

void UI_Options::showSettings() {
    const UserSettingSave &settings = UserSetting::Share->setting();
    isUpdatingWidgets_ = true;
    const auto languages = Language::Languages();
    for (std::size_t i = 0; i < Languages.size(); ++i)
        Languages[i]->setValue(settings._language() == languages[i].first);
    Music->setValue(settings._bgm());
    Sounds->setValue(settings._sfx());
    Mute->setValue(!settings._bgm() && !settings._sfx());
    isUpdatingWidgets_ = false;
}

void UI_Options::save() {
    applyVolume(); // music that has just started has its own volume
    UserSetting::Share->SaveSetting();
    showSettings();
}

void UI_Options::applyLanguage() {
    const auto languages = Language::Languages();
    if (isUpdatingWidgets_)
        return;
    for (std::size_t i = 0; i < Languages.size(); ++i)
        if (Languages[i]->value() && UserSetting::Share->setting()._language() != languages[i].first) {
            UserSetting::Share->SetLanguage(languages[i].first);
            save();
        }
}

void UI_Options::applySound() {
    if (isUpdatingWidgets_)
        return;
    UserSetting::Share->BGM_Mute(!Music->value());
    UserSetting::Share->SFX_Mute(!Sounds->value());
    save();
}

void UI_Options::applyMute() {
    if (isUpdatingWidgets_)
        return;
    UserSetting::Share->BGM_Mute(Mute->value());
    UserSetting::Share->SFX_Mute(Mute->value());
    save();
}

void UI_Options::applyTrack() {
    UserSetting::Share->SetBGM(Audio::current().clip("Sound/" + Track->value().substr(kTrackPrefix.size())));
    save();
}

void UI_Options::applyVolume() {
    Preferences::current().set(kVolumeKey, Volume->value());
    if (AudioSource &music = *UserSetting::Share->BGM; !music.muted())
        music.setVolume(Volume->value());
}
