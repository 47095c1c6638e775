// The folders of the running program and of its assets. The returned paths end in "/".
#pragma once

#include <string>

// The folder of the executable itself, even if a symbolic link started it.
std::string programFolder();

// "assets/" next to the program, as in a published copy, or otherwise the one in the source tree that contains the build
// folder.
std::string assetsFolder();
