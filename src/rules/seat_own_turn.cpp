// Seat: what it does on its own turn, that is, discards, kans, reach, wins by self-draw and wins with flowers.
#include "rules/seat.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

// Discards the tile at the index `x`, and resets what only lasts until the seat's next discard.
void Seat::discard(int x) {
    kanOther = false; // whether the last kan was made with another seat's discard
    // A seat that could win but discards instead has passed up a win. It then cannot win until it has discarded from a hand that
    // could not win. This applies in the Taiwanese variants (`watering`), and to all computer players (`aiAgariWater`).
    if (isTaiwanese(mj_type) || isCPU) {
        const bool couldWin = canTsumo();
        if (isTaiwanese(mj_type))
            watering = couldWin;
        if (isCPU)
            aiAgariWater = couldWin;
    }
    const Tile tile(hand[x].value);
    table.push_back(tile);
    first_discard = false;
    // In most variants, the seat cannot claim a kind that it discards, or lets pass, until its next turn.
    sameRoundReset();
    setSameRound(tile.type(), position);
    // `bao` is the seat that pays for a win, plus a constant for the reason. Whoever discarded the tile for a kan only pays for a
    // win with the replacement tile.
    const bool isLiabilityForKan = bao >= kKanLiability && bao < kThirdDragonLiability;
    if (isLiabilityForKan)
        bao = -1;
    hand.erase(hand.begin() + x);
    kanNumber = flowerNumber = 0;
    ++discardCount;
    actionPerformed = false;
    if (!reaching)      // this discard does not declare reach
        ibatsu = false; // the extra score for a win within one go-around of the declaration is lost
    canReach();         // updates the list of tiles that the hand waits for
    reaching = false;
}

// Returns whether the seat wins with the tile that it has just drawn.
bool Seat::canTsumo() {
    bool wins = canWin(/*test=*/true, /*self=*/true, /*robbingKan=*/false);
    // In TW16, a seat cannot win with the replacement tile for a kan that it made with a discard (`kanOther`).
    if (wins && mj_type == MJ_TYPE::TW16 && kanOther) {
        watering = true; // the seat cannot win for a while, as if it had passed up a win
        wins = false;
    }
    Debug::Log("canTsumo:", wins);
    return wins;
}

// Wins with the tile that the seat has just drawn.
void Seat::tsumo() {
    isWinner = true;
    lastAction = ACTION::AGARI;
    canWin(/*test=*/false, /*self=*/true, /*robbingKan=*/false); // fills win_hand
    update_max_win_hand();
    playVoice(VOICE::tsumo);
}

// Returns whether the hand holds all four copies of the tile `v`, or can make any kan in this turn (-1).
bool Seat::canHiddenKan(int v) const {
    if (isTaiwanese(mj_type) && reached)
        return false;
    if (v == -1)
        return std::ranges::count(canSelfKan, true) > 0;
    return v >= 0 && v < 136 && exists(v / 4, /*withShown=*/false) == 4 && !(mj_type == MJ_TYPE::JAPAN && reached);
}

// Returns whether the tile `v` makes a kan of a triplet on the table, or the seat can make any kan in this turn (-1).
bool Seat::canAddKan(int v) const {
    if (reached)
        return false;
    if (v == -1)
        return std::ranges::count(canSelfKan, true) > 0;
    return v >= 0 && v < 136 && exists(v / 4, /*withShown=*/false) > 0 &&
           std::ranges::any_of(shown, [=](const Set &meld) { return meld.type == Meld::Pon && meld.start.type() == v / 4; });
}

void Seat::update_selfKanTable() {
    for (int kind = 0; kind < 34; ++kind) {
        canSelfKan[kind] = canHiddenKan(firstTileOf(kind)) || canAddKan(firstTileOf(kind));
        if (canSelfKan[kind])
            Debug::Log(Tile(firstTileOf(kind)).print(), "可以槓");
    }
}

bool Seat::kanChoice() const {
    return std::ranges::count(canSelfKan, true) > 1;
}

