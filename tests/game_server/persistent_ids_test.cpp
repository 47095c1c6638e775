// The ids that clients remember must stay valid when operators change dates, restore backups or install new versions.
#include "data/records/events.h"
#include "tests/game_server/in_process_server.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

// Returns the id of the current season.
std::string seasonId(InProcessClient &client) { return firstId(client.call(F::GetEventInfo)); }

struct DateChange {
    const char *what, *oldDates;
    int daysBefore, daysAfter; // how long the server runs before the change, and until the client asks again
    const char *newDates;
    bool keepsId;
};

// The operator changes the dates of a season in the file: its start, its end and its period. The fields of each line are those of DateChange.
TEST(PersistentIds, ARunningEventKeepsItsIdWhenItsDatesChange) {
    constexpr DateChange kChanges[] = {
        // the server starts on the 5th of May
        {"no change", "2026/01/01\t2026/02/01\tmonth", 1, 1, "2026/01/01\t2026/02/01\tmonth", true},
        {"the next month", "2026/01/01\t2026/02/01\tmonth", 0, 30, "2026/01/01\t2026/02/01\tmonth", false},
        {"another first month", "2026/01/01\t2026/02/01\tmonth", 0, 0, "2026/05/01\t2026/06/01\tmonth", true},
        {"from the middle of each month", "2026/01/01\t2026/02/01\tmonth", 15, 0, "2026/05/15\t2026/06/15\tmonth", true},
        {"weeks instead of months", "2026/01/01\t2026/02/01\tmonth", 0, 0, "2026/05/04\t2026/05/11\t7", true},
        {"months instead of weeks", "2026/04/27\t2026/05/04\t7", 0, 0, "2026/04/01\t2026/05/01\tmonth", true},
        {"prolonged after its end", "2026/05/01\t2026/05/10\t", 10, 0, "2026/05/01\t2026/05/20\t", true},
        {"postponed while it is running", "2026/05/01\t2026/05/10\t", 2, 14, "2026/05/20\t2026/05/30\t", false},
        {"again a year later", "2026/05/01\t2026/05/10\t", 360, 5, "2027/05/01\t2027/05/10\t", false},
    };
    for (const DateChange &change : kChanges) {
        InProcessServer server;
        server.editContent("seasons.tsv", "2026/01/01 00:00:00\t2026/02/01 00:00:00\tmonth", change.oldDates);
        InProcessClient ann(server, "Ann");
        const std::string first = seasonId(ann);
        server.wait(24h * change.daysBefore);
        server.editContent("seasons.tsv", change.oldDates, change.newDates);
        server.wait(24h * change.daysAfter);
        EXPECT_EQ(seasonId(ann) == first, change.keepsId) << change.what;
    }
}

TEST(PersistentIds, EveryOccurrenceHasItsOwnId) {
    InProcessServer server;
    // Makes one of the tournaments daily, with the same number as the special event.
    server.editContent("tournaments.tsv", "102\tCANTON\t2026/01/05 00:00:00\t2026/01/19 00:00:00\t14", "501\tCANTON\t2021/01/01\t2021/01/02\t1");
    server.setTime("2026/05/11"); // the special event 501 is running
    InProcessClient ann(server, "Ann");
    std::set<int> ids{db_specialevent_detail::Parse(ann.call(F::GetSpecialEventDetail))->ID};
    for (std::size_t day = 1; day <= 4; ++day, server.wait(24h))
        for (const auto &open : db_nametourment_activeevent::ParseList(ann.call(F::GetNameTourment_EventInformation)))
            ids.insert(open->EVT_ID);
    EXPECT_EQ(ids.size(), 1U + 4U + 1U) << "one special event, four daily tournaments and a monthly one";
}

