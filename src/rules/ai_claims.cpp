// The computer player's answers: on its own turn, and to another seat's discard.
#include "rules/player.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int kReadyValue = 1'000'000; // a ready hand is worth more than any other

bool isOneSuit(PLAN plan) {
    return plan == PLAN::MixMan || plan == PLAN::MixSou || plan == PLAN::MixPin;
}

bool isHonour(Tile tile) {
    return tile.type() >= 27 && tile.type() < 34;
}

bool isOfPlan(Tile tile, PLAN plan) {
    return tile.type() / 9 == static_cast<int>(plan) - 1;
}

// Weighs the claims on one discard. Each is tried on the seat's own hand, which is put back.
class ClaimChoice {
public:
    ClaimChoice(Player &seat, Tile discard, int bits) : seat_(seat), discard_(discard), bits_(bits) {}

    void decide() {
        distance_ = seat_.calcSyanten(-1);
        switch (seat_.mj_type) {
        case MJ_TYPE::JAPAN:
            return;
        case MJ_TYPE::TAIWAN:
        case MJ_TYPE::TW16:
            decideTaiwanese();
            return;
        default:
            decideSmall();
        }
    }

private:
    // --- Variants with 14 tiles.

    void decideSmall() {
        earlyChoice(seat_.mj_type == MJ_TYPE::ZUNGJUNG);
        baseline();
        if ((bits_ & kChiBit) && seat_.action == ACTION::CANCEL && seat_.aiPlan != PLAN::Toitoi && fitsCanton())
            tryRuns();
        if ((bits_ & kPonBit) && seat_.action != ACTION::KAN && fitsCanton())
            tryTriplet();
        if (!scoringReady_)
            filterByPlan();
    }

    void earlyChoice(bool anyHonourKan) {
        const bool valuable = isHonour(discard_) && seat_.fanTile(discard_) >= 1, triplets = seat_.aiPlan == PLAN::Toitoi;
        if ((bits_ & kKanBit) && (triplets || (isHonour(discard_) && (isOneSuit(seat_.aiPlan) || anyHonourKan)) || valuable)) {
            seat_.action = ACTION::KAN;
        } else if ((bits_ & kPonBit) && (triplets || valuable)) {
            seat_.action = ACTION::PON;
            earlyPon_ = true;
        }
    }

    // In CANTON a one-suit plan takes no tile of another suit.
    bool fitsCanton() const {
        return seat_.mj_type != MJ_TYPE::CANTON || !isOneSuit(seat_.aiPlan) || isHonour(discard_) || isOfPlan(discard_, seat_.aiPlan);
    }

    void tryRuns() {
        const int ways = seat_.canChiWay(discard_.value);
        for (const int way : kChiWays)
            if (ways & way)
                withRun(way, [&](int after) {
                    if (!helps(after))
                        return;
                    int value = valueOf(after);
                    if (const int next = seat_.aiSelect(); next < 0 || seat_.hand[next] == discard_) {
                        seat_.action = ACTION::CANCEL;
                        value = -1;
                    }
                    if (value > best_) {
                        take(ACTION::CHI, way, value);
                        noteScoringWaits(after);
                    }
                });
    }

    void tryTriplet() {
        withTriplet([&](int after) {
            if (!helps(after) && !clearsSuits())
                return;
            int value = valueOf(after);
            const int next = seat_.aiSelect();
            if (next < 0) {
                seat_.action = ACTION::CANCEL;
                value = -1;
            }
            if (value <= best_)
                return;
            take(ACTION::PON, 0, value);
            noteScoringWaits(after);
            if (seat_.hand[next] == discard_)
                seat_.action = ACTION::KAN; // it would throw the fourth copy
        });
    }

    void noteScoringWaits(int after) {
        if (after != 0)
            return;
        for (const auto &waits : seat_.ready_hand)
            scoringReady_ |= std::ranges::any_of(waits, [](const Tile &wait) { return wait.fan > 0; });
    }

