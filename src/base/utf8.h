// Reads and writes the characters of UTF-8 texts, for all who look at texts more closely than at bytes.
#pragma once

#include <string>
#include <string_view>

// Takes the next character off a text and returns its code point; U+FFFD for an invalid sequence.
char32_t nextCharacter(std::string_view &text);
void appendCharacter(std::string &text, char32_t character);
// East Asian keyboards also type letters, digits and signs as wide as an ideograph: １ is 1.
char32_t narrow(char32_t character);
std::string narrow(std::string_view text);
