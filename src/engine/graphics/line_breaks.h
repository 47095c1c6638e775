// The rule for line breaks, which the text layout and the layout of web pages share.
#pragma once

// Returns whether a line may end between these two adjacent characters.
bool canBreakBetween(char32_t before, char32_t after);
