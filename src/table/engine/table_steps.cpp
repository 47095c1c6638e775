#include "table/engine/table_steps.h"

#include <algorithm>

void TableSteps::dealShown() {
    client_.replaceFlower(true);
    if (client_.resumeGame)
        for (Player &seat : client_.player)
            seat.taiwan_paying = 0; // the record's points hold it
    for (Player &seat : client_.player) {
        seat.canReach();
        Player::sort(seat.hand);
        seat.fixWaits();
    }
    client_.sendReady();
    if (client_.tp().flowerChance(true)) {
        client_.flowerWinChance = true;
        if (client_.isTurnPlayer())
            client_.actionAvailable = kWinBit;
    } else {
        ownTurnCheck();
    }
}

bool TableSteps::flowerWinBeforeDraw() {
    if (!client_.tp().flowerChance(true))
        return false;
    client_.flowerWinChance = true;
    if (client_.isTurnPlayer())
        client_.actionAvailable = kWinBit;
    return true;
}

bool TableSteps::draw() {
    client_.drawTile();
    return !client_.gameFinish;
}

bool TableSteps::replaceFlowers() {
    return client_.replaceFlower(false);
}

int TableSteps::mostFlowers() const {
    std::size_t most = 0;
    for (const Player &seat : client_.player)
        most = std::max(most, seat.flower.size());
    return static_cast<int>(most);
}

bool TableSteps::afterFlower(int mostFlowersBefore) {
    Client &c = client_;
    c.flowerWinChance = false;
    if (c.rule().mj_type == MJ_TYPE::TW16 && c.tp().flower.size() == 1 && mostFlowersBefore == 7) {
        // The seat with seven flowers may take the eighth.
        c.isKaning = c.waiting_someone = c.drawFromBack = c.flowerWinChance = true;
        c.current_discard = c.tp().flower.front();
        if (c.cp().flower.size() == 7)
            c.actionAvailable = c.actionAvailableDelay = kWinBit;
        else if (!c.isTurnPlayer() && !c.resumeGame)
            c.sendAction(ACTION::CANCEL, kDeclinesRobbing);
        return false;
    }
    if (c.tp().flowerChance(false)) {
        c.flowerWinChance = true;
        if (c.isTurnPlayer())
            c.actionAvailable = kWinBit;
        return false;
    }
    c.drawFromBack = true;
    return true;
}

void TableSteps::drawDone() {
    client_.drawFinished = true;
    if (!client_.gameFinish)
        ownTurnCheck();
}

void TableSteps::ownTurnCheck() {
    if (client_.isTurnPlayer())
        offerOwnActions();
    if (!client_.isKaning)
        client_.readyToDiscard = true;
}

void TableSteps::offerOwnActions() {
    Client &c = client_;
    Player &human = c.cp();
    const bool justDrew = !c.action_performed || human.kanNumber > 0;
    c.actionAvailable = 0;
    if (justDrew && human.canTsumo() && !human.watering && !(human.isCPU && human.aiAgariWater))
        c.actionAvailable |= kWinBit;
    if (c.deck.tileRemain() <= 0)
        return;
    if (justDrew || c.rule().kanAfterShown) {
        human.update_selfKanTable();
        if (human.canHiddenKan(-1) || human.canAddKan(-1))
            c.actionAvailable |= kKanBit;
    }
    if (human.isReachable()) {
        const MJ_TYPE type = c.rule().mj_type;
        if ((isTaiwanese(type) && !(c.actionAvailable & kWinBit)) || (type == MJ_TYPE::JAPAN && human.isMenzen() && c.deck.tileRemain() > 4))
            c.actionAvailable |= kReachBit;
        int best = 0;
        human.expectedIncome(best);
    }
    human.patternSuggest();
}

void TableSteps::discardLanded() {
    client_.waiting_someone = true;
    client_.actionAvailableDelay = client_.actionAvailable;
}

void BlindTable::initGame(MJ_TYPE type, int fan, bool isContinue) {
    server.initGame(type, fan, isContinue);
    client.initGame(type, fan, isContinue);
    dealShown_ = false;
}

void BlindTable::frame(double seconds) {
    client.frame(seconds);
    if (std::exchange(client.nextGameGet, false))
        dealShown_ = false;
    if (!client.gameStart)
        return;
    if (!dealShown_) {
        dealShown_ = true;
        steps_.dealShown();
    }
    if (std::exchange(client.readyToDraw, false))
        drawTurn();
    if (client.tileDiscard != -1 && client.readyToDiscard && !client.gameFinish) {
        client.readyToDiscard = false;
        steps_.discard(client.tileDiscard);
        steps_.discardLanded();
    }
    if (client.action_performed) {
        if (client.gameStart && !client.isKaning)
            steps_.ownTurnCheck();
        client.action_performed = false;
    }
}

void BlindTable::drawTurn() {
    do {
        if (steps_.flowerWinBeforeDraw() || !steps_.draw())
            return;
        if (!steps_.replaceFlowers()) {
            steps_.drawDone();
            return;
        }
    } while (steps_.afterFlower(steps_.mostFlowers()));
}
