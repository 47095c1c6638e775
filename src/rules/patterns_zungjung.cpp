// Zung Jung scoring: fourteen tiles, no flowers, hundreds of points.
#include "rules/patterns_counter.h"

namespace {

class ZungJungCounter : PatternCounter<MJ_TYPE::ZUNGJUNG> {
public:
    explicit ZungJungCounter(WinningHand &winning) : PatternCounter(winning) {}

    void count() {
        situation();
        honourTriplets();
        if (shape.runs == 4)
            add("平和");
        if (shape.triplets == 4)
            add("對對和");
        suits();
        if (!terminalsInEverySet() && shape.onlySimples())
            add("斷么九");
        if (shape.sets == 5)
            windsAndDragons();
        specialShapes();
        kans();

        CompletedSets(hand).chooseLast();
        if (shape.sets <= 5) {
            const SetTable table(hand);
            tripletPatterns(table);
            runPatterns(table);
        }
        if (hand.pattern.empty())
            add("雞和");
    }

private:
    void situation() {
        if (hand.first_discard) {
            if (hand.position == 0)
                add("天和");
            else if (!hand.self_pick)
                add("地和");
        }
        if (hand.self_pick) {
            addIf(hand.last_tile, "海底撈月");
            addIf(hand.from_deck_back > 0, "嶺上開花");
        } else if (hand.robbingKan) {
            add("搶槓");
        } else {
            addIf(hand.last_tile, "河底撈魚");
        }
        addIf(hand.menzen, "門前清");
    }

    void honourTriplets() {
        for (const Set &set : hand.parts())
            if (isTriplet(set))
                addIf(set.start.type() == seatWind() || isDragon(set.start.type()), "番牌");
    }

    void suits() {
        if (shape.oneSuit()) {
            add("清一色");
            if (hand.menzen && !has("天和") && holdsNineGates(hand, hand.winning_tile.rank())) {
                add("九蓮寶燈");
                remove({"清一色", "門前清"});
            }
        }
        addIf(shape.oneSuitAndHonours(), "混一色");
        addIf(shape.onlyHonours(), "字一色");
    }

    void windsAndDragons() {
        if (shape.winds == 4) {
            isWind(shape.eye) ? add("小四喜") : add("大四喜");
            remove("番牌");
        } else if (shape.winds == 3) {
            isWind(shape.eye) ? add("小三風") : add("大三風");
        }
        if (shape.dragons == 3)
            isDragon(shape.eye) ? add("小三元") : add("大三元");
    }

    void specialShapes() {
        if (shape.sets == 7) {
            add("七對子");
            remove("門前清");
        } else if (shape.sets == 13) {
            add("十三么九");
            remove({"門前清", "混么九"});
        }
    }

    void kans() {
        addIf(shape.kans == 1, "一槓");
        addIf(shape.kans == 2, "二槓");
        addIf(shape.kans == 3, "三槓");
        if (shape.kans == 4) {
            add("四槓");
            remove("對對和");
        }
    }

    void tripletPatterns(const SetTable &table) {
        const int concealed = table.concealedPons + shape.concealedKans;
        addIf(concealed == 4, "四暗刻");
        addIf(concealed == 3, "三暗刻");
        addIf(concealed == 2, "二暗刻");

        for (int rank = 1; rank <= 9; ++rank) {
            addIf(table.groupsOfRank(rank) == 8, "三色小同刻");
            addIf(table.groupsOfRank(rank) == 9, "三色同刻");
        }

        addIf(table.longestTripletRow() == 4, "四連刻");
        addIf(table.longestTripletRow() == 3, "三連刻");
    }

    void runPatterns(const SetTable &table) {
        const auto identical = table.identicalRuns();
        addIf(identical.threes, "一色三同順");
        addIf(identical.fours, "一色四同順");
        addIf(identical.pairs == 2, "兩般高");
        addIf(identical.pairs == 1, "一般高");
        addIf(table.straight(), "一氣通貫");
        for (int rank = 1; rank <= 7; ++rank)
            addIf(table.runInEverySuit(rank), "三色同順");
    }
};

} // namespace

void count_fan_zungjung(WinningHand &hand) { ZungJungCounter(hand).count(); }
