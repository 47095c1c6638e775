// The larger Taiwanese variant: 17 tiles and flowers, about a hundred patterns.
#include "foundation/core/alt_debug.h"
#include "rules/patterns_taiwan.h"

#include <numeric>

namespace {

// Kinds number the suited tiles from 0 to 26, nine to a suit, so 18 is the 1 of the third suit.
constexpr int kOneOfDots = 18;

// Ranks 2, 5 and 8 are kinds 1, 4 and 7 of a suit, and since 9 is a multiple of 3 the remainder
// stays 1 in every suit. The upper bound keeps out honours such as 28, which leave the same
// remainder.
constexpr bool isSuitedRank258(int kind) { return kind >= 0 && kind < 27 && kind % 3 == 1; }

int sumOfFans(const std::vector<Pattern> &patterns) {
    return std::accumulate(patterns.begin(), patterns.end(), 0,
                           [](int sum, const Pattern &pattern) { return sum + pattern.fan; });
}

// Works directly on `hand.pattern`: later steps look up, remove or replace the patterns that
// earlier ones have added.
class TaiwanCounter : TaiwanPatterns {
public:
    explicit TaiwanCounter(WinningHand &winningHand) : TaiwanPatterns(winningHand) {}

    // The order matters. addSuitPatterns() and addRankPatterns() take back "no honours", so
    // addHonourPatterns() has to come first, and the patterns for kans must be present before
    // addCompletedSetPatterns(), which skips concealed triplets that they include.
    void count() {
        addSituationPatterns();
        addFlowerPatterns();
        addHonourPatterns();
        addRunOrTripletHands();
        addSuitPatterns();
        addRankPatterns();
        // Single winds and dragons of special hands are counted in `shape` as well and would look
        // like sets here.
        if (shape.sets == 6)
            addWindAndDragonPatterns();
        addSpecialHands();
        // With seven pairs, `shape.eye` is merely the last pair that was read, so it says nothing
        // about the hand.
        if (isSuitedRank258(shape.eye) && shape.sets != 8)
            add("pair of 2, 5 or 8");
        addKanPatterns();
        addAllClaimedPatterns();
        addCompletedSetPatterns();
        // Has to follow all patterns of the hand itself, but precede those for dealer, ready hand
        // and base, which would otherwise raise the number of patterns above one.
        if (hand.pattern.size() == 1 && hand.pattern.front().fan == 1) {
            add("one fan hand");
            remove({"no flowers", "flowers"});
        }
        addDealerPattern();
        if (hand.reached)
            addReadyPatterns();
        add("base");
    }

private:
    // Adds the patterns for how the seat got the winning tile.
    void addSituationPatterns() {
        // Returns at once, so such a win gets no pattern for self-draw, concealed hand or
        // replacement tiles from this method.
        if (hand.first_discard) // won before the seat's first discard
            return hand.position == 0 ? add("heavenly hand") : hand.self_pick ? add("earthly hand") : add("human hand");
        if (hand.self_pick) {
            if (!hand.last_tile)
                add("self-draw");
            else
                hand.winning_tile.type() == kOneOfDots ? add("last tile draw, 1 of dots") : add("last tile draw");
        }
        // "last tile draw" stays beside the concealed pattern; only the plain self-draw is
        // included in it.
        if (hand.menzen && hand.self_pick) {
            add("concealed self-draw");
            remove("self-draw");
        } else {
            addIf(hand.menzen, "concealed hand");
        }
        addReplacementPatterns(hand.from_deck_back + hand.from_deck_back_flower);
    }

    // For a win with a tile that replaced a kan or a flower. `draws` counts all replacements of the winning turn.
    void addReplacementPatterns(int draws) {
        if (draws == 0)
            return;
        // The sum is 1, so exactly one of the two counters is 1 and tells which kind of
        // replacement it was.
        if (draws == 1) {
            hand.from_deck_back_flower == 1 ? add("win on flower replacement") : add("win on kan replacement");
        } else {
            AltDebug::Debug::Log("連續尾牌食糊", hand.from_deck_back, " ", hand.from_deck_back_flower);
            // Two replacements score 10 * 2 - 10 = 10, three score 20.
            add("replacements in a row", 10 * draws - 10);
        }
        // In a concealed hand "self-draw" has already given way to "concealed self-draw", which
        // stays beside the replacement pattern.
        remove("self-draw");
    }

