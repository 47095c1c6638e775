// ResultsCheck: compares what the player sees after a round with the table server: the wins, the points and, after a match, the places. The
// results are complete when the table asks for a press.
#pragma once

#include "engine/platform/localisation.h"
#include "rules/patterns_tables.h"
#include "table/round_names.h"
#include "table/winning_scene.h"
#include "tests/support/table_comparison.h"
#include "tests/support/visible_tiles.h"

class ResultsCheck : TableComparison {
public:
    ResultsCheck(Playing &table, SoundCounter *sounds) : TableComparison(table, sounds) {}

    // Call it when a round has ended.
    void begin() {
        shownWinners_.clear();
        settlements_ = 0;
        isBoardComplete_ = areCallsChecked_ = false;
        const auto winnerCount = static_cast<int>(std::ranges::count(server_.player, true, &Player::isWinner));
        expectedSettlements_ = std::max(winnerCount, 1);
    }
    // Call it when the next round has been dealt. Returns what the table has not shown, or an empty text.
    std::string end() {
        const int expected = std::exchange(expectedSettlements_, 0);
        if (expected > 0 && !areCallsChecked_)
            return "the next round begins before the table has asked for a press";
        return expected == 0 || settlements_ == expected ? "" : difference("score boards after the round", settlements_, expected);
    }
    // Call it if the player does not see the results, because the match has been abandoned.
    void cancel() { expectedSettlements_ = 0; }
    // Call it after each further frame, until the next round begins. Returns the first difference, or an empty text.
    std::string afterFrame() {
        const auto &[asksOnTable, asksOnWin, asksOnScores] = table_.winning->GoOnHint;
        const bool isBoardComplete = asksOnScores->object().active();
        const bool wasBoardComplete = std::exchange(isBoardComplete_, isBoardComplete);
        if (asksOnTable->object().active() || asksOnWin->object().active())
            for (std::size_t seat = 0; seat < 4; ++seat)
                pointsBeforeSettlement_[seat] = toNumber(table_.view->playerPointText[seat]->text());
        if (asksOnTable->object().active()) {
            areCallsChecked_ = true;
            const std::string calls = callDifference();
            return calls.empty() ? effectDifference() : calls;
        }
        if (asksOnWin->object().active())
            return winDifference();
        if (isBoardComplete && !wasBoardComplete)
            return settlementDifference(settlements_++);
        if (table_.winning->PlacingPanel->object().active() && finalPlaces == 0) {
            ++finalPlaces;
            return finalPlaceDifference();
        }
        return {};
    }

    int finalPlaces = 0; // how often they have been shown

private:
    // Each meld and win was called out, by a man or a woman. Computer players are women.
    std::string callDifference() const {
        if (!sounds_)
            return {};
        const bool isMan = UserSetting::Share->setting().voice == 0;
        for (const bool male : {false, true}) {
            int runs = 0, triplets = 0, kans = 0, wins = 0;
            for (int seat = 0; seat < 4; ++seat) {
                const Player &player = server_.player[seat];
                if ((seat == 0 && isMan) != male)
                    continue;
                wins += player.isWinner;
                for (const Set &meld : player.shown)
                    ++(meld.type == Meld::Chi ? runs : meld.type == Meld::Pon ? triplets
                                                                              : kans);
            }
            const std::string sex = male ? "m8" : "f8";
            const auto heard = [&](const char *call) { return sounds_->count(sex + call); };
            triplets += heard("kan_open"); // the fourth tile was added to a triplet
            const std::string shown = std::to_string(heard("chi")) + " chi, " + std::to_string(heard("pon")) + " pon, " + std::to_string(heard("kan")) + " kan, " + std::to_string(heard("ron") + heard("tsumo")) + " wins";
            const std::string expected = std::to_string(runs) + " chi, " + std::to_string(triplets) + " pon, " + std::to_string(kans) + " kan, " + std::to_string(wins) + " wins";
            if (shown != expected)
                return difference(male ? "calls of men" : "calls of women", shown, expected);
        }
        return {};
    }

