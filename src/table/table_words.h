// What the table calls its winds and hands.
#pragma once

#include "engine/platform/localisation.h"

std::string windName(int position);    // "East"
std::string handNumber(int numRound);  // within its wind: "1"
