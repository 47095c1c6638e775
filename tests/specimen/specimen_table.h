// SpecimenTable: a table on which all 144 tiles are dealt one after the other, as four hands with discards and flowers.
#pragma once

#include "engine/scene/tween.h"
#include "table/view/tile_set.h"

class SpecimenTable : public Component {
public:
    Ref<SceneObject> Tiles; // the parent of all tiles
    Ref<TweenRotation> Eye; // moves the camera; played forward, the whole table is in the centre of the screen

    void onCreate() override;
    void onStart() override { deal(); }
    void deal();

private:
    Task dealTiles();
    void placeTile(int tile, int seat, int turn);

    TileSet tiles_;
    TileLayout layout_;
};
