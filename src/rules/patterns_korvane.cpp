// The house variant: fourteen tiles, no flowers.
#include "rules/patterns_counter.h"

namespace {

constexpr bool isGreen(int kind) {
    return kind == 10 || kind == 11 || kind == 12 || kind == 14 || kind == 16 || kind == 32;
}

class KorvaneCounter : PatternCounter<MJ_TYPE::Korvane> {
public:
    explicit KorvaneCounter(WinningHand &winning) : PatternCounter(winning) {}

    void count() {
        situation();
        honourTriplets("圈風牌", "門風牌", "三元牌");
        if (shape.runs == 4)
            add("平糊");
        if (shape.triplets == 4)
            add("對對糊");
        suits();
        allGreen();
        ranks();
        if (shape.sets == 5)
            windsAndDragons();
        specialShapes();
        kans();
        if (shape.concealedKans == 0 && hand.shown_hand.size() == 4 && !hand.self_pick)
            add("全求");

        CompletedSets(hand).chooseLast();
        if (shape.sets <= 5) {
            const SetTable table(hand);
            tripletPatterns(table);
            runPatterns(table);
        }
    }

private:
    void situation() {
        if (hand.first_discard)
            return hand.position == 0 ? add("天糊") : hand.self_pick ? add("地糊") : add("人糊");
        if (hand.self_pick)
            hand.last_tile ? add("海底撈月") : add("自摸");
        if (hand.self_pick && hand.from_deck_back >= 1) {
            add("嶺上開花");
            remove("自摸");
        }
        if (!hand.self_pick && hand.robbingKan)
            add("搶槓");
        if (hand.menzen)
            add("門前清");
    }

    void suits() {
        if (shape.oneSuit()) {
            add("清一色");
            if (hand.menzen)
                concealedOneSuit();
        } else if (shape.oneSuitAndHonours()) {
            add("混一色");
        } else if (shape.winds && shape.dragons && shape.everySuit()) {
            add("五門齊");
        } else if (shape.onlyHonours()) {
            add("字一色");
            remove("對對糊");
        }
    }

    void concealedOneSuit() {
        const auto held = ranksHeld(hand);
        if (std::all_of(&held[2], &held[9], [](int count) { return count >= 2; })) {
            add("大車輪");
            remove({"清一色", "平糊"});
        }
        if (holdsNineGates(hand, hand.self_pick ? 0 : hand.winning_tile.rank())) {
            add("九子連環");
            remove({"清一色", "門前清"});
        }
    }

    void allGreen() {
        if (!has("清一色") && !has("混一色"))
            return;
        int green = 0;
        for (const Tile &tile : hand.tiles)
            green += isGreen(tile.type());
        for (const Set &set : hand.shown_hand)
            if (set.type == Meld::Chi ? set.start.type() == 10 : isTriplet(set) && isGreen(set.start.type()))
                green += 3;
        if (green == 14) {
            add("綠一色");
            remove({"清一色", "混一色"});
        }
    }

    void ranks() {
        if (!terminalsInEverySet() && shape.onlySimples() && !has("大車輪"))
            add("斷么九");
        if (shape.fives == shape.sets) {
            add("龍吐珠");
            remove("斷么九");
        }
    }

    void windsAndDragons() {
        if (shape.winds == 4) {
            if (isWind(shape.eye)) {
                add("小四喜");
            } else {
                add("大四喜");
                remove({"對對糊", "圈風牌", "門風牌"});
            }
        } else if (shape.winds == 3) {
            isWind(shape.eye) ? add("小三風") : add("大三風");
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("小三元") : add("大三元");
            remove("三元牌");
        }
    }

    void specialShapes() {
        if (shape.sets == 7 && !has("大車輪")) {
            add("七對子");
            remove({"門前清", "五門齊"});
        } else if (shape.sets == 13) {
            add("十三么");
            remove({"門前清", "五門齊", "混么九"});
        }
    }

    void kans() {
        if (shape.kans == 4) {
            add("十八羅漢");
            remove("對對糊");
        }
        addIf(shape.kans == 3, "三槓");
        addIf(shape.kans == 2, "兩槓");
    }

    void tripletPatterns(const SetTable &table) {
        const int concealed = table.concealedPons + shape.concealedKans;
        if (concealed == 4) {
            add("四暗刻");
            remove({"對對糊", "門前清"});
        }
        addIf(concealed == 3, "三暗刻");

        for (int rank = 1; rank <= 9; ++rank)
            addIf(table.groupsOfRank(rank) == 9, "三色同刻");

        const int row = table.longestTripletRow();
        if (row == 4) {
            add("四連刻");
            remove("對對糊");
        }
        addIf(row == 3, "三連刻");
    }

    void runPatterns(const SetTable &table) {
        const auto identical = table.identicalRuns();
        addIf(identical.threes, "一色三同順");
        if (identical.fours) {
            add("四海一家");
            remove("平糊");
        }
        addIf(identical.pairs == 1, "一般高");
        if (identical.pairs == 2 && !has("大車輪")) {
            add("兩般高");
            remove("平糊");
        }
        addIf(table.straight(), "清龍");
        addIf(table.mixedStraight(), "花龍");
        for (int rank = 1; rank <= 7; ++rank)
            addIf(table.runInEverySuit(rank), "三色同順");
    }
};

} // namespace

void count_fan_korvane(WinningHand &hand) { KorvaneCounter(hand).count(); }
