// Players who declare and claim everything that the rules allow, except for runs. Otherwise, they discard what they draw. So the order of the
// tiles in the wall decides what happens in a round.
#pragma once

#include "tests/support/table_driver.h"

// Returns the index of the tile that a seat discards: the drawn one or, after a claim, the last one of which it has no copy.
inline int indexToDiscard(const Player &seat) {
    const bool hasDrawn = !seat.actionPerformed || seat.kanNumber > 0;
    for (int index = seat.size() - 1; index >= 0; --index)
        if (!seat.hand[index].isLock && (hasDrawn || seat.exists(seat.hand[index].type(), /*withShown=*/false) == 1))
            return index;
    return seat.size() - 1;
}

// Decides for the three opponents, and sends their moves to the table server, as if they were people at other machines.
class GreedyOpponents {
public:
    explicit GreedyOpponents(Server &server) : server_(server) {}

    // Call it before each frame. Computer players would decide by themselves.
    void takeSeats() {
        for (std::size_t i = 1; i < 4; ++i)
            server_.player[i].isCPU = false;
    }
    // Call it after each frame.
    void move() {
        if (!server_.gameStart || !server_.isIdle())
            return;
        if (!server_.waiting_someone && &server_.tp() != &server_.player[0])
            moveOnOwnTurn();
        if (!server_.waiting_someone)
            return;
        for (std::size_t i = 1; i < 4; ++i)
            if (const Player &seat = server_.player[i]; seat.action == ACTION::UNKNOWN && seat.position != server_.turn_player)
                answer(seat);
    }

private:
    void moveOnOwnTurn() {
        Player seat = server_.tp(); // a copy, because some questions change the seat
        const bool hasDrawn = !seat.actionPerformed || seat.kanNumber > 0;
        if (server_.flowerWinChance)
            return declare(ACTION::AGARI, kWinOnOwnFlower);
        if (hasDrawn && seat.canTsumo() && !seat.watering)
            return declare(ACTION::AGARI, 0);
        seat.update_selfKanTable();
        const auto kan = std::ranges::find(seat.canSelfKan, true);
        const bool canReplaceTile = server_.deck.tileRemain() > 0;
        if (hasDrawn && canReplaceTile && kan != seat.canSelfKan.end())
            return declare(ACTION::KAN, static_cast<int>(kan - seat.canSelfKan.begin()));
        const int discard = indexToDiscard(seat);
        if (!seat.reached && canReplaceTile && seat.isReachable() && !seat.ready_hand[discard].empty())
            return declare(ACTION::REACH, discard);
        server_.parseRequest(messageText(networkHeader::DISCARD, discard, server_.turnNumber));
    }
    void declare(ACTION action, int extension) { server_.parseRequest(messageText(networkHeader::SELF_ACTION, action, extension, server_.turnNumber)); }

    void answer(const Player &original) {
        Player seat = original;
        const int kind = server_.current_discard.type();
        ClaimAnswer answer{ACTION::CANCEL, server_.isKaning ? kDeclinesRobbing : 0};
        if (server_.flowerWinChance) {
            answer = {ACTION::AGARI, kWinOnOthersFlower};
        } else if (server_.isKaning) {
            const Set &kan = *std::ranges::find_if(server_.tp().shown, [=](const Set &meld) { return meld.start.type() == kind; });
            if (seat.canRon(server_.current_discard.value, /*robbingKan=*/true)) {
                seat.update_max_win_hand();
                if (kan.show || (server_.rule().thirteenRobHidden && seat.max_win_hand.check(kThirteenOrphans)))
                    answer = {ACTION::AGARI, 1};
            }
        } else {
            seat.update_waiting_list(server_.current_discard.value, server_.turn_player);
            const int claims = server_.deck.tileRemain() > 0 ? seat.waiting_list[kind] : seat.waiting_list[kind] & kWinBit;
            for (const auto &[bit, action] : {std::pair(kPonBit, ACTION::PON), {kKanBit, ACTION::KAN}, {kWinBit, ACTION::AGARI}})
                if (claims & bit)
                    answer.action = action;
        }
        server_.parseRequest(messageText(networkHeader::ACTION, seat.position, answer.action, answer.extension, server_.turnNumber));
    }

    Server &server_;
};

// Plays the human's seat by touch. The first time that it has to choose a tile for a kan or reach, it takes the action back and discards instead.
class GreedyHuman : public TableDriver {
public:
    using TableDriver::TableDriver;
    bool passesUpWins = false;

protected:
    std::optional<Vec2> nextTouchPosition() override {
        Playing &table = *Playing::share();
        const bool isPlaying = table.client.gameStart && !table.client.gameFinish && !table.inputLocked() && !table.isWaitingForPress() && !table.IsFingerDrawing() && !topBox();
        if (!isPlaying)
            return TableDriver::nextTouchPosition();
        const ActionBar &actions = *table.hud->actions;
        const Player &human = table.client.cp();
        if (table.human.choice.cancelOnly() && turnOfCancel_ == 0) {
            isCanceling_ = true;
            return actions.isShown(ActionKind::Pass) ? std::optional(centreOfButton(ActionKind::Pass)) : std::nullopt;
        }
        if (std::exchange(isCanceling_, false))
            turnOfCancel_ = table.client.turnNumber;
        if (table.human.choice.isOpen())
            return centreOfTile(human.tile_value(indexToDiscard(human)));
        const SceneObject &advice = table.hud->SuggestionButton->object();
        if (advice.active() && actions.isShown() && actions.isShown(ActionKind::Kan)) // other tests rarely ask for advice about a kan
            return centreOf(advice);
        const bool hasCanceled = table.client.isTurnPlayer() && turnOfCancel_ == table.client.turnNumber;
        for (const ActionKind kind : {ActionKind::Win, ActionKind::Kan, ActionKind::Pon, ActionKind::Reach, ActionKind::Pass})
            if (actions.isShown() && actions.isShown(kind) && !hasCanceled && !(kind == ActionKind::Win && passesUpWins))
                return centreOfButton(kind);
        const bool canDiscard = table.client.isTurnPlayer() && table.client.readyToDiscard && table.client.tileDiscard == -1;
        return canDiscard ? std::optional(centreOfTile(human.tile_value(indexToDiscard(human)))) : std::nullopt;
    }

private:
    bool isCanceling_ = false;
    int turnOfCancel_ = 0; // 0: it has not taken anything back yet
};
