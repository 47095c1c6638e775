// A seat's claims on a discard: what it may take, and what taking it does to its hand.
#include "rules/seat.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

namespace {

bool showsClaimInTheMiddle(MJ_TYPE type) {
    return hasFlowers(type);
}

// The tiles of a meld as they lie on the table: the claimed one stands where it points to the discarder.
std::vector<std::int32_t> meldIndex(std::vector<std::int32_t> own, std::int32_t claimed, int place) {
    const std::size_t at = place == 3 ? 0 : place == 2 ? own.size() - 1 : own.size();
    own.insert(own.begin() + static_cast<std::ptrdiff_t>(at), claimed);
    return own;
}

} // namespace

int Seat::takeTile(int type, bool withRed) {
    const auto found = std::ranges::find_if(hand, [=](const Tile &tile) { return tile.type() == type && (withRed || !tile.isRed()); });
    if (found == hand.end())
        return -1;
    const int value = found->value;
    hand.erase(found);
    return value;
}

void Seat::setSameRound(int type, int from) {
    if (type < 0 || type > 33 || sameRoundFrom[type] != -1)
        return;
    sameRoundFrom[type] = from;
    Debug::Log(posst(), "setSameRound", type, "from", from);
    if (from == position || (!isTaiwanese(mj_type) && !isCPU) || !canRon(type * 4, false))
        return;
    watering |= isTaiwanese(mj_type);
    aiAgariWater |= isCPU;
}

void Seat::update_waiting_list(int v, int turn_player) {
    const int kind = Tile(v).type();
    if (kind < 0 || kind > 33)
        return; // nobody claims a flower
    const bool forgets = mj_type == MJ_TYPE::ZUNGJUNG;
    const int from = sameRoundFrom[kind];
    const bool blocked = from != -1 && !forgets;
    int bits = 0;
    if (position == (turn_player + 1) % 4 && canChi(v) && (from != position || forgets))
        bits |= kChiBit;
    if (canPon(v) && (!blocked || mj_type == MJ_TYPE::JAPAN))
        bits |= kPonBit;
    if (canKan(v) && !blocked)
        bits |= kKanBit;
    if (!blocked && !watering && !(isCPU && aiAgariWater) && canRon(v, false))
        bits |= kWinBit;
    waiting_list[kind] = bits;
    Debug::LogWarning("waiting_list[", kind, "]: ", bits);
}

int Seat::canChiWay(int v) {
    const Tile target(v);
    if (v < 0 || v >= 108)
        return 0;
    const auto holds = [&](int by) {
        const int rank = target.rank() + by;
        return rank >= 1 && rank <= 9 && exists(target.type() + by, false) > 0;
    };
    int ways = 0;
    std::vector<Tile> before = hand;
    for (const int way : kChiWays) {
        if (!std::ranges::all_of(chiTakes(way), holds))
            continue;
        ways |= way;
        chi(target, (position + 3) % 4, way, false);
        const bool canDiscard = std::ranges::any_of(hand, [](const Tile &tile) { return !tile.isLock; });
        if (!canDiscard) {
            Debug::Log("After Chi cannot hit, so chiway ", way, " is not valid");
            ways &= ~way;
        }
        putBack(before);
    }
    unlockAll();
    return ways;
}

void Seat::putBack(std::vector<Tile> &before) {
    for (Tile &tile : before)
        tile.isLock |= std::ranges::any_of(hand, [&](const Tile &own) { return own.value == tile.value && own.isLock; });
    hand = before;
}

void Seat::lockAfterClaim(int claimedType, int otherEnd) {
    for (Tile &tile : hand) {
        if (!rule->eatchange && otherEnd >= 0 && tile.type() == otherEnd)
            tile.isLock = true;
        if (!rule->discardTheSame && tile.type() == claimedType)
            tile.isLock = true;
    }
}

bool Seat::chi(Tile target, int discard_player, int chiWay, bool perform) {
    const bool withRed = chiWay <= kKeepsRedFive;
    const int way = withRed ? chiWay : chiWay - kKeepsRedFive;
    const int type = target.type(), rank = target.rank(), first = rank + chiStart(way);
    if (target.value < 0 || target.value >= 108 || std::ranges::count(kChiWays, way) == 0 || first < 1 || first > 7)
        return false;
    const std::vector<Tile> before = hand;
    std::vector<std::int32_t> own;
    for (const int by : chiTakes(way))
        own.push_back(takeTile(type + by, withRed));
    if (std::ranges::count(own, -1)) {
        Debug::LogError(own[0] == -1 ? "Chi1 Index Error" : "Chi2 Index Error");
        hand = before;
        return false;
    }
    if (perform) {
        const int place = showsClaimInTheMiddle(mj_type) ? 2
                          : mj_type == MJ_TYPE::ZUNGJUNG ? 3 + chiStart(way) // in its own place of the run
                                                         : seatSeen(discard_player);
        Set meld(Meld::Chi, true, Tile(target.value + 4 * chiStart(way)), place, false);
        meld.index = meldIndex(own, target.value, place);
        playVoice(shown.empty() ? VOICE::chipai : VOICE::chi);
        addShown(std::move(meld));
        lastAction = ACTION::CHI;
        actionPerformed = true;
        baoUpdate(discard_player, false);
    }
    const int otherEnd = way == 4 && rank <= 6 ? type + 3 : way == 1 && rank >= 4 ? type - 3 : -1;
    lockAfterClaim(type, otherEnd);
    return true;
}

