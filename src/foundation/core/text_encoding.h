// Conversions of UTF-8 texts, Base64, and removal of white space.
#pragma once

#include "base/utf8.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Replaces each invalid sequence with U+FFFD. Use this for all bytes that come from outside of the program.
std::string validUtf8(std::string_view bytes);

std::string upperCase(std::string_view text); // for letters of all scripts

// Standard Base64 with "=" padding. Decoding ignores white space, and returns nothing if the text is not valid Base64.
std::string base64Encode(std::string_view bytes);
std::optional<std::string> base64Decode(std::string_view text);

constexpr bool isWhiteSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
// Removes white space, or the given characters, from both ends.
std::string_view trimmed(std::string_view text);
std::string_view trimmed(std::string_view text, std::string_view characters);
