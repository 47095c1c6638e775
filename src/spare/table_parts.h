// Components for a scene with a table: adaptation to the screen's shape, the extent of widgets, a result list, a start screen.
#pragma once

#include "engine/scene/shared_instance.h"
#include "engine/widgets/sprite.h"
#include "rules/battle_player.h"

#include <memory>
#include <string>
#include <vector>

// Enlarges its object on very wide screens. The misspelled class name is used in scene files.
class fixedCamrea : public Component {
public:
    int Width = 1920, Height = 1080;
    float field_of_view = 102.5f;
    Vec3 org{1};
    float old_scale = 0;

    void onStart() override;
    void onFixedStep() override;
    void FixCameraPixelRect();
    void HardCode(); // limits the camera's picture to the aspect ratio 16:9

private:
    int current_width = 0, current_height = 0;
};

// Changes the width of its sprite so that the sprite has the aspect ratio of the screen.
class SpriteController : public Component {
public:
    float init_w = 1900, init_h = 1080;
    void onStart() override;
    void onFrame() override;

private:
    Ref<Sprite> sprite_;
};

// Publishes the position and the edges of its widget in the scene. A radius is half the width or height.
class SpanInfo2D : public Component {
public:
    enum class Mode { None, Disable, Collider_Mode, Panel_Mode, Label_Mode, Sprite_Mode };
    Mode CurrentMode = Mode::None;
    float x_Min = 0, x_Max = 0, x_Center = 0, x_Radius = 0, y_Min = 0, y_Max = 0, y_Center = 0, y_Radius = 0;
    void onFrame() override;
};

// A list of players and their scores.
class GameResult : public Component {
public:
    static inline CachedInstance<GameResult> Share;
    std::vector<std::shared_ptr<playerResult>> ResultList;
    std::shared_ptr<playerResult> me;
    void Init();
    std::shared_ptr<playerResult> AddPlayer(const std::string &ply_name, int ply_score, bool isplayer);
    const std::vector<std::shared_ptr<playerResult>> &GetResultSorted(); // the lowest score comes first
};

// A start screen: the arrow keys select the design of the tiles, and the confirm key opens the table.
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