    void addFlowerPatterns() {
        // Up to six flowers score one each plus the extras for seat flowers and flower sets. Seven
        // or eight have patterns of their own in place of this sum.
        const int count = static_cast<int>(hand.flowers.size());
        if (count == 0)
            hand.someoneGotFlower ? add("no flowers") : add("nobody has flowers");
        else if (count <= 6)
            add("flowers", count + countSeatFlowers(hand) + hasFlowerSet(hand));
        else
            count == 8 ? add("eight flowers") : add("seven flowers");
    }

    // All triplets of honours share one pattern. Each scores 1, and another 1 as prevailing wind, as seat wind or as dragon.
    void addHonourPatterns() {
        // A triplet of a wind that is both prevailing and seat wind adds 3, a dragon triplet 2,
        // another wind 1. Kans count like triplets, a pair adds nothing.
        for (const Set &set : hand.sets())
            if (const int kind = set.start.type(); isTriplet(set) && kind >= kFirstWind)
                honourScore_ += 1 + (kind == prevailingWind()) + (kind == seatWind()) + isDragon(kind);

        // A hand whose only honours are a pair or single tiles gets none of these patterns.
        if (honourScore_ > 0) {
            add("honour triplets", honourScore_);
        } else if (shape.honours() == 0) {
            if (!hand.flowers.empty())
                return add("no honours");
            add("no honours or flowers");
            remove("no flowers");
        }
    }

    // Reduces the score of the honour triplets by the part that a larger pattern already includes.
    void reduceHonourScore(int includedFan) {
        // Starts from the full `honourScore_`, which stays unchanged. Three dragon triplets and
        // one of the prevailing wind score 8; "big three dragons" includes 6 of them, so 2 remain.
        // If nothing remains, the pattern disappears.
        remove("honour triplets");
        if (honourScore_ > includedFan)
            add("honour triplets", honourScore_ - includedFan);
    }

    void addRunOrTripletHands() {
        if (shape.runs == 5) {
            // Relies on addHonourPatterns() having run. A pair of honours does not prevent five
            // runs, but it leads to the plain pattern.
            if (has("no honours or flowers")) {
                add("all runs without honours or flowers");
                remove("no honours or flowers");
            } else {
                add("all runs");
            }
        }
        if (shape.triplets == 5)
            add("all triplets");
    }

    void addSuitPatterns() {
        if (shape.isOneSuit()) {
            add("full flush");
            remove("no honours");
        } else if (shape.honours() == 0) {
            if (!shape.hasEverySuit()) {
                add("one suit missing");
                remove("no honours");
            }
        } else if (shape.onlyHonours()) {
            add("only honours");
        } else if (shape.isOneSuitWithHonours()) {
            add("half flush");
        } else if (shape.winds && shape.dragons && shape.hasEverySuit()) {
            // Five types share the sets, so "little" means that at least one of them has fewer
            // than three tiles.
            everyTypeHasASet() ? add("big all types") : add("little all types");
        }
    }

    // Returns whether each type of tile (three suits, winds, dragons) has a set of its own, not only the pair.
    bool everyTypeHasASet() const {
        std::array<int, 5> tileCounts{};
        for (const Set &set : hand.sets()) {
            const int kind = set.start.type();
            // `kind / 9` gives 0 to 2 for the suits and 3 for all honours, so dragons are moved to
            // 4. A lone pair gives 2 and misses the limit of 3. Kans count as 3, which is enough
            // for the comparison.
            tileCounts[isDragon(kind) ? 4 : kind / 9] += set.type == Meld::Single ? 1 : set.type == Meld::Eye ? 2 : 3;
        }
        return std::all_of(tileCounts.begin(), tileCounts.end(), [](int count) { return count >= 3; });
    }

