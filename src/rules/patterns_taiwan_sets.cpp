#include "foundation/core/alt_debug.h"
#include "rules/patterns_taiwan.h"

namespace {

// How often a family of three runs occurs, and how often with all three concealed.
struct Family {
    int all = 0, concealed = 0;
};

struct Place {
    int suit, rank;
};

class TaiwanSetCounter : TaiwanPatterns {
public:
    TaiwanSetCounter(WinningHand &winning, const Set &completedSet)
        : TaiwanPatterns(winning), completed(completedSet), table(winning) {}

    void count() {
        if (shape.sets <= 6) {
            concealedTriplets();
            sameTriplets();
            consecutiveTriplets();
            mixedConsecutiveTriplets();
            identicalRuns();
            runFamilies();
            sameRuns();
        }
        fourOfAKind();
        if (!has("天糊"))
            waits();
        situation();
    }

private:
    void concealedTriplets() {
        // A shown kan counts here like a concealed one.
        const int count = table.concealedPons + shape.kans;
        AltDebug::Debug::Log("anko:", count);
        switch (count) {
        case 2: return addIf(!has("二槓"), "二暗刻");
        case 3: return addIf(!has("三槓"), "三暗刻");
        case 4: return addIf(!has("四槓"), "四暗刻");
        case 5:
            if (has("五槓"))
                return;
            add("五暗刻");
            remove({"對對糊", "門清"});
            undoConcealedSelfDraw();
        }
    }

    void sameTriplets() {
        std::array<int, 10> ranksWith{}; // by the tiles of the rank's pairs and triplets
        for (int rank = 1; rank <= 9; ++rank)
            ++ranksWith[table.groupsOfRank(rank)];
        addTimes(ranksWith[9], "大三兄弟");
        addTimes(ranksWith[8], "小三兄弟");
        addTimes(ranksWith[6], "兩兄弟");
    }

    // A row of three may have one pair in place of a triplet; a row of two stands alone.
    void consecutiveTriplets() {
        int big = 0, small = 0, two = 0, ends = 0;
        for (int suit = 0; suit < 3; ++suit) {
            for (int rank = 1; rank <= 8; ++rank) {
                const int here = table.groupAt(suit, rank), next = table.groupAt(suit, rank + 1);
                if (!here || !next)
                    continue;
                if (const int third = table.groupAt(suit, rank + 2)) {
                    big += here + next + third == 9;
                    small += here + next + third == 8;
                } else {
                    two += here + next == 6 && !table.groupAt(suit, rank - 1);
                }
            }
            ends += table.groupAt(suit, 1) + table.groupAt(suit, 9) == 6;
        }
        addTimes(big, "大三連刻");
        addTimes(small, "小三連刻");
        addTimes(two, "二連刻");
        addTimes(ends, "老少");
    }

    void mixedConsecutiveTriplets() {
        int big = 0, small = 0;
        for (int rank = 1; rank <= 7; ++rank)
            for (const auto &suit : kSuitOrders) {
                const int first = table.groupAt(suit[0], rank), second = table.groupAt(suit[1], rank + 1),
                          third = table.groupAt(suit[2], rank + 2);
                if (!first || !second || !third)
                    continue;
                big += first + second + third == 9;
                small += first + second + third == 8;
            }
        addTimes(big, "大三色連刻");
        addTimes(small, "小三色連刻");
    }

    void identicalRuns() {
        const auto identical = table.identicalRuns();
        addTimes(identical.threes, "一色三同順");
        addTimes(identical.fours, "一色四同順");
        addIf(identical.pairs == 2, "雙般高");
        addIf(identical.pairs == 1, "一般高");

        // The same tiles can be read as pairs and a triplet.
        const int othersThanRunsAndKans = shape.sets - shape.runs - shape.kans;
        if (hand.menzen && (identical.pairs == 2 || identical.fours) && othersThanRunsAndKans == 2)
            add("嚦咕嚦咕");
    }

