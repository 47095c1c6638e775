// Where a line of text may end, for whoever breaks lines besides the text layout.
#pragma once

// Between these neighbours.
bool mayBreakBetween(char32_t before, char32_t after);
