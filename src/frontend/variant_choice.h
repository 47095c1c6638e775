// VariantChoice: the base class of the two windows for choosing a rule variant. They show the variants as a row of mahjong tiles.
// Some variants are only available in Chinese; in other languages their tiles lie face down. The order depends on the player's
// country and language.
#pragma once

#include "data/records/game_mode.h"
#include "foundation/ui/ui_drag_panel.h"
#include "rules/tile.h"

// Dims a button that cannot be used at the moment.
void showAsAvailable(Button &button, bool isAvailable);
// Highlights the selected one of several buttons.
void showAsSelected(Button &button, bool isSelected);

class VariantChoice : public UI_DragPanel {
public:
    Ref<Button> Button_Korvane, Button_CANTON, Button_TAIWAN, Button_TW16, Button_ZUNGJUNG;

    void Init() override;
    Task Show() override;

protected:
    virtual void OnSelect() = 0; // called after the chosen variant was stored in DataRoot
    struct Row {
        float firstX, distance;     // the position of the first tile, and from one tile to the next
        std::vector<MJ_TYPE> order; // from left to right
    };
    virtual Row row(bool isChinese) const = 0;
    static bool isGameInChinese();

private:
    struct Tile {
        Ref<Button> button;
        MJ_TYPE variant;
        const char *picture;
        bool isChineseOnly;
    };
    std::vector<Tile> tiles() const;
    void choose(MJ_TYPE variant);
    void setAvailable(const Tile &tile, bool isAvailable);
    void arrange(const std::vector<Tile> &tiles, bool isChinese);
};

// The window of the main menu. It also contains the playing speed, and opens the window for choosing the mode.
class UI_MJ_TYPE_by_Varn : public VariantChoice {
public:
    Ref<Button> Button_JAPAN; // always disabled
    std::vector<Ref<Button>> Button_Setting_Speeds;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;
    void Button_Setting_Speed_onClick(int speed);
    bool h_event = false; // whether the season of the chosen variant is running

protected:
    void OnSelect() override;
    Row row(bool isChinese) const override;

private:
    void Refesh();
};

// The window of the login scene. It starts a quick game at once. If it is used in the main menu, it also shows the modes.
class UI_MJ_TYPE : public VariantChoice {
public:
    Ref<Button> Button_Lv1, Button_LV10, Button_Match;

    void Init() override;
    Task Show() override;
    void chooseMode(SingleGameModeType mode);

protected:
    void OnSelect() override;
    Row row(bool isChinese) const override;

private:
    void onGameModeTypeSelected();
};
