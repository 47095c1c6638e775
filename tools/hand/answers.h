// Answers one question about the rules: a JSON object on a line, answered by another. What makes no sense is
// answered with {"error": …}.
#pragma once

#include <string>
#include <string_view>

std::string answer(std::string_view line);