    // An effect flashes over the tile with which a seat has won, or over one of the flowers if they win.
    std::string effectDifference() const {
        const auto canvasPosition = [&](int tile) {
            return WidgetSystem::current()->toCanvas(Vec2(table_.view->shownCamera()->worldToScreen(table_.view->tiles.tile(tile).position())));
        };
        std::vector<Vec2> winningTiles;
        for (const Player &seat : server_.player) {
            const Tile &tile = seat.max_win_hand.self_pick ? seat.max_win_hand.winning_tile : server_.current_discard;
            if (seat.isWinner && !seat.isFlowerWin)
                winningTiles.push_back(canvasPosition(tile.value));
            for (int flower = firstTileOf(34); seat.isWinner && seat.isFlowerWin && flower < server_.deck.MAX_numtile; ++flower)
                winningTiles.push_back(canvasPosition(flower));
        }
        bool isVisible = false;
        for (const auto &effect : table_.winning->WinEffect) {
            const auto isOver = [&](Vec2 tile) { return glm::distance(tile, Vec2(effect->object().position())) < 10; };
            if (effect->object().active() && std::ranges::none_of(winningTiles, isOver))
                return "the effect of a win does not flash over the winning tile";
            isVisible |= effect->object().active();
        }
        return isVisible || server_.drawGame ? "" : "no effect celebrates the win";
    }

    // The winning panel shows the tiles of a winner, what they are worth, and the points that the winner gets.
    std::string winDifference() {
        std::set<int> shownTiles;
        for (int value = 0; value < server_.deck.MAX_numtile; ++value)
            if (VisibleTile(table_.view->tiles, value).layer == layerIndex("WinningLayer"))
                shownTiles.insert(value);
        const auto winner = std::ranges::find_if(server_.player, [&](const Player &seat) { return seat.isWinner && winningTilesOf(seat) == shownTiles; });
        if (winner == server_.player.end())
            return "the winning panel does not show the tiles of a winner, but" + namesOf(shownTiles);
        const int seat = static_cast<int>(winner - server_.player.begin());
        shownWinners_.insert(seat);
        for (const std::string &difference : {patternDifference(seat), titleDifference(seat), celebrationDifference(seat)})
            if (!difference.empty())
                return difference;
        const WinningHand &hand = winner->max_win_hand;
        const std::string &shownPayment = table_.winning->TotalScore->text();
        const bool isPaid = hand.mj_type != MJ_TYPE::TAIWAN && hand.mj_type != MJ_TYPE::JAPAN; // otherwise, the panel repeats the fan
        const int payment = isPaid ? pointsAfter(settlements_)[seat] - pointsBeforeSettlement_[seat] : hand.total_fan;
        return toNumber(shownPayment) == payment ? "" : difference("points for the win", shownPayment, payment, seat);
    }
    // The panel lists the patterns of the hand with their fan, and the sum.
    std::string patternDifference(int seat) const {
        const WinningScene &scene = *table_.winning;
        const WinningHand &hand = server_.player[seat].max_win_hand;
        std::string shown, expected;
        for (const auto &row : scene.WinPatternGrid->object().children())
            shown += row->child("Name")->component<Label>()->text() + " " + std::to_string(toNumber(row->child("Fan")->component<Label>()->text())) + ", ";
        for (const Pattern &pattern : hand.pattern)
            expected += localised(patternKey(hand.mj_type, pattern.id)) + " " + std::to_string(pattern.fan) + ", ";
        if (shown != expected)
            return difference("patterns of the win", shown, expected, seat);
        return toNumber(scene.TotalFan->text()) == hand.total_fan ? "" : difference("fan of the win", scene.TotalFan->text(), hand.total_fan, seat);
    }
    // The title names the prevailing wind, the winner's wind and, if there is a discarder, the wind of that seat.
    std::string titleDifference(int seat) const {
        const Player &winner = server_.player[seat];
        const std::string &text = table_.winning->WinTopText->text(), seats = text.substr(windName(winner.numRound / 4).size());
        for (const int wind : {winner.position, winner.max_win_hand.self_pick ? winner.position : winner.max_win_hand.get_bao()})
            if (seats.find(windName(wind)) == std::string::npos)
                return difference("title of the win", text, windName(wind), seat);
        return {};
    }
    std::string celebrationDifference(int seat) const {
        const bool isBigWinOfHuman = seat == 0 && server_.player[seat].max_win_hand.total_fan >= server_.rule().winEffectFan[1];
        if (table_.winning->Confetti->object().active() != isBigWinOfHuman)
            return isBigWinOfHuman ? "no confetti for the player's big win" : "confetti although the player has not won big";
        return table_.view->light() < TableView::dirLightIntensity ? "the winner's tiles are dark" : "";
    }
    // Returns the values of all tiles of a winner, including the tile of another seat with which it has won.
    std::set<int> winningTilesOf(const Player &winner) const {
        std::set<int> tiles;
        for (const auto &list : {winner.hand, winner.flower})
            for (const Tile &tile : list)
                tiles.insert(tile.value);
        for (const Set &meld : winner.shown)
            tiles.insert(meld.index.begin(), meld.index.end());
        const int discarder = winner.max_win_hand.self_pick ? -1 : server_.pos2ply(winner.max_win_hand.get_bao());
        if (winner.isFlowerWin && discarder >= 0)
            tiles.insert(server_.player[discarder].flower.front().value); // the eighth flower
        else if (winner.size() % 3 == 1 && discarder >= 0)
            tiles.insert(server_.current_discard.value);
        return tiles;
    }