bool Seat::canPon(int v) const {
    return v >= 0 && v < 136 && exists(v / 4, false) >= 2;
}

bool Seat::canBigKan(int v) const {
    return v >= 0 && v < 136 && exists(v / 4, false) >= 3;
}

bool Seat::pon(Tile target, int discard_player, bool withRed, bool perform) {
    const int type = target.type();
    const std::vector<Tile> before = hand;
    std::vector<std::int32_t> own;
    for (int i = 0; i < 2; ++i)
        own.push_back(target.value < 136 ? takeTile(type, withRed) : -1);
    if (std::ranges::count(own, -1)) {
        Debug::LogError("Pon Index Error");
        hand = before;
        printHand();
        return false;
    }
    if (!perform)
        return true;
    Set meld(Meld::Pon, true, target, seatSeen(discard_player), false);
    meld.index = meldIndex(own, target.value, showsClaimInTheMiddle(mj_type) ? 2 : seatSeen(discard_player));
    playVoice(shown.empty() ? VOICE::ponpai : VOICE::pon);
    lockAfterClaim(type, -1);
    addShown(std::move(meld));
    lastAction = ACTION::PON;
    actionPerformed = true;
    baoUpdate(discard_player, false);
    return true;
}

bool Seat::kan(Tile target, int discard_player, bool perform) {
    if (discard_player == position)
        return ownKan(target, perform);
    if (!canBigKan(target.value))
        return false;
    std::vector<std::int32_t> own;
    for (int i = 0; i < 3; ++i)
        own.push_back(takeTile(target.type(), true));
    if (!perform)
        return true;
    ++kanNumber;
    Set meld(Meld::Kan, true, target, seatSeen(discard_player), false);
    meld.index = meldIndex(own, target.value, seatSeen(discard_player));
    kanOther = true;
    addShown(std::move(meld));
    playVoice(VOICE::kan);
    baoUpdate(discard_player, true);
    lastAction = ACTION::KAN;
    actionPerformed = true;
    return true;
}

bool Seat::canClaim(ACTION claim, Tile target, int extension) {
    if (claim == ACTION::KAN)
        return canBigKan(target.value);
    const std::vector<Tile> before = hand;
    const int from = (position + 3) % 4;
    const bool can = claim == ACTION::PON ? pon(target, from, extension != kKeepsRedFive, false)
                                          : (canChiWay(target.value) & extension) && chi(target, from, extension, false);
    hand = before;
    return can;
}

bool Seat::canRon(int v, bool robbingKan) {
    hand.emplace_back(v);
    const bool wins = canWin(true, false, robbingKan);
    hand.pop_back();
    return wins;
}

void Seat::ron(Tile target, int discard_player, bool robbingKan) {
    isWinner = true;
    bao = discard_player;
    lastAction = ACTION::AGARI;
    hand.emplace_back(target.value);
    canWin(false, false, robbingKan);
    update_max_win_hand();
    hand.pop_back();
    playVoice(max_win_hand.winningEffect > 0 ? VOICE::ronbig : VOICE::ron);
}

bool Seat::chiChoice(Tile target) {
    return std::ranges::count(kChiWays, canChiWay(target.value)) == 0;
}

bool Seat::chiChoiceRed(Tile target) {
    const int way = canChiWay(target.value);
    if (mj_type != MJ_TYPE::JAPAN || std::ranges::count(kChiWays, way) == 0)
        return false;
    return std::ranges::any_of(chiTakes(way), [&](int by) {
        const int kind = target.type() + by;
        const auto red = std::ranges::count_if(hand, [=](const Tile &tile) { return tile.type() == kind && tile.isRed(); });
        return red > 0 && exists(kind, false) > red;
    });
}

bool Seat::ponChoice(Tile target) const {
    return mj_type == MJ_TYPE::JAPAN && exists(target.type(), false) == 3 &&
           std::ranges::any_of(hand, [=](const Tile &tile) { return tile == target && tile.isRed(); });
}

void Seat::playVoice(VOICE voice) {
    if (!isClientSide)
        return;
    Debug::Log("PlayVoice");
    context->playVoice(gender, voice);
}
