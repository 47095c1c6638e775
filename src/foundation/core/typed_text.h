// Checks texts that players type. Their length is limited in UTF-16 units: most characters are one unit, but emoji are two.
#pragma once

#include <string>
#include <string_view>

std::size_t utf16Length(std::string_view text);
// Cuts the text after the last character that fits completely into the limit.
std::string truncateUtf16(std::string_view text, std::size_t maxUnits);
// Whether the character is punctuation, white space, a control character or another symbol, and not a letter or digit.
bool isSymbol(char32_t character);
