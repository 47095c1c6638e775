#include "foundation/ui/user_setting.h"

#include "engine/platform/device.h"
#include "engine/platform/localisation.h"
#include "engine/scene/scene_class.h"
#include "foundation/core/alt_debug.h"

using AltDebug::Debug;

SCENE_OPTIONAL(UserSetting, BGM)
SCENE_CLASS(SoundListener)

SharedInstance<UserSetting> UserSetting::Share{"UserSetting"};

namespace {

constexpr float kMusicVolume = 0.4f;

} // namespace

std::vector<std::pair<LanguageEnum, std::string>> Language::Languages() {
    return {{LanguageEnum::CN, "zh-CN"}, {LanguageEnum::TW, "zh-TW"}, {LanguageEnum::EN, "en-US"}, {LanguageEnum::JP, "ja"}};
}

std::string Language::cultureCode(LanguageEnum language) {
    for (const auto &[candidate, code] : Languages())
        if (candidate == language)
            return code;
    return "zh-TW"; // the stored settings are damaged
}

std::optional<LanguageEnum> Language::fromCultureCode(std::string_view code) {
    const std::string_view language = code.substr(0, code.find_first_of("-_"));
    if (language == "zh")
        return code.ends_with("CN") || code.ends_with("SG") ? LanguageEnum::CN : LanguageEnum::TW;
    if (language == "ja")
        return LanguageEnum::JP;
    if (language == "en")
        return LanguageEnum::EN;
    return std::nullopt;
}

SettingRecord UserSetting::settingRecord() {
    if (!setting_) {
        setting_ = std::make_shared<UserSettingSave>();
        setting_->set_language(Language::fromCultureCode(Device::current().systemLanguage()).value_or(LanguageEnum::EN));
    }
    return setting_;
}

UserSettingSave &UserSetting::setting() {
    return *settingRecord();
}

void UserSetting::LoadSetting() {
    if (SettingStore::Share) {
        const SettingRecord saved = SettingStore::Share->currentSetting();
        setting_ = saved ? saved : std::make_shared<UserSettingSave>();
    }
    SFX_Mute(!setting()._sfx());
    BGM_Mute(!setting()._bgm());
    if (temporaryLanguage_)
        setTemporaryLanguage(*temporaryLanguage_);
    else
        SetLanguage(setting()._language());
}

void UserSetting::SaveSetting() {
    if (!SettingStore::Share) {
        Debug::Log("PlayerData.Share IS NULL");
        return;
    }
    SettingStore::Share->putSetting(settingRecord());
    SettingStore::Share->saveSetting();
}

void UserSetting::Init() {
    BGM_Mute(!setting()._bgm());
    SFX_Mute(!setting()._sfx());
}

void UserSetting::SetAngle(int angle) {
    setting().set_angle(angle);
    OnChanged();
}

void UserSetting::SetSpeed(int speed) {
    setting().set_speed(speed);
    OnChanged();
}

void UserSetting::SetDump(bool dump) {
    setting().set_dump(dump);
    OnChanged();
}

void UserSetting::SetVibrate(bool vibrate) {
    setting().set_Vibrate(vibrate);
    OnChanged();
}

void UserSetting::SetVoice(int voice) {
    setting().voice = voice;
    OnChanged();
}

void UserSetting::SetChiStyle(int style) {
    setting().chistyle = style;
    OnChanged();
}

void UserSetting::SetLanguage(LanguageEnum language) {
    temporaryLanguage_.reset();
    setting().set_language(language);
    applyLanguage();
}

void UserSetting::setTemporaryLanguage(LanguageEnum language) {
    temporaryLanguage_ = language;
    setting().setTemporaryLanguage(language);
    applyLanguage();
}

void UserSetting::applyLanguage() {
    const LanguageEnum language = setting()._language();
    Debug::Log("SetLanguage", toText(language));
    Localisation::current().setLanguage(Language::cultureCode(language));
    OnChanged();
}

void UserSetting::BGM_Mute(bool mute) {
    setting().set_bgm(!mute);
    if (BGM) {
        BGM->setMuted(mute);
        if (mute) {
            BGM->setVolume(0);
            BGM->stop();
        } else if (BGM->isPlaying()) {
            return; // it has been playing all the time, so the listeners of OnChanged have nothing to do
        } else {
            BGM->setVolume(kMusicVolume);
            BGM->play();
        }
    }
    OnChanged();
    Debug::Log("BGM.mute:: ", mute);
}

void UserSetting::SFX_Mute(bool mute) {
    setting().set_sfx(!mute);
    if (const SoundListener *listener = World::current().find<SoundListener>())
        if (AudioSource *source = listener->component<AudioSource>())
            source->setMuted(mute);
    OnChanged();
}

void UserSetting::SetBGM(AudioClipRef clip) {
    if (BGM && BGM->clip() != clip)
        BGM->setClip(std::move(clip));
    BGM_Mute(!setting()._bgm());
}

void UserSetting::SetBGM(BGMenum bgm) {
    const std::string path = "Sound/" + std::string(enumName(bgm));
    Debug::Log("SetBGM:: ", path);
    SetBGM(Audio::current().clip(path));
}

void UserSetting::OnChanged() {
    Debug::Log("UserSettingSave:: OnChanged()");
    onChnaged();
}