    void addRankPatterns() {
        // A pair has only one rank, so in an ordinary hand at most one round succeeds.
        for (int rank = 1; rank <= 9; ++rank)
            addIf(everySetContains(rank), "same rank in every set");

        // The tests go from strict to loose: a hand that passes the first would also pass the
        // second.
        if (shape.everySetHasTerminal()) {
            shape.terminalRuns ? add("terminal in every set") : add("only terminals");
        } else if (shape.everySetHasTerminalOrHonour()) {
            // A hand of honours alone passes this test too, but addSuitPatterns() has already
            // given it the larger pattern.
            addIf(!has("only honours"), "terminal or honour in every set");
        } else if (shape.onlySimples()) {
            add("all simples");
            remove("no honours");
        }
    }

    bool everySetContains(int rank) const {
        const auto sets = hand.sets();
        return std::all_of(sets.begin(), sets.end(), [rank](const Set &set) {
            // A run covers three ranks: one starting at 3 contains 3, 4 and 5.
            const int highestRank = set.start.rank() + (set.type == Meld::Chi ? 2 : 0);
            return set.start.suit() != Suit::Char && set.start.rank() <= rank && rank <= highestRank;
        });
    }

    // "Big" patterns consist of triplets, "little" ones have a pair in place of one of them.
    void addWindAndDragonPatterns() {
        // `winds` includes the pair, so the kind of the pair decides between "big" and "little".
        if (shape.winds == 4) {
            if (isWind(shape.eye)) {
                add("little four winds");
            } else {
                add("big four winds");
                // Four wind triplets score 4, and the prevailing and the seat wind add 1 each,
                // which makes 6.
                reduceHonourScore(6);
            }
        } else if (shape.winds == 3) {
            // The honour triplets keep their full score here, unlike with four winds or three
            // dragons.
            isWind(shape.eye) ? add("little three winds") : add("big three winds");
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("little three dragons") : add("big three dragons");
            // Each dragon triplet scores 2: two of them make 4, three make 6.
            reduceHonourScore(isDragon(shape.eye) ? 4 : 6);
        }
    }

    // Special hands have more sets than an ordinary hand, and each of them has another number.
    void addSpecialHands() {
        // Seven pairs and a triplet are 8 sets; fifteen single tiles and a pair are 16, each time
        // 17 tiles.
        if (shape.sets == 16)
            add("sixteen unrelated");
        else if (shape.sets == 14)
            add("thirteen orphans");
        else if (shape.sets == 8)
            add("seven pairs and triplet");
        else
            return;

        remove("concealed hand");
        // addSuitPatterns() has counted the single tiles of these hands by type, although their
        // form already demands the variety.
        if (shape.sets != 8)
            remove({"big all types", "little all types"});
        replaceConcealedSelfDraw();
        if (shape.sets == 16)
            addUnrelatedPatterns();
    }

    // Additional patterns of the hand with sixteen unrelated tiles.
    void addUnrelatedPatterns() {
        // Indexed by rank; index 0 stays 0 and therefore matches neither count below. The pair is
        // one set and counts once.
        std::array<int, 10> suitsWithRank{};
        for (const Set &set : hand.sets())
            if (set.start.suit() != Suit::Char)
                ++suitsWithRank[set.start.rank()];
        // A discard leaves the pattern concealed if it is an honour or completes the pair, because
        // the suited tiles needed were then already in the hand.
        const bool concealed =
            hand.self_pick || hand.winning_tile.suit() == Suit::Char || hand.winning_tile.type() == shape.eye;

        // Three ranks in all suits are nine tiles, such as 147 three times. Nine ranks in one suit
        // each are 147, 258 and 369 spread over the suits.
        const auto ranksInAllSuits = std::count(suitsWithRank.begin(), suitsWithRank.end(), 3);
        const auto ranksInOneSuit = std::count(suitsWithRank.begin(), suitsWithRank.end(), 1);
        if (ranksInAllSuits == 3)
            concealed ? add("concealed unrelated, same ranks") : add("unrelated, same ranks");
        if (ranksInOneSuit == 9)
            concealed ? add("concealed unrelated, all ranks") : add("unrelated, all ranks");
    }

