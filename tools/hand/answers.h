// Answers questions about the rules. Question and answer are JSON objects. The answer to an invalid question is {"error": …}.
#pragma once

#include <nlohmann/json_fwd.hpp>

#include <string>
#include <string_view>

// Returns the answer as text on one line.
std::string answer(std::string_view question);

// One function for each kind of question. They throw an Error if the question is invalid.
using Json = nlohmann::ordered_json;
Json answerWall(const Json &question);
Json answerShanten(const Json &question);
Json answerWin(const Json &question);
Json answerClaims(const Json &question);
Json answerDiscard(const Json &question);
Json answerHint(const Json &question);
