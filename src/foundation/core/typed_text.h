// What players type is cut by the length that they see, in UTF-16 units, and by the kind of its characters.
#pragma once

#include <string>
#include <string_view>

std::size_t utf16Length(std::string_view text);
// As many whole characters as fit into so many units.
std::string firstUnits(std::string_view text, std::size_t units);
// Control characters, white space, punctuation and symbols.
bool isSign(char32_t character);
