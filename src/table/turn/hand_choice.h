// HandChoice: what the human still has to say after a claim or an own-turn action: which run, whether the red five goes with
// it, the kind of a kan, the tile that declares reach. It locks the tiles that cannot be meant, and sends the answer as soon
// as it is clear. It knows the mirror only: the picture asks it what to show.
#pragma once

#include "table/engine/client.h"

#include <array>
#include <vector>

class HandChoice {
public:
    enum class Kind { None, Chi, Pon, Kan, Reach };
    enum class ChiBy { Tile, Panel, Keys }; // a run is picked by one of its tiles, or as a whole

    explicit HandChoice(Client &client) : client_(client) {}

    Kind kind() const { return kind_; }
    bool isOpen() const { return kind_ != Kind::None; }
    bool is(Kind kind) const { return kind_ == kind; }
    // A kan or a reach can be taken back; a claim has been made.
    bool cancelOnly() const { return is(Kind::Kan) || is(Kind::Reach); }

    void openChi(ChiBy by);
    void openPon();
    void openKan();
    void openReach();
    void close(); // the hand's tiles are as free as they were before

    // The tile at this place of the hand was picked. False: another pick is needed to know what is meant.
    bool pick(int index);

    // --- A run as a whole: 1 the discard is its highest tile, 2 the middle, 4 the lowest.
    int ways() const { return ways_; } // what the hand can make, as bits
    int way() const { return way_; }   // -1: none yet
    void setWay(int way) { way_ = way; }
    void stepWay(bool right); // among those that the hand can make
    void takeWay();

    // --- For the picture, by place in the hand; -1: none.
    int firstPick() const { return first_; }
    int partnerOf(int index) const; // completes the run that this tile begins
    std::array<int, 2> tilesOfWay() const;

private:
    void open(Kind kind);
    void lockExcept(const std::vector<int> &indexes);
    std::vector<int> redAndPlain(int kind) const;
    std::vector<int> ofRanks(std::initializer_list<int> ranks) const; // in the discard's suit
    int placeOf(int rank) const;
    bool runIsClear(int index, int &way);

    Client &client_;
    Kind kind_ = Kind::None;
    int ways_ = 0, way_ = -1, first_ = -1;
    std::vector<int> lockedBefore_; // by a claim of this turn
};
