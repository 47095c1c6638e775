#include "frontend/variant_choice.h"

#include "data/data_root.h"
#include "data/global_config.h"
#include "data/player_data.h"
#include "engine/platform/localisation.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/label.h"
#include "foundation/ui/tab.h"
#include "foundation/ui/ui_config.h"
#include "foundation/ui/user_setting.h"
#include "frontend/ui_login_scene.h"
#include "frontend/ui_main_menu.h"
#include "frontend/ui_single_mode.h"

#include <algorithm>

SCENE_FIELDS(VariantChoice, Button_Korvane, Button_CANTON, Button_TAIWAN, Button_TW16, Button_ZUNGJUNG)
SCENE_FIELDS(UI_MJ_TYPE_by_Varn, Button_JAPAN, Button_Setting_Speeds)
SCENE_FIELDS(UI_MJ_TYPE, Button_Lv1, Button_LV10, Button_Match)

namespace {

constexpr MJ_TYPE K = MJ_TYPE::Korvane, C = MJ_TYPE::CANTON, T = MJ_TYPE::TAIWAN, S = MJ_TYPE::TW16, Z = MJ_TYPE::ZUNGJUNG;
const std::vector kAvailableFirst{K, Z, T, S, C}; // for other languages than Chinese, where only the first two are available

// Returns the component of this name within the button, or nullptr.
template <class T>
T *findPart(const Button &button, std::string_view name) {
    for (T *component : button.object().componentsBelow<T>(true))
        if (component->name() == name)
            return component;
    return nullptr;
}

bool isSeasonRunning(MJ_TYPE variant) {
    const auto season = static_cast<std::int32_t>(seasonEventType(variant));
    const DateTime now = DateTimeWithZoneHK::Now();
    return PlayerData::Share->GetEventMarchStartTime(season) < now && now < PlayerData::Share->GetEventMarchEndTime(season);
}

} // namespace

void showAsAvailable(Button &button, bool isAvailable) {
    constexpr Color kDim{0.55f, 0.52f, 0.5f, 1};
    button.setNormalColor(isAvailable ? Color::white() : kDim);
}

void showAsSelected(Button &button, bool isSelected) {
    button.target->setSpriteName(isSelected ? "choice_selected" : "white");
}

// --- The base class.

bool VariantChoice::isGameInChinese() {
    return Localisation::current().language().starts_with("zh");
}

std::vector<VariantChoice::Tile> VariantChoice::tiles() const {
    return {{Button_Korvane, K, "mj_type01", false},
            {Button_CANTON, C, "mj_type02", true},
            {Button_TAIWAN, T, "mj_type03", true},
            {Button_TW16, S, "mj_type04", true},
            {Button_ZUNGJUNG, Z, "mj_type05", false}};
}

void VariantChoice::Init() {
    for (const Tile &tile : tiles())
        tile.button->clicked = Callback(this, &VariantChoice::choose, tile.variant);
    UI_DragPanel::Init();
}

void VariantChoice::choose(MJ_TYPE variant) {
    DataRoot::Share->MJType = variant;
    OnSelect();
}

// Turns the tile of an unavailable variant face down and shows the reason on it.
void VariantChoice::setAvailable(const Tile &tile, bool isAvailable) {
    tile.button->component<BoxCollider>()->setEnabled(isAvailable);
    tile.button->target->setSpriteName(isAvailable ? "ivory" : "ivory_back");
    if (Sprite *picture = findPart<Sprite>(*tile.button, "picture"))
        picture->setSpriteName(isAvailable ? tile.picture : "locked");
    if (Label *caption = findPart<Label>(*tile.button, "caption"))
        caption->setColor(isAvailable ? namedColor("ink") : namedColor("cream"));
    if (Label *reason = findPart<Label>(*tile.button, "ChineseOnly"))
        reason->object().setActive(!isAvailable);
}

void VariantChoice::arrange(const std::vector<Tile> &tiles, bool isChinese) {
    const Row layout = row(isChinese);
    for (const Tile &tile : tiles) {
        const auto index = std::ranges::find(layout.order, tile.variant) - layout.order.begin();
        Vec3 position = tile.button->object().localPosition();
        position.x = layout.firstX + layout.distance * static_cast<float>(index);
        tile.button->object().setLocalPosition(position);
    }
}

// Each variant is a tile. Those that are only available in Chinese lie face down in other languages and cannot get the focus.
Task VariantChoice::Show() {
    const bool isChinese = isGameInChinese();
    const std::vector<Tile> allTiles = tiles();
    arrange(allTiles, isChinese);
    ButtonList.clear();
    for (const Tile &tile : allTiles) {
        const bool isAvailable = isChinese || !tile.isChineseOnly;
        setAvailable(tile, isAvailable);
        if (isAvailable)
            ButtonList.push_back(tile.button);
    }
    SetUpButtonLink(FocusRows({ToList(ButtonList)}));
    AfterAwake(); // prepares the carousel that contains the tiles
    co_await UI_DragPanel::Show();
}

