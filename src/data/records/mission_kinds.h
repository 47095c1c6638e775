// What missions can count, with all that the game and its server know of each kind: one row for it, and whoever describes,
// counts or offers missions reads that.
#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

// As the server numbers them.
enum class MissionContent : std::int32_t {
    FanOrPattern = -1,
    Level = 1,
    FirstPlace,
    PatternWon,
    Flawless, // with Fan 2: self-drawn wins in one match
    PlaceInARow,
    PlaceAvoided,
    FanTotal,
    HandsWon,
    Share,
    MatchesPlayed,
    SocialLogin
};

struct MissionKind {
    struct Words {
        std::int32_t description = 0; // the code of the server's text; 0: its patterns or its Fan choose one
        const char *count = nullptr;  // the text before its count after a match: a key; none: the count is not told
    };
    static constexpr char kDescription[] = ""; // stands there itself

    MissionContent content;
    Words words[2];           // the second ones where Fan chooses between two
    bool isOffered = true;    // a server's sheet may hold it
    std::int32_t mostFan = 0; // Fan is from 1 to this; 0: it says nothing
    const char *separator = " : ";

    constexpr Words wordsWith(std::int32_t fan) const {
        if (words[1].description == 0)
            return words[0];
        return fan == 1 || fan == 2 ? words[fan - 1] : Words();
    }
};

inline constexpr MissionKind kMissionKinds[] = {
    {MissionContent::FanOrPattern, {}, false},
    {MissionContent::Level, {{-4}}},
    {MissionContent::FirstPlace, {{-5, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType02"}}},
    {MissionContent::PatternWon, {{-2, MissionKind::kDescription}}},
    {MissionContent::Flawless,
     {{-8, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType04_A"}, {-9, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType04_B"}},
     true,
     2},
    {MissionContent::PlaceInARow, {{-6, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType05"}}, true, 4},
    {MissionContent::PlaceAvoided, {{-7, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType06"}}, true, 4},
    {MissionContent::FanTotal, {{-10, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType07"}}},
    {MissionContent::HandsWon, {{-11, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType08"}}},
    {MissionContent::Share, {{-12}}, false},
    {MissionContent::MatchesPlayed, {{-13, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType10"}}, true, 0, " "},
    {MissionContent::SocialLogin, {{-14}}, false}};

// A number that nobody knows is described like the first kind.
constexpr const MissionKind &missionKind(MissionContent content) {
    const auto *row = std::ranges::find(kMissionKinds, content, &MissionKind::content);
    return row == std::end(kMissionKinds) ? kMissionKinds[0] : *row;
}
