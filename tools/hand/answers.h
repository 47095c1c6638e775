// Answers one question about the rules: a JSON object on a line, answered by another. What makes no sense is
// answered with {"error": …}.
#pragma once

#include <nlohmann/json_fwd.hpp>

#include <string>
#include <string_view>

std::string answer(std::string_view line);

// One function for each question; answers.cpp lists them by name. They throw an Error for what makes no sense.
using Json = nlohmann::ordered_json;
Json answerWall(const Json &question);
Json answerShanten(const Json &question);
Json answerWin(const Json &question);
Json answerClaims(const Json &question);
Json answerDiscard(const Json &question);
Json answerHint(const Json &question);
