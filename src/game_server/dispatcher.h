// Dispatcher: from the text of a request to the text of its answer. It knows who asks, finds the function in the tables
// and sees to it that a booking is booked once. Requests that arrived together share one commit, and nobody is answered
// before it is on the disk.
#pragma once

#include "game_server/call.h"

#include <limits>
#include <map>

class Dispatcher {
public:
    explicit Dispatcher(ServerState room);

    // None for a text that is no request.
    std::optional<Arrival> read(std::string_view text) const;
    // What has to be stretched before the request can be answered; none for most, and for those that are refused anyway.
    std::optional<ChosenPassword> chosenPassword(const Arrival &arrival);
    std::string salt() const { return salt_; }

    // In the order of the requests; those that are not begun before that moment of the steady clock are left out. Empty where
    // the disk refused: nothing was booked, and the client asks again.
    std::vector<std::string> answer(const std::vector<Arrival> &arrivals, std::int64_t until = std::numeric_limits<std::int64_t>::max());
    std::string answer(std::string_view text, std::string from = "127.0.0.1"); // one alone, for tests and tools

private:
    std::string replyTo(const Arrival &arrival);
    Answer answerOne(const Arrival &arrival);
    Answer answerPlayer(const AnswerRow &row, Call &call);
    bool takeIn(Call &call, const std::string &device);
    APIError signIn(Call &call, const std::string &device);
    Answer book(const AnswerRow &row, Call &call, const std::string &device);

    ServerState room_;
    std::map<APIRequestFunc, AnswerRow> rows_;
    std::string salt_;
};
