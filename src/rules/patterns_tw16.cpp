// The smaller Taiwanese variant: seventeen tiles and flowers. Eight flowers win on their own, and seven rob the
// eighth; then there is no hand to read.
#include "rules/patterns_counter.h"

namespace {

class Taiwan16Counter : PatternCounter<MJ_TYPE::TW16> {
public:
    explicit Taiwan16Counter(WinningHand &winning) : PatternCounter(winning) {}

    void count() {
        if (shape.sets < 6) {
            addIf(hand.flowers.size() == 8, "八仙過海");
            addIf(hand.flowers.size() == 7, "七搶一");
            return dealer(true);
        }
        situation();
        flowers();
        honourTriplets("風牌", "風牌", "三元牌");
        if (hand.flowers.empty() && shape.honours() == 0 && shape.runs == 5 && !hand.self_pick)
            add("平胡");
        if (shape.triplets == 5)
            add("碰碰胡");
        suits();
        if (shape.sets == 6)
            windsAndDragons();
        if (shape.concealedKans == 0 && hand.shown_hand.size() == 5 && !hand.self_pick)
            add("全求");
        completedSet();
        dealer(!hand.first_discard);
        if (hand.reached)
            ready();
        if (hand.pattern.empty())
            add("屁胡");
    }

private:
    void situation() {
        if (hand.first_discard)
            return hand.position == 0 ? add("天胡") : hand.self_pick ? add("地胡") : add("人胡");
        if (hand.self_pick)
            hand.last_tile ? add("海底撈月") : add("自摸");
        else
            addIf(hand.last_tile, "河底撈魚");
        addIf(hand.robbingKan, "搶槓");
        if (hand.menzen && hand.self_pick) {
            add("門清自摸");
            remove("自摸");
        } else {
            addIf(hand.menzen, "門清");
        }
        addIf(hand.from_deck_back + hand.from_deck_back_flower > 0, "槓上開花");
    }

    void flowers() {
        if (hand.flowers.size() == 8)
            return add("八仙過海");
        if (const int fan = ownFlowers(hand) + hasFlowerSet(hand))
            add("花牌", fan);
    }

    void suits() {
        addIf(shape.oneSuit(), "清一色");
        addIf(shape.oneSuitAndHonours(), "混一色");
        addIf(shape.onlyHonours(), "字一色");
    }

    void windsAndDragons() {
        if (shape.winds == 4) {
            if (isWind(shape.eye)) {
                add("小四喜");
            } else {
                add("大四喜");
                remove("風牌");
            }
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("小三元") : add("大三元");
            remove("三元牌");
        }
    }

    void completedSet() {
        CompletedSets completed(hand);
        if (completed.none())
            return;
        const Set &set = completed.chooseLast();
        if (shape.sets == 6)
            concealedPons(SetTable(hand).concealedPons);
        if (has("天胡"))
            return;
        const std::size_t waits = hand.real_ready_hand.size();
        if (waits == 1) {
            add("獨聽");
            remove("平胡");
        } else if (waits > 1 && (set.type == Meld::Eye || isNarrowWait(set, hand.winning_tile))) {
            remove("平胡");
        }
    }

    void concealedPons(int count) {
        addIf(count == 5, "五暗刻");
        addIf(count == 4, "四暗刻");
        addIf(count == 3, "三暗刻");
    }

    void dealer(bool withoutRepeats) {
        if (!dealerPaysOrWins(hand))
            return;
        if (hand.numDealer > 0)
            add("莊家", 2 * hand.numDealer + 1);
        else if (withoutRepeats)
            add("莊家");
    }

    void ready() {
        if (hand.double_reach) {
            add("天聽");
            remove("門清");
        } else {
            add("聽牌");
        }
    }
};

} // namespace

void count_fan_taiwan16(WinningHand &hand) { Taiwan16Counter(hand).count(); }
