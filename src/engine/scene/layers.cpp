#include "engine/scene/layers.h"

#include "base/log.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace {

std::array<std::string, 32> &layers() {
    static std::array<std::string, 32> names{"Default"};
    return names;
}

} // namespace

std::optional<int> findLayer(std::string_view name) {
    int number = -1;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    const bool isName = error == std::errc::invalid_argument && !name.empty();
    if (error == std::errc() && end == name.data() + name.size() && number >= 0 && number < 32)
        return number;
    auto place = std::find(layers().begin(), layers().end(), name);
    if (place == layers().end())
        place = std::find(layers().begin(), layers().end(), "");
    if (place == layers().end() || !isName)
        return std::nullopt;
    *place = name;
    return static_cast<int>(place - layers().begin());
}

int layerIndex(std::string_view name) {
    const std::optional<int> number = findLayer(name);
    if (!number)
        Log::error("there is no layer \"" + std::string(name) + "\"");
    return number.value_or(0);
}
