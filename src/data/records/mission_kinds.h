// The kinds of tasks that missions can have, and a table with the properties of each kind. The game and the game server use it
// to describe missions, to show progress and to check mission definitions.
#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

// Mission definitions contain the numbers.
enum class MissionContent : std::int32_t {
    FanOrPattern = -1,
    Level = 1,
    FirstPlace,
    PatternWon,
    Flawless, // matches without dealing into another player's win; if Fan is 2: self-drawn wins within one match
    PlaceInARow,
    PlaceAvoided,
    FanTotal,
    HandsWon,
    Share,
    MatchesPlayed,
    SocialLogin
};

struct MissionKind {
    struct Texts {
        std::int32_t descriptionCode = 0;  // of the server's template; 0 if the mission's Pattern and Fan decide
        const char *progressKey = nullptr; // the key of the label for the progress after a match; nullptr if it is not shown
    };
    static constexpr char kUseDescription[] = ""; // as progressKey: the mission's description is the label

    MissionContent content;
    Texts texts[2];          // the second entry is only set if there are two variants, which Fan selects with 1 and 2
    bool isOffered = true;   // whether the game server can have such missions
    std::int32_t maxFan = 0; // Fan must be from 1 to this number; 0 if Fan is not used

    constexpr bool hasProgressLabel() const { return texts[0].progressKey != nullptr; }
    constexpr Texts textsFor(std::int32_t fan) const {
        if (texts[1].descriptionCode == 0)
            return texts[0];
        return fan == 1 || fan == 2 ? texts[fan - 1] : Texts();
    }
};

inline constexpr MissionKind kMissionKinds[] = {
    {MissionContent::FanOrPattern, {}, false},
    {MissionContent::Level, {{-4}}},
    {MissionContent::FirstPlace, {{-5, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType02"}}},
    {MissionContent::PatternWon, {{-2, MissionKind::kUseDescription}}},
    {MissionContent::Flawless,
     {{-8, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType04_A"}, {-9, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType04_B"}},
     true,
     2},
    {MissionContent::PlaceInARow, {{-6, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType05"}}, true, 4},
    {MissionContent::PlaceAvoided, {{-7, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType06"}}, true, 4},
    {MissionContent::FanTotal, {{-10, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType07"}}},
    {MissionContent::HandsWon, {{-11, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType08"}}},
    {MissionContent::Share, {{-12}}, false},
    {MissionContent::MatchesPlayed, {{-13, "System_Mission_FinishGame_UpdateMissionPopUpMessage_ContentType10"}}},
    {MissionContent::SocialLogin, {{-14}}, false}};

// Returns the first entry, FanOrPattern, if the number is unknown.
constexpr const MissionKind &missionKind(MissionContent content) {
    const auto *kind = std::ranges::find(kMissionKinds, content, &MissionKind::content);
    return kind == std::end(kMissionKinds) ? kMissionKinds[0] : *kind;
}
