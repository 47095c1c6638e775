// Each object is on one layer, which decides which cameras draw it and which rays can hit it. Layers have names and the
// indices 0 to 31.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Returns the index of the layer with this name, or with this index written as text. A new name gets the next free index;
// "Default" is 0. Returns std::nullopt if the index is out of range, if the name is empty or starts with a digit, or if all 32
// layers already have other names.
std::optional<int> findOrAddLayer(std::string_view name);
// Like findOrAddLayer, but logs an error and returns 0 if there is no such layer.
int layerIndex(std::string_view name);
