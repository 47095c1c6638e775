// The styles of the tiles' faces. Each style has its own folder of pictures, for example "numberTile" with "FrontFaceA05".
#pragma once

#include <string>

// Returns the folder of a style by its number in the settings. An unknown number gives the normal style.
const char *tileFolder(int skin);

bool hasYellowBacks(); // as chosen in the settings; otherwise, the backs are green

// Sets the folder to that of the style in the settings. It stays unchanged if there are no settings or the style is unknown.
void chooseTileFolder(std::string &folder, const std::string &normal = "normalTile", const std::string &number = "numberTile",
                      const std::string &special = "specialTile");