    // The score board shows what each seat has won or lost, and its new points and place. There is one settlement for each winner.
    std::string settlementDifference(int settlement) {
        if (!server_.drawGame && static_cast<int>(shownWinners_.size()) != settlement + 1)
            return "the scores follow before the table has shown the win";
        const std::array<int, 4> points = pointsAfter(settlement);
        for (int seat = 0; seat < 4; ++seat) {
            if (const std::string text = boardText(seat, "PlayerScore"); text != std::to_string(points[seat]))
                return difference("points after the round", text, points[seat], seat);
            const bool showsChange = table_.hud->players->PlayerInfoPanel[seat]->child("PlayerScoreChange")->active();
            const int change = showsChange ? toNumber(boardText(seat, "PlayerScoreChange")) : 0;
            if (change != points[seat] - pointsBeforeSettlement_[seat])
                return difference("points won or lost", change, points[seat] - pointsBeforeSettlement_[seat], seat);
            const bool isLast = settlement + 1 >= expectedSettlements_;
            if (isLast && points[seat] != server_.player[seat].point)
                return difference("points after the last settlement", points[seat], server_.player[seat].point, seat);
        }
        const std::string debts = debtDifference();
        return debts.empty() ? boardPlaceDifference() : debts;
    }
    // In TAIWAN, the score board also shows what the seats on the left, opposite and on the right owe each seat.
    std::string debtDifference() const {
        const bool isLast = settlements_ >= expectedSettlements_;
        for (int seat = 0; seat < 4 && isLast && server_.rule().mj_type == MJ_TYPE::TAIWAN; ++seat)
            for (int column = 0; column < 3; ++column) {
                const int opponent = (seat + 3 - column) % 4;
                const SceneObject &ledger = *table_.hud->players->PlayerInfoTaiwanPanel[seat];
                const int owed = toNumber(ledger.child("Opponent" + std::to_string(column))->component<Label>()->text());
                if (owed != server_.player[seat].pointTaiwan[opponent])
                    return difference("debt of seat " + std::to_string(opponent), owed, server_.player[seat].pointTaiwan[opponent], seat);
            }
        return {};
    }
    // Returns the points after a settlement of this round.
    std::array<int, 4> pointsAfter(int settlement) {
        const std::string reply = table_.server.parseRequest(messageText(networkHeader::SCORING, settlement));
        const Message message = Message::parse(reply);
        std::array<int, 4> points{};
        for (std::size_t seat = 0; seat < message.fields.size() && seat < 4; ++seat)
            points[seat] = toNumber(std::string(message.fields[seat])); // in TAIWAN, debts follow
        return points;
    }

    // After four dealers, the last panel lists the players with their points, the best one first. Rounds that a dealer repeats do not count.
    std::string finalPlaceDifference() const {
        if (server_.numRound % 4 != 0 || server_.numDealer != 0)
            return difference("round at the end of the match", server_.numRound, 4);
        const UI_GameResult &places = *table_.winning->PlacingPanel;
        std::multiset<std::string> shown, expected;
        for (std::size_t row = 0; row < 4; ++row) {
            shown.insert(places.ply_name_label[row]->text() + " " + places.ply_score_label[row]->text());
            expected.insert(table_.battle().Data->players[row].Name + " " + std::to_string(server_.player[row].point));
            if (row > 0 && toNumber(places.ply_score_label[row]->text()) > toNumber(places.ply_score_label[row - 1]->text()))
                return "a player with more points has a worse final place";
        }
        const auto isHighlighted = [&](const Ref<Label> &name) { return std::abs(name->object().position().y - places.player_background->object().position().y) < 1; };
        const auto highlighted = std::ranges::find_if(places.ply_name_label, isHighlighted);
        const std::string &humanName = table_.battle().Data->players[0].Name;
        if (highlighted == places.ply_name_label.end() || (*highlighted)->text() != humanName)
            return "the final places do not highlight the player";
        for (const std::string &player : expected)
            if (!shown.contains(player))
                return "the final places lack " + player;
        return {};
    }

    int settlements_ = 0;         // that the score board has shown in this round
    int expectedSettlements_ = 0; // 0 while no results are shown
    bool isBoardComplete_ = false, areCallsChecked_ = false;
    std::set<int> shownWinners_; // by seat
    std::array<int, 4> pointsBeforeSettlement_{};
};
