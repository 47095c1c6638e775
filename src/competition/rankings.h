// Rankings: creates the rankings of the game: players by score or level, hands by value, the players and groups of tournaments and of
// the special event. A Ranking describes what has to be fetched from the game server and how to get the entries from the cached data.
// RankingList shows any of them.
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

// Texts as the player reads them.
struct RankingEntry {
    std::optional<int> place = {}; // nullopt in lists that are not ordered by value; below 1 if the server has not sent it
    std::string name = {}, value = {};
    std::string detail = {}; // for example the hand's pattern or the names of a group's members
    std::function<void()> onClick = nullptr;
    std::vector<int> playerIds = {}; // of the player or of the group's members; empty if the server does not send them
    bool isPlayer = false; // the signed-in player, or the player's group
    bool isHand = false;   // a winning hand, whose replay the player can watch with a click
};

struct Ranking {
    std::string title = {};                    // a text key; empty: the window keeps its title
    std::string picture = "crown";             // beside the list; a sprite of the atlas "awards"
    std::string nameKey = "System_Ranking_PLY_Name", valueKey = "System_Ranking_PLY_Score"; // the words above the names and the values; may be empty
    std::vector<ServerCall> pendingCalls = {}; // they fetch missing or outdated data
    std::function<std::vector<RankingEntry>()> entries = nullptr;
    std::function<std::optional<RankingEntry>()> playerEntry = nullptr; // shown below the list
    bool waitsForHourlyUpdate = false;                                  // see waitForRankingUpdate
    std::string fetchOnceKey = {};                                      // a window fetches rankings with the same key only once; empty: no limit
};

class Rankings {
public:
    static Ranking seasonScores(MJ_TYPE variant);
    static Ranking levels(MJ_TYPE variant);
    static Ranking highestLevels(); // each player's highest level in any variant
    static Ranking bestHands(Period period, MJ_TYPE variant);
    static Ranking recentHands(Period period, MJ_TYPE variant);   // the hands of the current period, newest first
    static Ranking mostBestHands(Period period, MJ_TYPE variant); // who had the best hand of a day, week or month most often
    static Ranking patternKings(MJ_TYPE variant);                 // for each pattern, the player with the best hand that contains it
    static Ranking mostPatternKingTitles(MJ_TYPE variant);        // who is the king of most patterns
    static Ranking eventPlayers();
    static Ranking eventGroups();
    static Ranking tournament(const db_nametourment_activeevent &event);
    static Ranking tournamentGroups(const db_nametourment_activeevent &event);

    // Returns "-" for a place that is unknown or too low to be shown.
    static std::string placeText(int place);
};
