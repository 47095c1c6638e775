// VariantChoice: what the two windows share in which a rule variant is chosen: a carousel of tiles. Some variants are open
// to players in Chinese only and lie face down for others; the order follows the player's country and language.
#pragma once

#include "data/records/game_mode.h"
#include "foundation/ui/ui_drag_panel.h"
#include "rules/tile.h"

// A tile that can be chosen lies face up; one that can't looks dim.
void lookOpen(Button &tile, bool open);
// The one of several that is in force is red, with light words.
void lookChosen(Button &choice, bool chosen);

class VariantChoice : public UI_DragPanel {
public:
    Ref<Button> Button_Korvane, Button_CANTON, Button_TAIWAN, Button_TW16, Button_ZUNGJUNG;

    void Init() override;
    Task Show() override;

protected:
    virtual void OnSelect() = 0; // DataRoot knows the variant
    // The places of the first tile and of the next ones, and the order from left to right.
    struct Row {
        float first, step;
        std::vector<MJ_TYPE> order;
    };
    virtual Row row(bool chinese) const = 0;
    static bool isChinese();

private:
    struct Tile {
        Ref<Button> button;
        MJ_TYPE variant;
        const char *picture;
        bool chineseOnly;
    };
    std::vector<Tile> tiles() const;
    void choose(MJ_TYPE variant);
    void lock(const Tile &tile, bool open);
    void arrange(const std::vector<Tile> &tiles, bool chinese);
};

// The menu's choice, with the playing speed below it. It leads on to the mode window.
class UI_MJ_TYPE_by_Varn : public VariantChoice {
public:
    Ref<Button> Button_JAPAN; // never to be chosen
    std::vector<Ref<Button>> Button_Setting_Speeds;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;
    void Button_Setting_Speed_onClick(int speed);
    bool h_event = false; // the chosen variant's season is running

protected:
    void OnSelect() override;
    Row row(bool chinese) const override;

private:
    void Refesh();
};

// The login scene's choice for a quick game, which begins at once. In the menu it also has the modes.
class UI_MJ_TYPE : public VariantChoice {
public:
    Ref<Button> Button_Lv1, Button_LV10, Button_Match;

    void Init() override;
    Task Show() override;
    void chooseMode(SingleGameModeType mode);

protected:
    void OnSelect() override;
    Row row(bool chinese) const override;

private:
    void onGameModeTypeSelected();
};
