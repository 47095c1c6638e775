// The larger Taiwanese variant: seventeen tiles and flowers, a hundred patterns.
#include "foundation/core/alt_debug.h"
#include "rules/patterns_taiwan.h"

#include <numeric>

namespace {

constexpr bool isSuitedRank258(int kind) { return kind >= 0 && kind < 27 && kind % 3 == 1; }

int sumOfFans(const std::vector<Pattern> &patterns) {
    return std::accumulate(patterns.begin(), patterns.end(), 0,
                           [](int sum, const Pattern &pattern) { return sum + pattern.fan; });
}

class TaiwanCounter : TaiwanPatterns {
public:
    explicit TaiwanCounter(WinningHand &winning) : TaiwanPatterns(winning) {}

    void count() {
        situation();
        flowers();
        honours();
        meldKinds();
        suits();
        ranks();
        if (shape.sets == 6)
            windsAndDragons();
        specialShapes();
        if (isSuitedRank258(shape.eye) && shape.sets != 8)
            add("將眼");
        kans();
        allClaimed();
        bestCompletedSet();
        if (hand.pattern.size() == 1 && hand.pattern.front().fan == 1) {
            add("大雞");
            remove({"無花", "花"});
        }
        dealer();
        if (hand.reached)
            ready();
        add("底");
    }

private:
    void situation() {
        if (hand.first_discard)
            return hand.position == 0 ? add("天糊") : hand.self_pick ? add("地糊") : add("人糊");
        if (hand.self_pick) {
            if (!hand.last_tile)
                add("自摸");
            else
                hand.winning_tile.type() == 18 ? add("海底撈月") : add("海底食糊");
        }
        if (hand.menzen && hand.self_pick) {
            add("門清一摸五");
            remove("自摸");
        } else {
            addIf(hand.menzen, "門清");
        }
        replacementDraws(hand.from_deck_back + hand.from_deck_back_flower);
    }

    void replacementDraws(int draws) {
        if (draws == 0)
            return;
        if (draws == 1) {
            hand.from_deck_back_flower == 1 ? add("花摸食糊") : add("槓摸食糊");
        } else {
            AltDebug::Debug::Log("連續尾牌食糊", hand.from_deck_back, " ", hand.from_deck_back_flower);
            add("連續尾牌食糊", 10 * draws - 10);
        }
        remove("自摸");
    }

    void flowers() {
        const int count = static_cast<int>(hand.flowers.size());
        if (count == 0)
            hand.someoneGotFlower ? add("無花") : add("無花糊");
        else if (count <= 6)
            add("花", count + ownFlowers(hand) + hasFlowerSet(hand));
        else
            count == 8 ? add("八隻花") : add("七隻花");
    }

    void honours() {
        for (const Set &set : hand.parts())
            if (const int kind = set.start.type(); isTriplet(set) && kind >= 27)
                honourScore_ += 1 + (kind == roundWind()) + (kind == seatWind()) + isDragon(kind);

        if (honourScore_ > 0) {
            add("字", honourScore_);
        } else if (shape.honours() == 0) {
            if (!hand.flowers.empty())
                return add("無字");
            add("無字花");
            remove("無花");
        }
    }

    // Larger honour patterns hold part of the honour triplets' own fan.
    void reduceHonours(int included) {
        remove("字");
        if (honourScore_ > included)
            add("字", honourScore_ - included);
    }

    void meldKinds() {
        if (shape.runs == 5) {
            if (has("無字花")) {
                add("無字花大平糊");
                remove("無字花");
            } else {
                add("平糊");
            }
        }
        if (shape.triplets == 5)
            add("對對糊");
    }

    void suits() {
        if (shape.oneSuit()) {
            add("清一色");
            remove("無字");
        } else if (shape.honours() == 0) {
            if (!shape.everySuit()) {
                add("缺一門");
                remove("無字");
            }
        } else if (shape.onlyHonours()) {
            add("字一色");
        } else if (shape.oneSuitAndHonours()) {
            add("混一色");
        } else if (shape.winds && shape.dragons && shape.everySuit()) {
            everyGroupHasASet() ? add("大五門齊") : add("小五門齊");
        }
    }

    // The five groups are the suits, the winds and the dragons.
    bool everyGroupHasASet() const {
        std::array<int, 5> weight{};
        for (const Set &set : hand.parts()) {
            const int kind = set.start.type();
            weight[isDragon(kind) ? 4 : kind / 9] += set.type == Meld::Single ? 1 : set.type == Meld::Eye ? 2 : 3;
        }
        return std::all_of(weight.begin(), weight.end(), [](int tiles) { return tiles >= 3; });
    }

