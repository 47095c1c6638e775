// What a seat does on its own turn: discards, kans, reach, self-drawn and flower wins.
#include "rules/seat.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

void Seat::discard(int x) {
    kanOther = false;
    // Discarding from a hand that wins lets the win pass.
    if (isTaiwanese(mj_type) || isCPU) {
        const bool passes = canTsumo();
        if (isTaiwanese(mj_type))
            watering = passes;
        if (isCPU)
            aiAgariWater = passes;
    }
    const Tile tile(hand[x].value);
    table.push_back(tile);
    first_discard = false;
    sameRoundReset();
    setSameRound(tile.type(), position);
    if (bao >= kFedKan && bao < kFedThirdDragon)
        bao = -1; // a fed kan concerns its replacement draw only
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
    if (wins && mj_type == MJ_TYPE::TW16 && kanOther) {
        watering = true;
        wins = false;
    }
    Debug::Log("canTsumo:", wins);
    return wins;
}

void Seat::tsumo() {
    isWinner = true;
    lastAction = ACTION::AGARI;
    canWin(false, true, false);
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

bool Seat::ownKan(Tile target, bool perform) {
    const int type = target.type();
    if (canHiddenKan(target.value)) {
        std::array<std::int32_t, 4> own;
        for (std::int32_t &value : own)
            value = takeTile(type, true);
        if (!perform)
            return true;
        Set meld(Meld::Kan, false, target, 0, false);
        meld.index = {own[1], own[0], own[2], own[3]}; // a red five lies second, where it is seen
        addShown(std::move(meld));
        playVoice(VOICE::kanhidden);
    } else if (canAddKan(target.value)) {
        const int added = takeTile(type, true);
        if (!perform)
            return true;
        Set &meld = *std::ranges::find_if(shown, [=](const Set &own) { return own.type == Meld::Pon && own.start.type() == type; });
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
    const int distance = calcSyanten(-1);
    const bool onTurn = size() % 3 == 2;
    for (std::size_t i = 0; i < ready_hand.size() && i < hand.size(); ++i)
        ready_hand[i].clear();
    if (distance > 0)
        return false;
    if (!onTurn) {
        real_ready_hand = waits();
        print(real_ready_hand, "ready");
        return true;
    }
    bool any = false;
    for (int i = 0; i < size() && i < static_cast<int>(ready_hand.size()); ++i) {
        if (hand[i].isLock)
            continue;
        const Tile tile = hand[i];
        hand.erase(hand.begin() + i);
        if (calcSyanten(-1) <= 0)
            ready_hand[i] = waits();
        hand.insert(hand.begin() + i, tile);
        any |= !ready_hand[i].empty();
    }
    return any;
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
    win_hand.clear(); // no reading: the record stands for itself
    max_win_hand = std::move(win);
    update_max_win_hand();
    playVoice(max_win_hand.winningEffect > 0 ? VOICE::ronbig : VOICE::ron);
    // The flower drawn last is shown as the winning tile.
    if (victim == -1 && size() % 3 == 1 && !flower.empty()) {
        hand.push_back(flower.back());
        flower.pop_back();
    }
}
