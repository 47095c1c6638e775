#include "engine/scene/layers.h"

#include "base/log.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace {

std::array<std::string, 32> &layerNames() {
    static std::array<std::string, 32> names{"Default"};
    return names;
}

} // namespace

// Returns the index of a layer, of which there are 32. Its name may be the index itself, written as a number. A new name gets
// the next free index. Returns std::nullopt if the name is not valid or no index is free.
std::optional<int> findOrAddLayer(std::string_view name) {
    int index = -1;
    const char *const nameEnd = name.data() + name.size();
    const auto [numberEnd, error] = std::from_chars(name.data(), nameEnd, index);
    if (error == std::errc() && numberEnd == nameEnd && index >= 0 && index < 32)
        return index;
    const bool startsWithNumber = error != std::errc::invalid_argument;
    if (name.empty() || startsWithNumber)
        return std::nullopt;

    auto &names = layerNames();
    auto layer = std::find(names.begin(), names.end(), name);
    if (layer == names.end())
        layer = std::find(names.begin(), names.end(), ""); // the next free index
    if (layer == names.end())
        return std::nullopt;
    *layer = name;
    return static_cast<int>(layer - names.begin());
}

int layerIndex(std::string_view name) {
    const std::optional<int> index = findOrAddLayer(name);
    if (!index)
        Log::error("there is no layer \"" + std::string(name) + "\"");
    return index.value_or(0);
}
