// Seat: liability. A seat that discards the tile for a dangerous meld pays for all others if the owner of the meld wins.
#include "rules/seat.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

bool Seat::check_three_dollar() const {
    return std::ranges::count_if(shown, [](const Set &meld) { return meld.start.type() >= 31 && meld.start.type() <= 33; }) == 3;
}

bool Seat::check_four_happy() const {
    return shown.size() == 4 &&
           std::ranges::all_of(shown, [](const Set &meld) { return meld.start.type() >= 27 && meld.start.type() <= 30; });
}

bool Seat::check_four_renko() const {
    std::array<bool, 27> triplets{};
    for (const Set &meld : shown)
        if (const int kind = meld.start.type(); (meld.type == Meld::Pon || meld.type == Meld::Kan) && kind >= 0 && kind < 27)
            triplets[kind] = true;
    for (int suit = 0; suit < 3 && shown.size() == 4; ++suit)
        for (int first = suit * 9; first < suit * 9 + 6; ++first) // from 1234 to 6789
            if (triplets[first] && triplets[first + 1] && triplets[first + 2] && triplets[first + 3])
                return true;
    return false;
}

void Seat::baoUpdate(int discard_player, bool isKan) {
    switch (mj_type) {
    case MJ_TYPE::CANTON:
        if (bao < kThirdDragonLiability) {
            if (shown.size() == 4)
                bao = discard_player;
            if (isKan)
                bao = discard_player + kKanLiability;
        }
        if (shown.size() == 3 && check_three_dollar())
            bao = discard_player + kThirdDragonLiability;
        break;
    case MJ_TYPE::JAPAN:
        set_bao_jap(discard_player, (check_three_dollar() ? 1 : 0) + (check_four_happy() ? 2 : 0) + (check_four_renko() ? 1 : 0));
        break;
    case MJ_TYPE::TAIWAN:
        if (isKan)
            bao = discard_player + kKanLiability;
        break;
    default:
        break;
    }
    AltDebug::Debug::Log("baoUpdate", discard_player, "isKan", isKan, "bao=", bao);
}
