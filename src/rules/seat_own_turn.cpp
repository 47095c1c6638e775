// Seat: what it does on its own turn, that is, discards, kans, reach, wins by self-draw and wins with flowers.
#include "rules/seat.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

void Seat::discard(int x) {
    kanOther = false;
    // If the seat could win now, it renounces that win by discarding. See SeatState::watering.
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
    sameRoundReset();
    setSameRound(tile.type(), position);
    if (bao >= kKanLiability && bao < kThirdDragonLiability)
        bao = -1; // whoever discarded the tile for a kan is only liable for a win with the replacement tile
    hand.erase(hand.begin() + x);
    kanNumber = flowerNumber = 0;
    ++discardCount;
    actionPerformed = false;
    if (!reaching)
        ibatsu = false;
    canReach();
    reaching = false;
}

bool Seat::canTsumo() {
    bool wins = canWin(true, true, false);
    // In TW16, a seat cannot win with the replacement tile for a kan that it made with a discard.
    if (wins && mj_type == MJ_TYPE::TW16 && kanOther) {
        watering = true; // as after passing up a win
        wins = false;
    }
    Debug::Log("canTsumo:", wins);
    return wins;
}

void Seat::tsumo() {
    isWinner = true;
    lastAction = ACTION::AGARI;
    canWin(false, true, false); // fills win_hand
    update_max_win_hand();
    playVoice(VOICE::tsumo);
}

bool Seat::canHiddenKan(int v) const {
    if (isTaiwanese(mj_type) && reached)
        return false;
    if (v == -1)
        return std::ranges::count(canSelfKan, true) > 0;
    return v >= 0 && v < 136 && exists(v / 4, false) == 4 && !(mj_type == MJ_TYPE::JAPAN && reached);
}

bool Seat::canAddKan(int v) const {
    if (reached)
        return false;
    if (v == -1)
        return std::ranges::count(canSelfKan, true) > 0;
    return v >= 0 && v < 136 && exists(v / 4, false) > 0 &&
           std::ranges::any_of(shown, [=](const Set &meld) { return meld.type == Meld::Pon && meld.start.type() == v / 4; });
}

void Seat::update_selfKanTable() {
    for (int kind = 0; kind < 34; ++kind) {
        canSelfKan[kind] = canHiddenKan(kind * 4) || canAddKan(kind * 4);
        if (canSelfKan[kind])
            Debug::Log(Tile(kind * 4).print(), "可以槓");
    }
}

bool Seat::kanChoice() const {
    return std::ranges::count(canSelfKan, true) > 1;
}

bool Seat::kanOnOwnTurn(Tile target, bool perform) {
    const int type = target.type();
    if (canHiddenKan(target.value)) {
        std::array<std::int32_t, 4> tiles;
        for (std::int32_t &value : tiles)
            value = takeFromHand(type, true);
        if (!perform)
            return true; // the caller restores the hand
        Set meld(Meld::Kan, false, target, 0, false);
        // In JAPAN, the first and the last tile lie face down. A red five, which is tiles[0], has to be visible.
        meld.index = {tiles[1], tiles[0], tiles[2], tiles[3]};
        addShown(std::move(meld));
        playVoice(VOICE::kanhidden);
    } else if (canAddKan(target.value)) {
        const int added = takeFromHand(type, true);
        if (!perform)
            return true;
        Set &meld = *std::ranges::find_if(shown, [=](const Set &pon) { return pon.type == Meld::Pon && pon.start.type() == type; });
        meld.type = Meld::Kan;
        meld.index.push_back(added);
        playVoice(VOICE::kanopen);
    } else {
        return false;
    }
    ++kanNumber;
    lastAction = ACTION::KAN;
    actionPerformed = true;
    return true;
}

bool Seat::canReach() {
    Debug::Log("canReach()");
    const int syantenNumber = calcSyanten(-1);
    const bool hasDrawn = size() % 3 == 2; // and has to discard a tile
    for (std::size_t i = 0; i < ready_hand.size() && i < hand.size(); ++i)
        ready_hand[i].clear();
    if (syantenNumber > 0)
        return false;
    if (!hasDrawn) {
        real_ready_hand = waits();
        print(real_ready_hand, "ready");
        return true;
    }
    bool isPossible = false;
    for (int i = 0; i < size() && i < static_cast<int>(ready_hand.size()); ++i) {
        if (hand[i].isLock)
            continue;
        const Tile tile = hand[i];
        hand.erase(hand.begin() + i);
        if (calcSyanten(-1) <= 0)
            ready_hand[i] = waits();
        hand.insert(hand.begin() + i, tile);
        isPossible |= !ready_hand[i].empty();
    }
    return isPossible;
}

void Seat::reach() {
    lastAction = ACTION::REACH;
    reached = reaching = ibatsu = true;
    double_reach = first_discard;
    playVoice(VOICE::reach);
}

bool Seat::flowerChance(bool isFirstCheck) {
    if (isFirstCheck && initFlowerWinChecked)
        return false;
    if (mj_type == MJ_TYPE::CANTON)
        return flower.size() >= 7;
    if (mj_type == MJ_TYPE::TW16)
        return flower.size() == 8 || (flower.size() == 7 && allFlowerOut);
    return false;
}

void Seat::flowerWin(int victim, bool) {
    isFlowerWin = isWinner = true;
    Debug::Log("flowerWin() hand.Count", size(), "victim", victim);
    lastAction = ACTION::AGARI;
    bao = victim;
    WinningHand win;
    win_hand_update(win, false);
    win.self_pick = victim == -1;
    win.countFan();
    win_hand.clear(); // otherwise update_max_win_hand() would choose one of these hands
    max_win_hand = std::move(win);
    update_max_win_hand();
    playVoice(max_win_hand.winningEffect > 0 ? VOICE::ronbig : VOICE::ron);
    // One of the flowers is shown as the winning tile.
    if (victim == -1 && size() % 3 == 1 && !flower.empty()) {
        hand.push_back(flower.back());
        flower.pop_back();
    }
}
