#pragma once

#include <string>

// Checks whether the game can write files. Returns an explanation for the player if it cannot, otherwise an empty text.
std::string storageError();