// --- The window of the main menu.

void UI_MJ_TYPE_by_Varn::Init() {
    for (std::size_t i = 0; i < Button_Setting_Speeds.size(); ++i)
        Button_Setting_Speeds[i]->clicked = Callback(this, &UI_MJ_TYPE_by_Varn::Button_Setting_Speed_onClick, static_cast<int>(i) + 1);
    Button_JAPAN->component<BoxCollider>()->setEnabled(false);
    VariantChoice::Init();
}

VariantChoice::Row UI_MJ_TYPE_by_Varn::row(bool isChinese) const {
    const bool isInTaiwan = PlayerData::Share->CurrentSave.PlayerCountry == "TW";
    const std::vector chineseOrder = isInTaiwan ? std::vector{S, T, K, C, Z} : std::vector{K, C, T, Z, S};
    return {-425, 400, isChinese ? chineseOrder : kAvailableFirst};
}

Task UI_MJ_TYPE_by_Varn::Show() {
    Refesh();
    co_await VariantChoice::Show();
}

void UI_MJ_TYPE_by_Varn::Refesh() {
    const int speed = UserSetting::Share->setting()._speed();
    for (std::size_t i = 0; i < Button_Setting_Speeds.size(); ++i)
        showTab(*Button_Setting_Speeds[i], static_cast<int>(i) + 1 == speed);
}

void UI_MJ_TYPE_by_Varn::Button_Setting_Speed_onClick(int speed) {
    UserSetting::Share->SetSpeed(speed);
    Refesh();
}

void UI_MJ_TYPE_by_Varn::OnSelect() {
    h_event = isSeasonRunning(DataRoot::Share->MJType);
    if (auto *modes = UI_MainMenu::Share->window<UI_Single_Mode>("UI_Single_GameMode"))
        modes->HaveEvent(h_event);
    open("UI_Single_GameMode");
}

Task UI_MJ_TYPE_by_Varn::BeforeClose(CloseState state) {
    UserSetting::Share->SaveSetting(); // the playing speed
    co_await VariantChoice::BeforeClose(state);
}

// --- The window of the login scene. There the mode buttons are hidden, because a quick game has no modes.

void UI_MJ_TYPE::Init() {
    const Ref<Button> modes[] = {Button_Lv1, Button_LV10, Button_Match};
    for (int mode = 0; mode < 3; ++mode) {
        modes[mode]->clicked = Callback(this, &UI_MJ_TYPE::chooseMode, static_cast<SingleGameModeType>(mode));
        modes[mode]->object().setActive(!UI_LoginScene::Share);
    }
    VariantChoice::Init();
}

VariantChoice::Row UI_MJ_TYPE::row(bool isChinese) const {
    return {-375, 450, isChinese ? std::vector{K, C, T, S, Z} : kAvailableFirst};
}

Task UI_MJ_TYPE::Show() {
    DataRoot::Share->SingleGameModeType = SingleGameModeType::Free;
    onGameModeTypeSelected();
    co_await VariantChoice::Show();
}

void UI_MJ_TYPE::chooseMode(SingleGameModeType mode) {
    DataRoot::Share->SingleGameModeType = mode;
    onGameModeTypeSelected();
}

// Highlights the chosen mode and shows the fees: free match, advanced match and season match. The login scene has no modes.
void UI_MJ_TYPE::onGameModeTypeSelected() {
    if (UI_LoginScene::Share)
        return;
    const Config_Game &config = *GlobalConfig::Share->Config_Game;
    const struct {
        const Ref<Button> &button;
        int fee;
    } modes[] = {{Button_Lv1, 0}, {Button_LV10, config.AdvanceMode_CoinNeed}, {Button_Match, config.MatchMode_CoinNeed}};
    for (int mode = 0; mode < 3; ++mode) {
        const bool isSelected = static_cast<int>(DataRoot::Share->SingleGameModeType) == mode;
        showAsSelected(*modes[mode].button, isSelected);
        if (Label *price = findPart<Label>(*modes[mode].button, "Price_Label"); price && modes[mode].fee > 0)
            price->setText("x " + std::to_string(modes[mode].fee));
    }
}

void UI_MJ_TYPE::OnSelect() {
    if (UI_LoginScene *login = UI_LoginScene::Share)
        login->onVariantChosen();
    else
        UI_MainMenu::Share->SendRequestToServer_PlaySingle();
}
