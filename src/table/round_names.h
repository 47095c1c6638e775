// The names of winds and rounds in the player's language.
#pragma once

#include "engine/platform/localisation.h"

std::string windName(int position);        // "East" for 0
std::string roundNumberText(int numRound); // the number within the prevailing wind: "1" for 0
