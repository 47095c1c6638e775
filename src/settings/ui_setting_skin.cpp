#include "settings/ui_setting_skin.h"

#include "engine/platform/device.h"
#include "foundation/core/build_settings.h"
#include "foundation/ui/user_setting.h"
#include "frontend/ui_main_menu.h"
#include "table/hud/table_hud.h"
#include "table/playing.h"

SCENE_FIELDS(UI_SettingMJSkin, Button_MJSkins, Button_MJSkinSpecial_Information, Button_MJSkinSpecial_Information2, SkinInfo_Alpha1, SkinInfo_Alpha2)
SCENE_FIELDS(UI_SettingMJBackSkin, Button_MJBackSkins)
SCENE_FIELDS(UI_SettingMJTableBackgroundSkin, Button_MJTableBackGroundSkins)
SCENE_FIELDS(UI_SettingFingerSkin, Button_FingerSkins)

namespace {

// A build without such a page has no button for it.
void linkPage(Button &button, const char *setting) {
    const std::string address = BuildSettings::current().text(setting);
    button.object().setActive(!address.empty());
    button.clicked = Callback([address] { Device::current().openAddress(address); });
}

void backToSettings() {
    UI_Control::open("UI_Setting");
}

} // namespace

void SkinWindow::Init() {
    const auto buttons = choices();
    for (std::size_t i = 0; i < buttons.size(); ++i)
        buttons[i]->clicked = Callback(this, &SkinWindow::choose, static_cast<int>(i));
    if (UI_MainMenu::Share)
        BackButton->clicked = Callback(&backToSettings);
    SetUpButtonLink(FocusRows({ToList(BackButton), ToList(buttons)}));
    UI_Control::Init();
}

Task SkinWindow::Show() {
    Refesh();
    co_await UI_Control::Show();
}

void SkinWindow::choose(int index) {
    chosen() = valueOf(index);
    UserSetting::Share->SaveSetting();
    Refesh();
}

void SkinWindow::Refesh() {
    int index = 0;
    for (const Ref<Button> &button : choices())
        button->object().child("Chosen")->setActive(valueOf(index++) == chosen());
}

// --- Tile faces, in the order of the window.

int UI_SettingMJSkin::valueOf(int index) const {
    constexpr MJSkin kSkins[] = {MJSkin::TypeThree, MJSkin::Normal, MJSkin::TypeFour, MJSkin::Western, MJSkin::Special};
    return index < static_cast<int>(std::size(kSkins)) ? static_cast<int>(kSkins[index]) : -1;
}

std::int32_t &UI_SettingMJSkin::chosen() const {
    return UserSetting::Share->setting().skin;
}

void UI_SettingMJSkin::Init() {
    SkinWindow::Init();
    BackButton->clicked = Callback(this, &UI_SettingMJSkin::tellServer);
    linkPage(*Button_MJSkinSpecial_Information, "page.tile_set_1");
    linkPage(*Button_MJSkinSpecial_Information2, "page.tile_set_2");
    SetUpButtonLink(FocusRows({ToList(BackButton), ToList(Button_MJSkins), ToList(Button_MJSkinSpecial_Information2, Button_MJSkinSpecial_Information)}));
}

void UI_SettingMJSkin::Refesh() {
    constexpr float kResting = 0.4f;
    SkinWindow::Refesh();
    const auto pulse = [](TweenAlpha &information, bool on) {
        information.setEnabled(on);
        if (!on)
            information.component<Widget>()->setAlpha(kResting);
    };
    const auto skin = static_cast<MJSkin>(chosen());
    pulse(*SkinInfo_Alpha1, skin == MJSkin::Western);
    pulse(*SkinInfo_Alpha2, skin == MJSkin::Normal || skin == MJSkin::TypeFour);
}

void UI_SettingMJSkin::tellServer() {
    ConnectionManager::Share->SetConnectionMethod({ConnectionCalls::ConnectToServer_PushSetting_()}, ServerCallback(&backToSettings));
}

// --- The others.

std::int32_t &UI_SettingMJBackSkin::chosen() const {
    return UserSetting::Share->setting().backskin;
}

std::int32_t &UI_SettingMJTableBackgroundSkin::chosen() const {
    return UserSetting::Share->setting().tableskin;
}

std::int32_t &UI_SettingFingerSkin::chosen() const {
    return UserSetting::Share->setting().fingerskin;
}

Task UI_SettingFingerSkin::BeforeClose(CloseState state) {
    if (Playing *table = Playing::share())
        table->hud->setup_fingerskin(chosen());
    co_await UI_Control::BeforeClose(state);
}