// Makes a kan (four tiles of a kind) without a discard: a concealed one with four tiles of the hand, or else by adding the fourth
// tile to a triplet on the table. Without `perform`, this is a trial that only takes the tiles out of the hand.
bool Seat::kanOnOwnTurn(Tile target, bool perform) {
    const int type = target.type();
    if (canHiddenKan(target.value)) {
        std::array<std::int32_t, 4> tiles;
        for (std::int32_t &value : tiles)
            value = takeFromHand(type, /*withRed=*/true);
        if (!perform)
            return true; // the caller restores the hand
        Set meld(Meld::Kan, /*isOpen=*/false, target, 0, /*isAddKan=*/false);
        // In JAPAN, the first and the last tile lie face down. A red five, which is tiles[0], has to be visible.
        meld.index = {tiles[1], tiles[0], tiles[2], tiles[3]};
        addShown(std::move(meld));
        playVoice(VOICE::kanhidden);
    } else if (canAddKan(target.value)) {
        const int added = takeFromHand(type, /*withRed=*/true);
        if (!perform)
            return true;
        Set &meld = *std::ranges::find_if(shown, [=](const Set &pon) { return pon.type == Meld::Pon && pon.start.type() == type; });
        meld.type = Meld::Kan;
        meld.index.push_back(added);
        playVoice(VOICE::kanopen);
    } else {
        return false;
    }
    ++kanNumber; // the seat draws a replacement tile: a win with it scores more
    lastAction = ACTION::KAN;
    actionPerformed = true;
    return true;
}

// Returns whether the hand is ready, that is, only lacks the winning tile. If the seat has to discard a tile first, returns
// whether a discard can leave a ready hand. Stores the kinds of tiles that would win (the waits): in `real_ready_hand` or,
// separately for the discard of each tile, in `ready_hand`.
bool Seat::canReach() {
    Debug::Log("canReach()");
    const int tilesToReady = calcSyanten();
    const bool hasToDiscard = size() % 3 == 2; // between a draw and a discard, it holds 3n + 2 tiles
    for (std::size_t i = 0; i < ready_hand.size() && i < hand.size(); ++i)
        ready_hand[i].clear();
    if (tilesToReady > 0)
        return false;
    if (!hasToDiscard) {
        real_ready_hand = waits();
        print(real_ready_hand, "ready");
        return true;
    }
    bool isPossible = false;
    for (int i = 0; i < size() && i < static_cast<int>(ready_hand.size()); ++i) {
        if (hand[i].isLock) // cannot be discarded in this turn
            continue;
        const Tile tile = hand[i];
        hand.erase(hand.begin() + i);
        if (calcSyanten() <= 0)
            ready_hand[i] = waits();
        hand.insert(hand.begin() + i, tile);
        isPossible |= !ready_hand[i].empty();
    }
    return isPossible;
}

// Declares that the hand is ready. A win before the seat's next discard then scores more (`ibatsu`).
void Seat::reach() {
    lastAction = ACTION::REACH;
    reached = reaching = ibatsu = true;
    double_reach = first_discard;
    playVoice(VOICE::reach);
}

// Returns whether the seat wins because of its flowers, whatever the rest of its hand is. With seven in TW16, it robs the eighth
// from another seat. `isFirstCheck` asks for a win with the dealt flowers, which is only offered once.
bool Seat::flowerChance(bool isFirstCheck) {
    if (isFirstCheck && initFlowerWinChecked)
        return false;
    if (mj_type == MJ_TYPE::CANTON)
        return flower.size() >= 7;
    if (mj_type == MJ_TYPE::TW16)
        return flower.size() == 8 || (flower.size() == 7 && allFlowerOut);
    return false;
}

// Wins because of the seat's flowers, whatever the rest of its hand is. `victim` is the seat that pays, or -1 if all pay.
void Seat::flowerWin(int victim, bool /*isTurnPlayer*/) {
    isFlowerWin = isWinner = true;
    Debug::Log("flowerWin() hand.Count", size(), "victim", victim);
    lastAction = ACTION::AGARI;
    bao = victim;
    WinningHand win;
    win_hand_update(win, /*robbingKan=*/false);
    win.self_pick = victim == -1;
    win.countFan();
    max_win_hand = std::move(win);
    win_hand.clear();      // may contain hands from an earlier test, of which the next function would choose the best
    update_max_win_hand(); // now only chooses the effect that celebrates the win
    playVoice(max_win_hand.winningEffect > 0 ? VOICE::ronbig : VOICE::ron);
    // If the hand lacks the tile that the seat would have drawn, one of the flowers is shown as the winning tile.
    const bool lacksDrawnTile = size() % 3 == 1; // between a draw and a discard, it holds 3n + 2
    if (victim == -1 && lacksDrawnTile && !flower.empty()) {
        hand.push_back(flower.back());
        flower.pop_back();
    }
}
