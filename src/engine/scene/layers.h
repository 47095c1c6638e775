// Layers: which cameras see an object and which rays hit it. They have names and numbers from 0 to 31.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Also takes a number as text. A name that is asked for first gets the next free number; "Default" is 0. None for a
// number that no layer has, and for a 33rd name.
std::optional<int> findLayer(std::string_view name);
int layerIndex(std::string_view name); // 0 instead of none, with a line in the log
