// Texts about a season or a tournament, such as when it starts.
#pragma once

#include "engine/graphics/palette.h"
#include "engine/graphics/text_layout.h"
#include "engine/platform/localisation.h"

#include <string>

// Returns a line of a text with a caption in a fainter colour and, at the next tab stop, its value. `caption` is a text key.
inline std::string detailLine(const char *caption, const std::string &value) {
    return coloredText(localised(caption), namedColor("fadedInk")) + "\t" + value + "\n";
}
