// TileLayout: where a tile lies for each place it can be in. Everything is computed for the near edge of the table, the
// human's (right +x, the centre towards +z, up +y), and then turned about the centre for the other seats.
#pragma once

#include "engine/scene/math.h"
#include "rules/tile.h"

#include <vector>

constexpr float TILEWIDTH = 0.03f;    // pitch of tiles in a row
constexpr float TILEHEIGHT = 0.04f;   // distance between rows, and the room of a sideways tile
constexpr float TILEDEPTH = 0.024f;   // height of a tile that lies flat
constexpr float TILEMOVEBACK = 0.06f; // two tiles

// How a tile that is not below the table is turned.
constexpr Vec3 kUpright{270, 180, 0}, kSideways{270, 90, 0}, kPutAway{270, 0, 180};

// The clip that brings a tile into its pose.
enum class TilePose { Standing, FaceUp, FaceDown };

struct MeldTile {
    int value = -1;
    Vec3 position{0};
    bool sideways = false;
    TilePose pose = TilePose::FaceUp;
};

class TileLayout {
public:
    static constexpr int numTilePerRow = 7;
    static const Vec3 discardStart, handStart;

    void set(MJ_TYPE variant, int maxHand);

    Vec3 handShiftRight() const { return {hand_shift_right, 0, 0}; }
    Vec3 tileHandPosition(int x, int handSize) const;
    static Vec3 tileDiscardPosition(int x);
    static Vec3 tileFlowerPosition(int x, bool winningScene);
    // Where the hand's first tile stands: it moves right by three places for each meld.
    int firstSlot(int handSize) const;

    // One seat's melds from left to right. `ended`: the hand is over; `own`: they are the human's.
    std::vector<MeldTile> melds(const std::vector<Set> &shown, int seat, bool ended, bool own) const;

    static float turnOf(int seat) { return static_cast<float>(4 - seat) * 90; }

private:
    struct Meld {
        const Set &set;
        int from;       // the relative seat that it was claimed from, where that is shown
        bool concealed; // a kan of one's own tiles
    };
    Vec3 tileShownPosition(Vec3 last, int x, bool rotate, int seat, const Meld &meld) const;
    bool isSideways(const Meld &meld, int x, int order) const;
    TilePose poseOf(const Meld &meld, int x, bool ended, bool own) const;
    bool showsClaims() const { return variant_ == MJ_TYPE::Korvane || variant_ == MJ_TYPE::ZUNGJUNG || variant_ == MJ_TYPE::JAPAN; }

    MJ_TYPE variant_ = MJ_TYPE::Korvane;
    int maxHand_ = 14;
    float hand_shift_right = 0.045f;
};
