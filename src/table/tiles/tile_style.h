// The looks of the tiles' faces: each is a folder of pictures, "numberTile/FrontFaceA05".
#pragma once

#include <string>

// The folder of a look by its number in the settings; a number that names none has the usual one.
const char *tileFolder(int skin);

// The folder of the player's choice. It stays the one used last without settings, or when they name no look.
void chooseTileStyle(std::string &folder, const std::string &normal = "normalTile", const std::string &number = "numberTile",
                     const std::string &special = "specialTile");