    void addKanPatterns() {
        addIf(shape.kans == 2, "two kans");
        addIf(shape.kans == 3, "three kans");
        addIf(shape.kans == 4, "four kans");
        if (shape.kans == 5) {
            add("five kans");
            remove({"all triplets", "concealed hand"});
            replaceConcealedSelfDraw();
        }
        // Only a single kan is judged by whether it is concealed; from two on, the number alone
        // counts.
        if (shape.kans == 1)
            shape.concealedKans ? add("concealed kan") : add("open kan");
    }

    void addAllClaimedPatterns() {
        // A concealed kan is not claimed from another seat, so it rules the pattern out.
        if (shape.concealedKans > 0 || hand.shown_hand.size() != 5)
            return;
        if (hand.self_pick) {
            add("all sets claimed, self-draw");
            remove("self-draw");
        } else {
            add("all sets claimed");
        }
    }

    // The winning tile can fit into several sets. The one that scores most counts.
    void addCompletedSetPatterns() {
        CompletedSetCandidates candidates(hand);
        AltDebug::Debug::Log("############################### winning_tile_index = ", candidates.size());
        // Each candidate starts from this copy, since the patterns of a set can also remove
        // earlier ones: five concealed triplets drop "all triplets". That is why whole lists are
        // compared, not just the additions.
        const std::vector<Pattern> otherPatterns = hand.pattern;
        std::vector<Pattern> bestPatterns;
        int bestSum = -1;
        for (int index = 0; index < candidates.size(); ++index) {
            hand.pattern = otherPatterns;
            const Set &set = candidates.select(index);
            if (AltDebug::Debug::Enable)
                AltDebug::Debug::Log(index, ". Winning set : ", set.print(), "(", hand.winning_tile.print(), ")");
            addTaiwanSetPatterns(hand, set);
            // Starting from -1, the first candidate is accepted even with a sum of 0. On a tie the
            // earlier one stays.
            if (const int sum = sumOfFans(hand.pattern); sum > bestSum) {
                bestSum = sum;
                bestPatterns = hand.pattern;
            }
        }
        hand.pattern = std::move(bestPatterns);
    }

    // The pattern scores more for each time that the dealer has stayed dealer.
    void addDealerPattern() {
        if (!isDealerInvolved(hand))
            return;
        // One repetition scores 3, two score 5. Without a repetition the pattern has its normal
        // score and is left out for a win before the first discard.
        if (hand.numDealer > 0)
            add("dealer", 2 * hand.numDealer + 1);
        else
            addIf(!hand.first_discard, "dealer");
    }

    // For a seat that had declared a ready hand. A concealed hand (`menzen`) scores more.
    void addReadyPatterns() {
        if (!hand.menzen) {
            add("ready hand");
        } else {
            if (hand.double_reach)
                add("ready on first discard");
            else
                shape.sets == 6 ? add("concealed ready hand") : add("concealed ready hand", 5);
            remove("concealed hand");
        }
        addIf(hand.ibatsu, "win within a go-around of ready");
    }

    int honourScore_ = 0; // the fan of all honour triplets
};

} // namespace

// Does nothing once the pattern is gone, so several patterns of one hand may call it.
void TaiwanPatterns::replaceConcealedSelfDraw() {
    if (!has("concealed self-draw"))
        return;
    const bool isSelfDrawIncluded = has("last tile draw, 1 of dots") || has("last tile draw") || has("win on flower replacement") ||
                                    has("win on kan replacement") || has("replacements in a row") || has("heavenly hand");
    if (!isSelfDrawIncluded)
        add("self-draw");
    remove("concealed self-draw");
}

// The result stays in `hand.pattern`; the counter itself lives only for this call.
void count_fan_taiwan(WinningHand &hand) { TaiwanCounter(hand).count(); }
