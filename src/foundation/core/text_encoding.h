// Texts are UTF-8. These helpers keep them valid and count and compare them as players see them.
#pragma once

#include "base/utf8.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Bytes from outside as text: each invalid sequence becomes one U+FFFD.
std::string validUtf8(std::string_view bytes);

std::string upperCase(std::string_view text);

// Standard Base64 with "=" padding. Reading ignores white space; none for anything else that is not Base64.
std::string base64Encode(std::string_view bytes);
std::optional<std::string> base64Decode(std::string_view text);

constexpr bool isWhiteSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
// The text without white space, or without any of the characters given, at both ends.
std::string_view trimmed(std::string_view text);
std::string_view trimmed(std::string_view text, std::string_view characters);
