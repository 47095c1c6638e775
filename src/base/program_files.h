// Where the program that runs lies, and what it brings along. Started through a link, it finds its real place. Folders end
// in "/".
#pragma once

#include <string>

std::string programFolder();

// "assets/" beside the program, as in a published copy, or that of the tree where it was built, wherever the tree is now.
std::string assetsFolder();
