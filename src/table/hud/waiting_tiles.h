// WaitingTiles: what the human's hand waits for. An arrow stands over each tile whose discard leaves it waiting; the
// selected tile's waits lie beside the table, each with the copies that remain and the value of the win.
#pragma once

#include "engine/stage/camera.h"
#include "engine/widgets/grid.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/sprite.h"
#include "rules/player.h"

#include <array>

class TableView;

class WaitingTiles : public Component {
public:
    Ref<Panel> TileWaitingPanel, TenpaiPanel;
    Ref<Label> TileWaitingTextRemain, TileWaitingTextFan, TileWaitingTotal;
    Ref<Sprite> TileWaitingBack;
    Ref<Grid> TileWaitingGrid;
    Ref<Camera> TileWaitingCamera; // films the solid tiles ...
    Ref<TextureWidget> TileWaitingStrip; // ... for here

    void setUp(TableView &view);
    void useLanguage(const std::string &fanCaption);

    // `seen`: the turn's check is over and nothing hides the hand.
    void showArrows(const Player &human, bool mustDiscard, bool seen);
    void hideArrows();
    void show(const Player &human, int discard); // after this discard of the hand
    void hide();
    void refresh(const Player &human); // copies have become visible meanwhile

private:
    struct SideHand { // the left player's tiles on the canvas
        float outside, inside;
    };
    void captionTotal();
    void place(float width);
    SideHand sideHand(float height) const;
    Ref<TableView> view_;
    std::array<Ref<Sprite>, 18> arrows_, marks_;
    std::vector<Tile> waits_;
    int left_ = 0; // of all of them
};
