// Texts about a season or a tournament, such as when it starts.
#pragma once

#include "engine/platform/localisation.h"

#include <string>

// Returns a line of a text with a caption in a fainter colour and, at the next tab stop, its value. `caption` is a text key.
inline std::string detailLine(const char *caption, const std::string &value) {
    return "[7d6248]" + localised(caption) + "[-]\t" + value + "\n";
}
