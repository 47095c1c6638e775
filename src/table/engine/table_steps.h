// TableSteps: what the table makes happen on the mirror, step by step and without any waiting: the end of the deal,
// draws with their flowers, the check of an own turn, discards. The table's controller puts its animations between the
// steps; a table without a picture takes one after the other.
#pragma once

#include "table/engine/client.h"

class TableSteps {
public:
    explicit TableSteps(Client &client) : client_(client) {}

    // The hands have been shown: flowers are replaced, the engine hears READY, the dealer's turn begins.
    void dealShown();

    // --- A draw.
    bool flowerWinBeforeDraw(); // true: the turn player may win on its flowers and does not draw
    bool draw();                // false: the wall is empty and the hand is over
    bool replaceFlowers();      // true: the tile was a flower
    int mostFlowers() const;    // of one seat
    // After a flower; true when a replacement must be drawn.
    bool afterFlower(int mostFlowersBefore);
    void drawDone();

    // What the human may do on its own turn; every turn player may discard from here on.
    void ownTurnCheck();

    // --- A discard.
    void discard(int index) { client_.discardTileExecute(index); }
    void discardLanded();

private:
    void offerOwnActions();
    Client &client_;
};

// A table that nobody looks at: takes every step as soon as the mirror asks for it.
class BlindTable : public TableShow {
public:
    // Engine and mirror draw their chances from contexts of their own.
    BlindTable(Rule &rule, TableContext &engine, TableContext &mirror) : server(rule, engine), client(server, rule, mirror, *this), steps_(client) {}

    void initGame(MJ_TYPE type, int fan, bool isContinue);
    void frame(double seconds = 1.0 / 30);

    bool initHandFinish() const override { return dealShown_; }
    void tableInit() override { dealShown_ = false; }
    void resumeRefused() override { refused = true; }
    bool refused = false;

    Server server;
    Client client;

private:
    void drawTurn();
    TableSteps steps_;
    bool dealShown_ = false;
};