    void runFamilies() {
        Family mixedSteps, steps, doubleSteps, straights, mixedStraights;
        for (int rank = 1; rank <= 7; ++rank) {
            for (const auto &suit : kSuitOrders) {
                find(mixedSteps, {suit[0], rank}, {suit[1], rank + 1}, {suit[2], rank + 2});
                if (rank == 1)
                    find(mixedStraights, {suit[0], 1}, {suit[1], 4}, {suit[2], 7});
            }
            for (int suit = 0; suit < 3; ++suit) {
                find(steps, {suit, rank}, {suit, rank + 1}, {suit, rank + 2});
                find(doubleSteps, {suit, rank}, {suit, rank + 2}, {suit, rank + 4});
                if (rank == 1)
                    find(straights, {suit, 1}, {suit, 4}, {suit, 7});
            }
        }
        addFamily(mixedSteps, "暗三色步步高", "三色步步高");
        addFamily(steps, "暗單色步步高", "單色步步高");
        addFamily(doubleSteps, "暗單色二步高", "單色二步高");
        addFamily(straights, "暗龍", "明龍");
        addFamily(mixedStraights, "暗雜龍", "明雜龍");
    }

    void find(Family &family, Place first, Place second, Place third) const {
        const auto runs = [this](Place at) { return table.runsAt(at.suit, at.rank) > 0; };
        const auto concealed = [this](Place at) { return table.concealedRunAt(at.suit, at.rank); };
        if (!runs(first) || !runs(second) || !runs(third))
            return;
        ++family.all;
        family.concealed += concealed(first) && concealed(second) && concealed(third);
    }

    void addFamily(const Family &family, Name concealed, Name shown) {
        addTimes(family.concealed, concealed);
        addTimes(family.all - family.concealed, shown);
    }

    void sameRuns() {
        for (int rank = 1; rank <= 7; ++rank) {
            if (!table.runInEverySuit(rank))
                continue;
            const bool concealed = table.concealedRunAt(0, rank) && table.concealedRunAt(1, rank) &&
                                   table.concealedRunAt(2, rank);
            concealed ? add("暗三相逢") : add("三相逢");
        }
    }

    // All four tiles of a kind in use without a kan.
    void fourOfAKind() {
        std::array<int, 34> count{};
        std::array<bool, 34> shown{};
        for (const Set &set : hand.parts()) {
            const int kind = set.start.type(), last = set.type == Meld::Chi ? kind + 2 : kind;
            for (int each = kind; each <= last; ++each) {
                count[each] += tilesOfEachKind(set.type);
                shown[each] |= set.show;
            }
        }
        int open = 0, concealed = 0;
        for (int kind = 0; kind < 34; ++kind)
            if (count[kind] == 4)
                ++(shown[kind] ? open : concealed);
        addTimes(open, "四歸一");
        addTimes(concealed, "暗四歸一");
    }

    static int tilesOfEachKind(Meld type) {
        switch (type) {
        case Meld::Eye: return 2;
        case Meld::Pon: return 3;
        case Meld::Kan: return 0;
        default: return 1;
        }
    }

    void waits() {
        const std::size_t waits = hand.real_ready_hand.size();
        AltDebug::Debug::Log("check獨獨, real_ready_hand.size() = ", waits, ", type = ", completed.type);
        if (waits == 1) {
            addIf(hand.tiles.size() > 2 || (shape.concealedKans > 0 && !has("五槓")), "獨獨");
        } else if (waits > 1) {
            addIf(completed.type == Meld::Pon, "對碰");
            addIf(completed.type == Meld::Eye || isNarrowWait(completed, hand.winning_tile) ||
                      (completed.type == Meld::Single && has("十三么")),
                  "假獨");
        }
    }

    void situation() {
        addIf(hand.lastShownTile, "明絕");
        addIf(hand.num_winner == 2, "一炮雙響");
        addIf(hand.num_winner == 3, "一炮三響");
        if (!hand.first_discard) {
            addIf(hand.sea_tile_number <= 7, "七只牌");
            addIf(hand.sea_tile_number >= 8 && hand.sea_tile_number <= 10, "十只牌");
        }
        if (!hand.self_pick && hand.robbingKan) {
            add("搶槓");
            remove("明絕");
        }
    }

    const Set &completed;
    const SetTable table;
};

} // namespace

void count_taiwan_sets(WinningHand &hand, const Set &completed) { TaiwanSetCounter(hand, completed).count(); }