// Fetches the new mission texts, as clients do, and returns the English one that the tests change. It is empty if the client has the
// latest text already. `latestId` is the id of the last text that the client has.
std::string fetchWinText(InProcessClient &client, std::string &latestId) {
    const std::string reply = client.call(F::GetMissionText, latestId + "#2"), rows = reply.substr(0, reply.find('$'));
    if (!rows.empty())
        latestId = rows.substr(rows.rfind('#') + 1, rows.find(';', rows.rfind('#') + 1) - rows.rfind('#') - 1);
    const std::string fieldsBefore = ";2;-11;-1;2;"; // the texts of missions that count wins have the code -11. The language 2 is English
    const std::size_t row = rows.find(fieldsBefore), text = row + fieldsBefore.size();
    return row == rows.npos ? "" : StringExtension::UTF8Decode(rows.substr(text, rows.find('#', text) - text));
}

// Clients ask only for texts with a higher id than their latest one. After a backup was restored, the server must not use the same ids for other texts.
TEST(PersistentIds, ClientsGetNewTextsAfterABackupWasRestored) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    std::string latestId = "-1";
    EXPECT_EQ(fetchWinText(ann, latestId), "Hands won");
    const auto copy = [&](const std::filesystem::path &from, const std::filesystem::path &to) {
        server.gameServer.reset();
        std::filesystem::copy_file(from, to, std::filesystem::copy_options::overwrite_existing);
    };
    copy(server.folder / "server.db", server.folder / "backup");
    server.editContent("mission_texts.tsv", "Hands won\t", "Wins\t");
    EXPECT_EQ(fetchWinText(ann, latestId), "Wins");
    EXPECT_EQ(fetchWinText(ann, latestId), "") << "the client has this text already";
    copy(server.folder / "backup", server.folder / "server.db");
    server.wait(5s); // new ids follow the clock, because the restored database does not know the id of "Wins"
    server.editContent("mission_texts.tsv", "Wins\t", "Victories\t");
    EXPECT_EQ(fetchWinText(ann, latestId), "Victories");
    copy(server.folder / "backup", server.folder / "server.db");
    server.editContent("mission_texts.tsv", "Victories\t", "Hands won\t");
    EXPECT_EQ(fetchWinText(ann, latestId), "Hands won") << "the server does not know the client's latest id, so it should send all texts again";
}

// The first version had no table of events. It made an id from the number of the tournament, here 103, and a count of its occurrences.
TEST(PersistentIds, ConvertsTheDatabaseOfTheFirstVersion) {
    InProcessServer server;
    InProcessClient ann(server, "Ann"), bob(server, "Bob");
    const auto tournamentId = [&] { return ann.findTournament(kFourInABoat).id; };
    const std::string event = tournamentId();
    for (InProcessClient *client : {&ann, &bob})
        EXPECT_EQ(client->play(ann.findTournament(kFourInABoat).match), "");
    const std::string groups = ann.call(F::GetNameTourment_EventGroupRank, event);
    EXPECT_THAT(groups, HasSubstr(";" + bob.id + ";"));
    server.gameServer.reset();
    {
        Database database(server.folder / "server.db");
        database.executeScript("DROP TABLE event; DROP TABLE team; PRAGMA user_version = 0;"
                               "UPDATE score SET event = 103004; UPDATE entry SET event = 103004");
    }
    server.restart();
    EXPECT_EQ(tournamentId(), "103004") << "the old id should stay valid";
    EXPECT_EQ(ann.call(F::GetNameTourment_EventGroupRank, "103004"), StringExtension::replaced(groups, event, "103004"));
    server.wait(24h * 30);
    EXPECT_NE(tournamentId(), "103005") << "new ids should no longer follow this scheme";
}

TEST(PersistentIds, LeavesTheDatabaseOfALaterVersionAlone) {
    InProcessServer server;
    InProcessClient ann(server, "Ann");
    server.gameServer.reset();
    const auto changeVersion = [&](int difference) {
        Database database(server.folder / "server.db");
        database.setVersion(database.version() + difference);
    };
    changeVersion(1);
    EXPECT_THROW(server.restart(), DatabaseError);
    changeVersion(-1);
    server.restart();
    EXPECT_EQ(ann.call(F::GetMailList), "") << "the account should still exist";
}

} // namespace
