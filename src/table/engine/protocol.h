// The table protocol: round engine and mirror exchange nothing but these texts. A message is its kind in decimal, "::"
// and fields joined by "#"; several travel joined by "~". Draws are never sent: both sides draw from the same wall.
#pragma once

#include "rules/tile.h"

#include <string>
#include <string_view>
#include <vector>

enum class networkHeader {
    NONE, DECK, DISCARD, ACTION, SELF_ACTION, TABLE_STATUS, NEXT_GAME, READY, WIN_PATTERN, RESUME, RESUMEEND, RESUMEENDNOW, SCORING, TABLE,
    REPLAY, REPLAYEND, REPLAYENDNOW, RESUME_FROM_BUG_REPORT
};

struct Message {
    networkHeader kind = networkHeader::NONE; // NONE for a text that is no message
    std::string_view body;
    std::vector<std::string_view> fields;

    // A field as a number; 0 for one that is missing or none.
    int number(std::size_t index) const;

    // Looks into the text, which must outlive it.
    static Message read(std::string_view text);
};

// The text of a message: message(networkHeader::DISCARD, 5, 3) is "2::5#3".
std::string messageText(networkHeader kind, std::string_view body = {});
template <class... Numbers>
std::string message(networkHeader kind, Numbers... numbers) {
    std::string body;
    ((body += (body.empty() ? "" : "#") + std::to_string(static_cast<int>(numbers))), ...);
    return messageText(kind, body);
}

// What a seat answers to a claim window, as the window's result carries it: the action's digit, then the extension.
struct ClaimAnswer {
    ACTION action = ACTION::UNKNOWN;
    int extension = 0;
    static ClaimAnswer read(std::string_view item);
    std::string text() const;
};

// Extensions of answers.
constexpr int kDeclinesRobbing = 10;   // CANCEL: nothing is remembered as passed
constexpr int kFlowerOfAnother = 2;    // AGARI: takes the eighth flower
constexpr int kFlowerOfOwn = 1;        // AGARI on the own turn: a flower win
