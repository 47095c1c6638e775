// WinningScene: the end of a hand: the effect of each win on the table, the winner's tiles before a frozen picture of it,
// the patterns counted up, and the points that change hands.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/scene/tween.h"
#include "engine/widgets/grid.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/particles.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/user_setting.h"
#include "rules/tile.h"
#include "table/scene_parts.h"

#include <array>
#include <vector>

class Playing;

class WinningScene : public Component {
public:
    Ref<Panel> WinningPanel;
    Ref<UI_GameResult> PlacingPanel;
    Ref<Grid> WinPatternGrid;
    Ref<Label> WinTopText, TotalFan, TotalScore;
    std::array<Ref<Label>, 2> GoOnHint; // how to go on, while the table waits for it; the second one on the sheet
    Ref<Sprite> WinFrame, WinSheet; // as high as the patterns need
    Ref<SceneObject> WinTotals;
    Ref<TextureWidget> SnapShot, WinnerTiles;
    std::array<Ref<Particles>, 3> WinEffect;
    Ref<Particles> TouchEffect, Confetti;

    void setUp(Playing &table);
    void onFrame() override;
    void clear(); // for the next hand
    void closePanel(); // the frozen table stays behind what follows
    void leaveScene();

    Task playWinning();
    Task playWinningEffect(int e, int p);
    void playWinningScene();
    Task playWinningHand(int p);
    Task playWinPattern(int p);
    Task playScoring();
    void SetScoringReady(); // the winner has been looked at
    void onclick_requestscoring();
    void showPlacings(); // the match is over

    void playBGM(BGMenum track);
    void cameraShake(float duration);
    bool isShaking() const;
    bool isWinningPanelenable() const { return WinningPanel && WinningPanel->object().active(); }

private:
    std::string topText(int p) const;
    void layOutSheet(std::size_t patterns);
    void listPatterns(const std::vector<Pattern> &patterns);
    void takePictures();
    void showEffect(Particles &effect, int tile);
    Task tilesFall(int p, int drawn);
    Ref<Playing> table_;
    TextureRef frozen_;
    bool adWatched_ = false;
    BGMenum track_ = BGMenum::MahjongOpening;
};