    void filterByPlan() {
        ACTION &action = seat_.action;
        switch (seat_.aiPlan) {
        case PLAN::MixMan:
        case PLAN::MixSou:
        case PLAN::MixPin:
            if (!isHonour(discard_) && !isOfPlan(discard_, seat_.aiPlan))
                action = ACTION::CANCEL;
            break;
        case PLAN::Toitoi:
            if (action == ACTION::CHI)
                action = ACTION::CANCEL;
            break;
        case PLAN::UNKNOWN: {
            const bool hasFan = std::ranges::any_of(seat_.shown, [this](const Set &meld) {
                return isHonour(meld.start) && seat_.tileScore(meld.start, seat_.hand) > 0;
            });
            if (hasFan || action == ACTION::KAN)
                break;
            const bool keeps = action == ACTION::PON ? earlyPon_ : action == ACTION::CHI && seat_.mj_type != MJ_TYPE::CANTON && buildsPattern();
            if (!keeps)
                action = ACTION::CANCEL;
            break;
        }
        default:
            action = ACTION::CANCEL;
        }
    }

    // Whether the run is part of a straight, or stands in all three suits.
    bool buildsPattern() const {
        const int kind = discard_.type(), suit = kind / 9, first = kind % 9 + chiStart(seat_.actionExt);
        const auto held = [this](int other) { return seat_.exists(other, false) > 0; };
        int ranks = 0, colours = 3;
        for (int rank = 0; rank < 9; ++rank)
            ranks += held(suit * 9 + rank) || suit * 9 + rank == kind;
        for (int other = 0; other < 3; ++other)
            for (int rank = first; rank < first + 3 && other != suit; ++rank)
                colours += held(other * 9 + rank);
        return (ranks >= 8 && first % 3 == 0) || colours == 9;
    }

    // --- Variants with 17 tiles.

    void decideTaiwanese() {
        if (distance_ != 0) {
            const bool triplets = seat_.aiPlan == PLAN::Toitoi;
            if ((bits_ & kKanBit) && (triplets || (isHonour(discard_) && (isOneSuit(seat_.aiPlan) || seat_.fanTile(discard_) >= 1))))
                seat_.action = ACTION::KAN;
            else if ((bits_ & kPonBit) && triplets)
                seat_.action = ACTION::PON;
        }
        baseline();
        const int ways = (bits_ & kChiBit) && seat_.action == ACTION::CANCEL && seat_.aiPlan != PLAN::Toitoi ? seat_.canChiWay(discard_.value) : 0;
        for (const int way : kChiWays)
            if (ways & way)
                withRun(way, [&](int after) {
                    if (helps(after) && (!seat_.keepMenzen || after == 0))
                        offer(ACTION::CHI, way, valueOf(after));
                });
        if (!(bits_ & kPonBit) || seat_.action == ACTION::KAN)
            return;
        withTriplet([&](int after) {
            if (helps(after) ? !seat_.keepMenzen || after == 0 : clearsSuits())
                offer(ACTION::PON, 0, valueOf(after));
        });
    }

    // --- Trials and their values.

    void baseline() {
        best_ = -1;
        if (distance_ == 0 && seat_.canReach()) {
            seat_.expectedIncome(best_);
            best_ += kReadyValue;
        }
    }

    bool helps(int after) const { return after >= 0 && (after < distance_ || distance_ == 0); }

    // A triplet of honours leaves less room for the other suits that a one-suit plan still has to throw.
    bool clearsSuits() const {
        const int suits = (seat_.tileCount[0] > 0) + (seat_.tileCount[1] > 0) + (seat_.tileCount[2] > 0);
        return isHonour(discard_) && isOneSuit(seat_.aiPlan) && suits >= 2;
    }

    int valueOf(int after) {
        int value = -1;
        if (after != 0) {
            seat_.ai_tenhou_select(value);
        } else if (seat_.canReach()) {
            seat_.expectedIncome(value);
            value += value == -1 ? 0 : kReadyValue;
        }
        return value;
    }

    void take(ACTION action, int extension, int value) {
        seat_.action = action;
        seat_.actionExt = extension;
        best_ = value;
    }
    void offer(ACTION action, int extension, int value) {
        if (value > best_)
            take(action, extension, value);
    }

    template <class Look>
    void withRun(int way, Look look) {
        const int from = (seat_.position + 3) % 4, first = discard_.value + 4 * chiStart(way);
        tryOut(seat_.chi(discard_, from, way, false), Set(Meld::Chi, true, Tile(first), 3, false), look);
    }
    template <class Look>
    void withTriplet(Look look) {
        tryOut(seat_.pon(discard_, (seat_.position + 3) % 4, true, false), Set(Meld::Pon, true, discard_, 3, false), look);
    }
    // The claimed tiles have left the hand: `before_` has them still.
    template <class Look>
    void tryOut(bool possible, Set meld, Look look) {
        if (possible) {
            seat_.addShown(std::move(meld));
            look(seat_.calcSyanten(-1));
            seat_.shown.pop_back();
        }
        seat_.putBack(before_);
    }

