// Seat: liability. A seat that discards the tile for a dangerous meld pays for all others if the owner of the meld wins.
#include "rules/seat.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

// Returns whether melds of all three dragons lie on the table.
bool Seat::check_three_dollar() const {
    return std::ranges::count_if(shown, [](const Set &meld) { return isDragon(meld.start.type()); }) == 3;
}

// Returns whether melds of all four winds lie on the table.
bool Seat::check_four_happy() const {
    return shown.size() == 4 && std::ranges::all_of(shown, [](const Set &meld) { return isWind(meld.start.type()); });
}

// Returns whether the melds on the table are triplets, or kans, of four consecutive ranks in one suit, such as 222 333 444 555.
bool Seat::check_four_renko() const {
    if (shown.size() != 4)
        return false;
    std::array<bool, 27> triplets{}; // by kind: nine ranks for each of the three suits
    for (const Set &meld : shown)
        if (const int kind = meld.start.type(); (meld.type == Meld::Pon || meld.type == Meld::Kan) && kind >= 0 && kind < 27)
            triplets[kind] = true;
    for (int suit = 0; suit < 3; ++suit)
        for (int first = suit * 9; first < suit * 9 + 6; ++first) // from 1234 to 6789
            if (triplets[first] && triplets[first + 1] && triplets[first + 2] && triplets[first + 3])
                return true;
    return false;
}

// Called after this seat has claimed a discard for a meld. If the meld is dangerous, the seat that discarded the tile becomes
// liable: it pays for all others if this seat wins. `bao` is the liable seat's position, plus a constant for the reason.
void Seat::baoUpdate(int discard_player, bool isKan) {
    switch (mj_type) {
    case MJ_TYPE::CANTON:
        if (bao < kThirdDragonLiability) { // a liability for the third dragon has priority
            if (shown.size() == 4)         // only the pair is missing now
                bao = discard_player;
            if (isKan)
                bao = discard_player + kKanLiability;
        }
        if (shown.size() == 3 && check_three_dollar())
            bao = discard_player + kThirdDragonLiability;
        break;
    case MJ_TYPE::JAPAN: { // `bao_jap` counts for each seat how often its discards led to dangerous melds; four winds count twice
        const int threeDragons = check_three_dollar(), fourWinds = check_four_happy(), consecutiveTriplets = check_four_renko();
        set_bao_jap(discard_player, threeDragons + 2 * fourWinds + consecutiveTriplets);
        break;
    }
    case MJ_TYPE::TAIWAN:
        if (isKan)
            bao = discard_player + kKanLiability;
        break;
    default:
        break;
    }
    AltDebug::Debug::Log("baoUpdate", discard_player, "isKan", isKan, "bao=", bao);
}
