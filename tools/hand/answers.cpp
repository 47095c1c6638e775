#include "hand/answers.h"

#include "hand/question.h"

#include <algorithm>

namespace {

struct Question {
    std::string_view ask;
    Json (*answer)(const Json &question);
};
constexpr Question kQuestions[] = {
    {"shanten", answerShanten},
    {"win", answerWin},
    {"wall", answerWall},
    {"claims", answerClaims},
    {"discard", answerDiscard},
    {"hint", answerHint},
};

Json answerParsed(const Json &question) {
    if (!question.is_object())
        throw Error("a question is one JSON object on a line");
    const std::string ask = text(question, "ask");
    const auto found = std::ranges::find(kQuestions, ask, &Question::ask);
    if (found == std::end(kQuestions))
        throw Error("unknown question \"" + ask + "\"");
    return found->answer(question);
}

} // namespace

std::string answer(std::string_view line) {
    Json answered;
    try {
        answered = answerParsed(Json::parse(line, nullptr, false));
    } catch (const Error &error) {
        answered = {{"error", error.what()}};
    }
    return answered.dump(-1, ' ', false, Json::error_handler_t::replace);
}
