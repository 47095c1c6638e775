// The human's turn: what is asked, how long, and what counts as an answer.
#include "table/hud/table_hud.h"
#include "tests/support/heard_table.h"

#include <gtest/gtest.h>

namespace {

std::string claim(const Client &client, ACTION action, int extension) {
    return message(networkHeader::ACTION, client.current_player, action, extension, client.turnNumber);
}

// However a question ends, the clock ends with it: the bank keeps what is left, and the next question has its own time.
TEST(Turn, TheClockEndsWithItsQuestion) {
    const Storage storage;
    GameChoice choice = choiceOf(MJ_TYPE::Korvane, storage.path());
    choice.mode = GameChoice::Mode::Match;
    HeardTable heard(choice);
    UserSetting::Share->SetChiStyle(static_cast<int>(MJChiStyle::Classic));
    Client &client = heard.client;
    const SceneObject &clock = heard.table.hud->CountDownBarPanel->object();
    heard.hold("3467m111222333z");
    for (const bool answers : {false, true}) {
        SCOPED_TRACE(answers);
        client.cp().playerTimer = 30;
        heard.offer(18, 1);
        heard.wait(1);
        EXPECT_TRUE(clock.active());
        if (answers) {
            heard.table.human.actionButtonClick(Offer::Chi);
            heard.wait(4); // the choice between the runs is thought about, too
            EXPECT_TRUE(clock.active());
            for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Moved, TouchPhase::Ended})
                heard.touch(phase, 1);
            heard.wait(0.1);
        } else {
            heard.wait(10);
        }
        EXPECT_EQ(heard.wire.sent, answers ? claim(client, ACTION::CHI, 2) : claim(client, ACTION::CANCEL, 0));
        heard.wait(1);
        EXPECT_FALSE(clock.active());
        const float left = client.cp().playerTimer;
        heard.wait(5);
        EXPECT_EQ(client.cp().playerTimer, left);
        EXPECT_LT(left, 30);

        heard.wire.sent.clear();
        heard.offer(19, 1);
        heard.wait(1.5);
        EXPECT_EQ(heard.wire.sent, "") << "a discard that was hardly seen is passed";
        EXPECT_EQ(client.cp().playerTimer, left);
        heard.table.human.actionButtonClick(Offer::Pass);
        heard.wait(0.5);
    }
}

// Who cannot decide on a kan keeps its tiles; what a claim has locked stays in the hand as well.
TEST(Turn, ATimeOutDuringTheChoiceOfAKanThrowsTheLastOpenTile) {
    for (const bool lastIsLocked : {false, true}) {
        const Storage storage;
        GameChoice choice = choiceOf(MJ_TYPE::Korvane, storage.path());
        choice.mode = GameChoice::Mode::Match;
        HeardTable heard(choice);
        heard.hold("11112222m345s67p9s");
        heard.client.cp().hand.back().isLock = lastIsLocked;
        heard.client.cp().update_selfKanTable();
        heard.giveTurn(kKanBit);
        heard.table.human.actionButtonClick(Offer::Kan);
        ASSERT_TRUE(heard.table.human.choice.is(HandChoice::Kind::Kan));
        heard.wait(12);
        EXPECT_EQ(heard.wire.sent, message(networkHeader::DISCARD, lastIsLocked ? 12 : 13, heard.client.turnNumber));
    }
}

TEST(Turn, AFingerThatLayOnATileBeforeTheTurnThrowsNothing) {
    const Storage storage;
    HeardTable heard(choiceOf(MJ_TYPE::Korvane, storage.path()));
    heard.hold("123456789m12345s");
    heard.offer(100, 0);
    heard.touch(TouchPhase::Began, 4);
    heard.wait(0.5);
    heard.giveTurn();
    heard.wait(0.5);
    heard.touch(TouchPhase::Ended, 4);
    heard.wait(0.5);
    EXPECT_EQ(heard.wire.sent, "");
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Moved, TouchPhase::Ended})
        heard.touch(phase, 4);
    heard.wait(0.2);
    EXPECT_EQ(heard.wire.sent, message(networkHeader::DISCARD, 4, heard.client.turnNumber));
}

// Down on a remote asks for what the buttons offer to a finger: nothing once all advice is used up, nor against the clock.
TEST(Turn, ARemoteGetsNoAdviceWhereThereIsNone) {
    using Mode = GameChoice::Mode;
    for (const auto &[mode, used, advised] : {std::tuple(Mode::Free, 0, true), {Mode::Free, 10, false}, {Mode::Match, 0, false}, {Mode::Quick, 0, false}}) {
        SCOPED_TRACE(std::to_string(static_cast<int>(mode)) + " " + std::to_string(used));
        const Storage storage;
        GameChoice choice = choiceOf(MJ_TYPE::Korvane, storage.path());
        choice.mode = mode;
        choice.tv = true;
        Game game(choice);
        Playing &table = *Playing::share();
        for (int frame = 0; frame < 3'000 && !(table.client.isTurnPlayer() && table.client.readyToDiscard); ++frame)
            game.loop().step(0.05);
        table.battle().Data->Advice01Used = used;
        const int before = table.advice.getAdvice();
        game.loop().input.key(KeyCode::DownArrow, true);
        game.loop().step(0.05);
        EXPECT_EQ(table.advice.AISuggestion, advised);
        EXPECT_EQ(table.advice.getAdvice(), before - advised);
        EXPECT_TRUE(advised || !table.hud->patternPanelShown());
    }
}

} // namespace
