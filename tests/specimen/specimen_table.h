// SpecimenTable: a lit table with all 144 tiles: four hands, what was discarded, and flowers, dealt one after the other.
#pragma once

#include "engine/scene/tween.h"
#include "table/view/tile_set.h"

class SpecimenTable : public Component {
public:
    Ref<SceneObject> Tiles;  // they stand in it
    Ref<TweenRotation> Eye; // forward, the whole table is in the middle of the picture

    void onCreate() override;
    void onStart() override { deal(); }
    void deal();

private:
    Task deal_();
    void place(int tile, int seat, int turn);

    TileSet tiles_;
    TileLayout layout_;
};
