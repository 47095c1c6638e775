// The rules for line breaks, which the text layout and the layout of web pages share.
#pragma once

#include <cstddef>
#include <string_view>

// Returns whether a line may end between these two adjacent characters.
bool canBreakBetween(char32_t before, char32_t after);

// Returns whether a line can end before text[end] without dividing a Chinese or Japanese word. Their words have no spaces between them, so this only
// recognises punctuation and typical endings.
bool endsPhrase(std::u32string_view text, std::size_t end);