    void ranks() {
        for (int rank = 1; rank <= 9; ++rank)
            addIf(everySetHolds(rank), "滿庭芳");

        if (shape.onlyTerminals()) {
            shape.terminalRuns ? add("純全帶么") : add("全么碰");
        } else if (shape.onlyTerminalsAndHonours()) {
            addIf(!has("字一色"), "混全帶么");
        } else if (shape.onlySimples()) {
            add("斷么九");
            remove("無字");
        }
    }

    bool everySetHolds(int rank) const {
        const auto parts = hand.parts();
        return std::all_of(parts.begin(), parts.end(), [rank](const Set &set) {
            const int last = set.start.rank() + (set.type == Meld::Chi ? 2 : 0);
            return set.start.suit() != Suit::Char && set.start.rank() <= rank && rank <= last;
        });
    }

    void windsAndDragons() {
        if (shape.winds == 4) {
            if (isWind(shape.eye)) {
                add("小四喜");
            } else {
                add("大四喜");
                reduceHonours(6);
            }
        } else if (shape.winds == 3) {
            isWind(shape.eye) ? add("小三風") : add("大三風");
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("小三元") : add("大三元");
            reduceHonours(isDragon(shape.eye) ? 4 : 6);
        }
    }

    void specialShapes() {
        if (shape.sets == 16)
            add("十六不搭");
        else if (shape.sets == 14)
            add("十三么");
        else if (shape.sets == 8)
            add("嚦咕嚦咕");
        else
            return;

        remove("門清");
        if (shape.sets != 8)
            remove({"大五門齊", "小五門齊"});
        undoConcealedSelfDraw();
        if (shape.sets == 16)
            unrelatedRanks();
    }

    void unrelatedRanks() {
        std::array<int, 10> suitsWith{};
        for (const Set &set : hand.parts())
            if (set.start.suit() != Suit::Char)
                ++suitsWith[set.start.rank()];
        const bool concealed =
            hand.self_pick || hand.winning_tile.suit() == Suit::Char || hand.winning_tile.type() == shape.eye;

        if (std::count(suitsWith.begin(), suitsWith.end(), 3) == 3)
            concealed ? add("暗不搭三相逢") : add("不搭三相逢");
        if (std::count(suitsWith.begin(), suitsWith.end(), 1) == 9)
            concealed ? add("暗不搭雜龍") : add("不搭雜龍");
    }

    void kans() {
        addIf(shape.kans == 2, "二槓");
        addIf(shape.kans == 3, "三槓");
        addIf(shape.kans == 4, "四槓");
        if (shape.kans == 5) {
            add("五槓");
            remove({"對對糊", "門清"});
            undoConcealedSelfDraw();
        }
        if (shape.kans == 1)
            shape.concealedKans ? add("暗槓") : add("明槓");
    }

    void allClaimed() {
        if (shape.concealedKans > 0 || hand.shown_hand.size() != 5)
            return;
        if (hand.self_pick) {
            add("半求人");
            remove("自摸");
        } else {
            add("全求人");
        }
    }

    // The winning tile may fit into several sets; the one that scores most counts.
    void bestCompletedSet() {
        CompletedSets completed(hand);
        AltDebug::Debug::Log("############################### winning_tile_index = ", completed.size());
        const std::vector<Pattern> before = hand.pattern;
        std::vector<Pattern> best;
        int bestSum = -1;
        for (int index = 0; index < completed.size(); ++index) {
            hand.pattern = before;
            const Set &set = completed.choose(index);
            if (AltDebug::Debug::Enable)
                AltDebug::Debug::Log(index, ". Winning set : ", set.print(), "(", hand.winning_tile.print(), ")");
            count_taiwan_sets(hand, set);
            if (const int sum = sumOfFans(hand.pattern); sum > bestSum) {
                bestSum = sum;
                best = hand.pattern;
            }
        }
        hand.pattern = std::move(best);
    }

    void dealer() {
        if (!dealerPaysOrWins(hand))
            return;
        if (hand.numDealer > 0)
            add("莊", 2 * hand.numDealer + 1);
        else
            addIf(!hand.first_discard, "莊");
    }

    void ready() {
        if (!hand.menzen) {
            add("聽牌");
        } else {
            if (hand.double_reach)
                add("天聽");
            else
                shape.sets == 6 ? add("門清聽牌") : add("門清聽牌", 5);
            remove("門清");
        }
        addIf(hand.ibatsu, "一發");
    }

    int honourScore_ = 0;
};

} // namespace

void TaiwanPatterns::undoConcealedSelfDraw() {
    if (!has("門清一摸五"))
        return;
    if (!has("海底撈月") && !has("海底食糊") && !has("花摸食糊") && !has("槓摸食糊") && !has("連續尾牌食糊") &&
        !has("天糊"))
        add("自摸");
    remove("門清一摸五");
}

void count_fan_taiwan(WinningHand &hand) { TaiwanCounter(hand).count(); }
