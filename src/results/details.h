// Texts about a season or a tournament, such as when it starts.
#pragma once

#include "engine/widgets/label.h"

struct Detail {
    const char *picture; // a sprite
    const char *caption; // a text key
    std::string value;
};

// Shows the details as lines of one text, each with a caption in a fainter colour and its value, between an introduction and a note, which may
// be empty. The label's children are sprites, whose pivots are moved to the start of these values.
void showDetails(Label &label, const std::string &introduction, const std::vector<Detail> &details, const std::string &note = "");
