// The Cantonese variant: fourteen tiles and flowers. Seven flowers win on their own, with no hand to read.
#include "rules/patterns_counter.h"

namespace {

class CantonCounter : PatternCounter<MJ_TYPE::CANTON> {
public:
    explicit CantonCounter(WinningHand &winning) : PatternCounter(winning) {}

    void count() {
        if (shape.sets < 5)
            return manyFlowers();
        situation();
        flowers();
        honourTriplets("圈風牌", "門風牌", "三元牌");
        if (shape.runs == 4)
            add("平糊");
        if (shape.triplets == 4)
            onlyTriplets();
        suits();
        if (shape.sets == 5)
            windsAndDragons();
        if (shape.sets > 5)
            add("十三么");
    }

private:
    void manyFlowers() {
        addIf(hand.flowers.size() == 8, "八隻花");
        addIf(hand.flowers.size() == 7, "七隻花");
    }

    void situation() {
        if (hand.first_discard) {
            hand.position == 0 ? add("天糊") : add("地糊");
        } else if (hand.self_pick) {
            add("自摸");
            addIf(hand.last_tile, "海底撈月");
        } else if (hand.robbingKan) {
            add("搶槓");
        }

        if (hand.from_deck_back == 1) {
            add("槓上開花");
        } else if (hand.from_deck_back > 1) {
            add("槓上槓");
            remove("自摸");
        }
    }

    void flowers() {
        if (hand.flowers.empty())
            return add("無花");
        if (hand.flowers.size() >= 7)
            return manyFlowers();
        if (const int own = ownFlowers(hand))
            add("正花", own);
        addIf(hasFlowerSet(hand), "一台花");
    }

    void onlyTriplets() {
        if (shape.onlyHonours()) {
            add("字一色");
        } else if (shape.onlyTerminals()) {
            add("清么九");
        } else {
            addIf(shape.onlyTerminalsAndHonours(), "花么");
            add("對對糊");
        }
        if (hand.menzen && hand.self_pick) {
            add("簡簡糊");
            remove({"對對糊", "自摸"});
        }
        if (shape.kans == 4) {
            add("十八羅漢");
            remove("對對糊");
        }
    }

    void suits() {
        if (shape.oneSuit()) {
            add("清一色");
            if (hand.menzen && holdsNineGates(hand, hand.self_pick ? 0 : hand.winning_tile.rank())) {
                add("九子連環");
                remove("清一色");
            }
        } else if (shape.oneSuitAndHonours()) {
            add("混一色");
        }
    }

    void windsAndDragons() {
        if (shape.winds == 4) {
            isWind(shape.eye) ? add("小四喜") : add("大四喜");
            remove({"對對糊", "圈風牌", "門風牌"});
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("小三元") : add("大三元");
            remove("三元牌");
        }
    }
};

} // namespace

void count_fan_canton(WinningHand &hand) { CantonCounter(hand).count(); }
