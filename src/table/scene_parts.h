// Small parts that the table's scene and its neighbours put on their objects: fitting to the screen, order of drawing, the
// result of a match, the start by keyboard.
#pragma once

#include "engine/scene/share.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/ui_control.h"
#include "foundation/ui/widget_helpers.h"
#include "rules/battle_player.h"

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// Enlarges its object on very wide screens.
class fixedCamrea : public Component {
public:
    int Width = 1920, Height = 1080;
    float field_of_view = 102.5f;
    Vec3 org{1};
    float old_scale = 0;

    void onStart() override;
    void onFixedStep() override;
    void FixCameraPixelRect();
    void HardCode(); // cuts its camera's picture to 16:9

private:
    int current_width = 0, current_height = 0;
};

// Stretches the sprite on its object to the screen's shape.
class SpriteController : public Component {
public:
    float init_w = 1900, init_h = 1080;
    void onStart() override;
    void onFrame() override;

private:
    Ref<Sprite> sprite_;
};

// Where a flat widget stands in the world, from edge to edge.
class SpanInfo2D : public Component {
public:
    enum class Mode { None, Disable, Collider_Mode, Panel_Mode, Label_Mode, Sprite_Mode };
    Mode CurrentMode = Mode::None;
    float x_Min = 0, x_Max = 0, x_Center = 0, x_Radius = 0, y_Min = 0, y_Max = 0, y_Center = 0, y_Radius = 0;
    void onFrame() override;
};

// Windows that higher rooms put into the table's scene: the report of a problem and the help with the rules.
class TableReportWindow : public UI_Control {
public:
    virtual void bug_data(const std::string &record, int ply_lv, int mjtype) = 0;
};
class TableHelpWindow : public UI_Control {
public:
    virtual void setupInstruction_Mjtype(int mjtype) = 0;
};

// Holds the report's window.
class UI_Manager_For_Playing : public Component {
public:
    static inline FoundInstance<UI_Manager_For_Playing> Share;
    Ref<TableReportWindow> UI_BUGReport_Panel;
    static TableReportWindow *reportWindow() { return Share ? Share->UI_BUGReport_Panel.get() : nullptr; }
};

// The placings of a match. Its button goes on to what comes next.
class UI_GameResult : public UI_Control {
public:
    std::array<Ref<Label>, 4> ply_name_label, ply_score_label;
    Ref<Sprite> player_background; // stands behind the player's own row
    Ref<Button> button;
    std::function<void()> next;

    void onCreate() override;
    Task Show() override;
    Task Hide() override;
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override;
    void ButtonOnClick();
    void testing(); // names and scores of every length

private:
    bool clicked = false;
};

// A result list that stands alone.
class GameResult : public Component {
public:
    static inline FoundInstance<GameResult> Share;
    std::vector<std::shared_ptr<playerResult>> ResultList;
    std::shared_ptr<playerResult> me;
    void Init();
    std::shared_ptr<playerResult> AddPlayer(const std::string &ply_name, int ply_score, bool isplayer);
    const std::vector<std::shared_ptr<playerResult>> &GetResultSorted(); // lowest first
};

// Arrows choose the tiles' look, a confirm key opens the table.
class GameStart : public Component {
public:
    static SharedInstance<GameStart> Share;
    Ref<Sprite> face; // shows the first tile
    bool loaded = false;

    void onCreate() override { Share.registerFirst(*this); }
    void onStart() override { setTile(); }
    void onFrame() override;
    void setTile();
    void LoadScene();
    void InitGame();
};
