// The messages between the table server and the table client. A message is its kind as a number, "::", and fields joined by
// "#". Several messages are joined by "~". Drawn tiles are never sent, because both sides draw from the same wall.
#pragma once

#include "rules/tile.h"

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

enum class networkHeader {
    NONE, DECK, DISCARD, ACTION, SELF_ACTION, TABLE_STATUS, NEXT_GAME, READY, WIN_PATTERN, RESUME, RESUMEEND, RESUMEENDNOW, SCORING, TABLE,
    REPLAY, REPLAYEND, REPLAYENDNOW, RESUME_FROM_BUG_REPORT
};

struct Message {
    networkHeader kind = networkHeader::NONE; // NONE if the text is not a valid message
    std::string_view body;
    std::vector<std::string_view> fields;

    // Returns a field as a number, or 0 if the field is missing or not a number.
    int number(std::size_t index) const;

    // The message refers to the text, which must outlive it.
    static Message parse(std::string_view text);
};

std::string messageText(networkHeader kind, std::string_view body = {});
// messageText(networkHeader::DISCARD, 5, 3) returns "2::5#3".
template <class... Numbers>
requires(!std::convertible_to<Numbers, std::string_view> && ...)
    std::string messageText(networkHeader kind, Numbers... numbers) {
    std::string body;
    ((body += (body.empty() ? "" : "#") + std::to_string(static_cast<int>(numbers))), ...);
    return messageText(kind, std::string_view(body));
}

// A seat's answer when it is asked whether it claims a tile. Its text is the digit of the action, followed by the extension.
struct ClaimAnswer {
    ACTION action = ACTION::UNKNOWN;
    int extension = 0; // which tiles a chi or pon takes, or one of the constants below
    static ClaimAnswer parse(std::string_view text);
    std::string text() const;
};

constexpr int kDeclinesRobbing = 10;  // with CANCEL: the seat can still claim this kind of tile before its next draw
constexpr int kWinOnOthersFlower = 2; // with AGARI: a seat with seven flowers takes the eighth from another seat
