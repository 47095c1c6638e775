// Sentences of the table that name the hand's winds, seats and points: sentence("Playing.Abandon_Content", {{"{P}", "-5000"}}).
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

// In the player's language, with every place filled.
std::string sentence(std::string_view key, std::initializer_list<std::pair<std::string_view, std::string>> places);

std::string windName(int position); // "East"
std::string handNumber(int numRound); // within its wind: "1"
