#include "hand/answers.h"

#include "hand/question.h"

#include <algorithm>

namespace {

struct QuestionKind {
    std::string_view name; // the value of the field "ask"
    Json (*answer)(const Json &question);
};
constexpr QuestionKind kQuestionKinds[] = {
    {"shanten", answerShanten},
    {"win", answerWin},
    {"wall", answerWall},
    {"claims", answerClaims},
    {"discard", answerDiscard},
    {"hint", answerHint},
};

Json answerParsed(const Json &question) {
    if (!question.is_object())
        throw Error("a question must be a JSON object on one line");
    const std::string name = text(question, "ask");
    const auto kind = std::ranges::find(kQuestionKinds, name, &QuestionKind::name);
    if (kind == std::end(kQuestionKinds))
        throw Error("unknown question \"" + name + "\"");
    return kind->answer(question);
}

} // namespace

std::string answer(std::string_view question) {
    Json result;
    try {
        result = answerParsed(Json::parse(question, nullptr, false));
    } catch (const Error &error) {
        result = {{"error", error.what()}};
    }
    return result.dump(-1, ' ', false, Json::error_handler_t::replace);
}