    Player &seat_;
    const Tile discard_;
    const int bits_;
    std::vector<Tile> before_ = seat_.hand;
    int distance_ = 0, best_ = -1;
    bool earlyPon_ = false, scoringReady_ = false;
};

} // namespace

void Player::aiCommand(Tile current_discard, bool) {
    if (current_discard.value == -1)
        return;
    const bool first = first_discard;
    aiprepare();
    if (oldAI) {
        aiCommandFromKRV(current_discard);
        return;
    }
    action = ACTION::CANCEL;
    actionExt = 0;
    if (context->tutorial() || isStun || context->fixDiscard())
        return;
    const int kind = current_discard.type();
    int bits = kind >= 0 && kind < 34 ? waiting_list[kind] : 0;
    if (tileRemain == 0)
        bits &= kWinBit;
    if ((bits & kWinBit) && !watering && (sameRoundFrom[kind] == -1 || mj_type == MJ_TYPE::ZUNGJUNG)) {
        if (aiAgariCounter > 0)
            --aiAgariCounter;
        else if (!(isCPU && aiAgariWater) && aiWillAgari)
            action = ACTION::AGARI;
    } else if (bits && !reached) {
        first_discard = false;
        ClaimChoice(*this, current_discard, bits).decide();
    }
    if (action != ACTION::CHI)
        actionExt = 0; // a chi may have been weighed and dropped
    unlockAll();
    first_discard = first;
}

void Player::aiSelfCommand(int deckTileRemain) {
    action = ACTION::CANCEL;
    tileRemain = deckTileRemain;
    if (size() <= 4)
        aiAgariCounter = 0;
    if (isStun)
        return;
    if ((!actionPerformed || kanNumber > 0) && declaresOwnWin())
        return;
    const bool reachable = isReachable();
    willDiscard = aiSelect();
    if (deckTileRemain <= 0)
        return;
    if (!actionPerformed || kanNumber > 0 || rule->kanAfterShown)
        chooseOwnKan(reachable);
    if (action == ACTION::CANCEL && reachable && !reached) {
        action = ACTION::REACH;
        actionExt = willDiscard;
    }
}

bool Player::declaresOwnWin() {
    if (canTsumo() && !watering) {
        if (aiAgariCounter > 0) {
            --aiAgariCounter;
            return false;
        }
        if ((isCPU && aiAgariWater) || !aiWillAgari)
            return false;
        action = ACTION::AGARI;
        actionExt = 0;
        return true;
    }
    if (mj_type != MJ_TYPE::CANTON || sea_tile_number != 0 || flower.size() < 7)
        return false;
    action = ACTION::AGARI;
    actionExt = 1;
    return true;
}

void Player::chooseOwnKan(bool reachable) {
    update_selfKanTable();
    const Tile thrown = willDiscard >= 0 && willDiscard < size() ? hand[willDiscard] : Tile();
    for (int kind = 0; kind < 34; ++kind) {
        if (!canSelfKan[kind])
            continue;
        const bool any = oldAI && typeCard[TYPE_PONGPONG];
        if (any || kind >= 27 || (kind == thrown.type() && (!canHiddenKan(kind * 4) || worthConcealing(thrown, reachable)))) {
            action = ACTION::KAN;
            actionExt = kind;
            return;
        }
    }
}

// Whether a concealed kan of the tile that it would throw costs the hand nothing.
bool Player::worthConcealing(Tile thrown, bool reachable) {
    if (isOneSuit(aiPlan) && !isOfPlan(thrown, aiPlan))
        return false;
    if (!reachable)
        return true;
    const auto unseen = [this](const std::vector<Tile> &waits) {
        return std::accumulate(waits.begin(), waits.end(), 0, [this](int sum, const Tile &wait) { return sum + sea_type_remain[wait.type()]; });
    };
    const int before = unseen(real_ready_hand);
    const std::vector<Tile> whole = hand;
    std::erase_if(hand, [=](const Tile &tile) { return tile == thrown; });
    real_ready_hand.clear();
    canReach();
    const int after = unseen(real_ready_hand);
    hand = whole;
    int score = 0;
    canReach();
    expectedIncome(score);
    return before <= after;
}
