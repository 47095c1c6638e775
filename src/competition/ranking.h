// Ranking: one leaderboard, whatever it ranks: what has to be asked of the server before it is complete, and its rows as
// the player reads them. The game has fifteen of them; RankingList shows any.
#pragma once

#include "connection/server_call.h"
#include "data/records/events.h"
#include "data/records/period.h"
#include "data/records/tournament_records.h"
#include "rules/tile.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct RankRow {
    std::optional<int> place; // below 1 while the server knows of none; not there where nothing is ranked
    std::string name, value;
    std::string detail; // a pattern, a date
    std::function<void()> open = nullptr; // what a press does
    bool isOwn = false;
};

struct Ranking {
    std::string title = {};               // a key; empty: the window's title stays
    std::vector<ServerCall> missing = {}; // each is asked for once, then what is there is shown
    std::function<std::vector<RankRow>()> rows = nullptr;
    std::function<std::optional<RankRow>()> own = nullptr; // the player's own row, below the list
    bool waitsForServer = false; // until the server has renewed its lists
    std::string askedOnce = {};  // not asked for again while the window lives, under this name
};

class Rankings {
public:
    static Ranking seasonScores(MJ_TYPE variant);
    static Ranking levels(MJ_TYPE variant);
    static Ranking highestLevels();
    static Ranking bestHands(Period period, MJ_TYPE variant);
    static Ranking recentHands(Period period, MJ_TYPE variant);
    static Ranking mostTitles(Period period, MJ_TYPE variant);
    static Ranking patternKings(MJ_TYPE variant);
    static Ranking patternKingsOfAllTime(MJ_TYPE variant);
    static Ranking eventPlayers();
    static Ranking eventGroups();
    static Ranking tournament(const db_nametourment_activeevent &event);
    static Ranking tournamentGroups(const db_nametourment_activeevent &event);

    // A place as the player reads it: "-" for one that the server does not know.
    static std::string placeText(int place);
};
