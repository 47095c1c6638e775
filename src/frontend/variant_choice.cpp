#include "frontend/variant_choice.h"

#include "data/data_root.h"
#include "data/global_config.h"
#include "data/player_data.h"
#include "engine/platform/localisation.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/label.h"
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
const std::vector kOpenFirst{K, Z, T, S, C}; // where the other three are locked

template <class T>
T *partOf(const Button &tile, std::string_view name) {
    for (T *part : tile.object().componentsBelow<T>(true))
        if (part->name() == name)
            return part;
    return nullptr;
}

bool isRunning(MJ_TYPE variant) {
    const auto season = static_cast<std::int32_t>(seasonEventType(variant));
    const DateTime now = DateTimeWithZoneHK::Now();
    return PlayerData::Share->GetEventMarchStartTime(season) < now && now < PlayerData::Share->GetEventMarchEndTime(season);
}

} // namespace

void lookOpen(Button &tile, bool open) {
    constexpr Color kDim{0.55f, 0.52f, 0.5f, 1};
    tile.setNormalColor(open ? Color::white() : kDim);
}

void lookChosen(Button &choice, bool chosen) {
    choice.target->setSpriteName(chosen ? "choice_selected" : "white");
    for (Label *caption : choice.object().componentsBelow<Label>())
        caption->setColor(chosen ? namedColor("cream") : namedColor("ink"));
}

// --- What both share.

bool VariantChoice::isChinese() {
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

// A locked tile lies face down and says why.
void VariantChoice::lock(const Tile &tile, bool open) {
    tile.button->component<BoxCollider>()->setEnabled(open);
    tile.button->target->setSpriteName(open ? "ivory" : "ivory_back");
    if (Sprite *picture = partOf<Sprite>(*tile.button, "picture"))
        picture->setSpriteName(open ? tile.picture : "locked");
    if (Label *caption = partOf<Label>(*tile.button, "caption"))
        caption->setColor(open ? namedColor("ink") : namedColor("cream"));
    if (Label *reason = partOf<Label>(*tile.button, "ChineseOnly"))
        reason->object().setActive(!open);
}

void VariantChoice::arrange(const std::vector<Tile> &tiles, bool chinese) {
    const Row places = row(chinese);
    for (const Tile &tile : tiles) {
        const auto at = std::ranges::find(places.order, tile.variant) - places.order.begin();
        const Vec3 place = tile.button->object().localPosition();
        tile.button->object().setLocalPosition({places.first + places.step * static_cast<float>(at), place.y, place.z});
    }
}

Task VariantChoice::Show() {
    const bool chinese = isChinese();
    const std::vector<Tile> all = tiles();
    arrange(all, chinese);
    ButtonList.clear();
    for (const Tile &tile : all) {
        const bool open = chinese || !tile.chineseOnly;
        lock(tile, open);
        if (open)
            ButtonList.push_back(tile.button);
    }
    SetUpButtonLink(FocusRows({ToList(ButtonList)}));
    AfterAwake();
    co_await UI_DragPanel::Show();
}

// --- The menu's.

void UI_MJ_TYPE_by_Varn::Init() {
    for (std::size_t i = 0; i < Button_Setting_Speeds.size(); ++i)
        Button_Setting_Speeds[i]->clicked = Callback(this, &UI_MJ_TYPE_by_Varn::Button_Setting_Speed_onClick, static_cast<int>(i) + 1);
    Button_JAPAN->component<BoxCollider>()->setEnabled(false);
    VariantChoice::Init();
}

VariantChoice::Row UI_MJ_TYPE_by_Varn::row(bool chinese) const {
    const bool taiwan = PlayerData::Share->CurrentSave.PlayerCountry == "TW";
    return {-425, 400, !chinese ? kOpenFirst : taiwan ? std::vector{S, T, K, C, Z} : std::vector{K, C, T, Z, S}};
}

Task UI_MJ_TYPE_by_Varn::Show() {
    Refesh();
    co_await VariantChoice::Show();
}

void UI_MJ_TYPE_by_Varn::Refesh() {
    const int speed = UserSetting::Share->setting()._speed();
    for (std::size_t i = 0; i < Button_Setting_Speeds.size(); ++i)
        lookChosen(*Button_Setting_Speeds[i], static_cast<int>(i) + 1 == speed);
}

void UI_MJ_TYPE_by_Varn::Button_Setting_Speed_onClick(int speed) {
    UserSetting::Share->SetSpeed(speed);
    Refesh();
}

void UI_MJ_TYPE_by_Varn::OnSelect() {
    h_event = isRunning(DataRoot::Share->MJType);
    if (auto *modes = UI_MainMenu::Share->window<UI_Single_Mode>("UI_Single_GameMode"))
        modes->HaveEvent(h_event);
    open("UI_Single_GameMode");
}

// The speed may have changed.
Task UI_MJ_TYPE_by_Varn::BeforeClose(CloseState state) {
    UserSetting::Share->SaveSetting();
    co_await VariantChoice::BeforeClose(state);
}

// --- The quick game's. On the login scene it has no modes: a quick game ignores them.

void UI_MJ_TYPE::Init() {
    const Ref<Button> modes[] = {Button_Lv1, Button_LV10, Button_Match};
    for (int mode = 0; mode < 3; ++mode) {
        modes[mode]->clicked = Callback(this, &UI_MJ_TYPE::chooseMode, static_cast<SingleGameModeType>(mode));
        modes[mode]->object().setActive(!UI_LoginScene::Share);
    }
    VariantChoice::Init();
}

VariantChoice::Row UI_MJ_TYPE::row(bool chinese) const {
    return {-375, 450, chinese ? std::vector{K, C, T, S, Z} : kOpenFirst};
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

void UI_MJ_TYPE::onGameModeTypeSelected() {
    if (UI_LoginScene::Share)
        return;
    const Config_Game &config = *GlobalConfig::Share->Config_Game;
    const struct {
        const Ref<Button> &button;
        int cost;
    } kModes[] = {{Button_Lv1, 0}, {Button_LV10, config.AdvanceMode_CoinNeed}, {Button_Match, config.MatchMode_CoinNeed}};
    for (int mode = 0; mode < 3; ++mode) {
        const bool chosen = static_cast<int>(DataRoot::Share->SingleGameModeType) == mode;
        kModes[mode].button->target->setSpriteName(chosen ? "choice_selected" : "white");
        if (Label *price = partOf<Label>(*kModes[mode].button, "Price_Label"); price && kModes[mode].cost > 0)
            price->setText("x " + std::to_string(kModes[mode].cost));
    }
}

void UI_MJ_TYPE::OnSelect() {
    if (UI_LoginScene *login = UI_LoginScene::Share)
        login->VariantChosen();
    else
        UI_MainMenu::Share->SendRequestToServer_PlaySingle();
}
