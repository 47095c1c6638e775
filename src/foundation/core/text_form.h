// The text form of any value, as lists, log lines and placeholders show it: numbers in decimal with ".",
// enumerations by name where their names are known, other classes by their own ToString.
#pragma once

#include "base/enum_names.h"

#include <algorithm>
#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>

// The short decimal form of a number: up to 7 (float) or 15 digits, 12.5 and 30 and 1E+20.
std::string numberForm(float value);
std::string numberForm(double value);

// A name with a number of at least so many digits behind it, as resources and rows are called: "Tile007".
inline std::string numberedName(std::string_view name, int number, std::size_t digits) {
    const std::string figures = std::to_string(number);
    return std::string(name) + std::string(digits - std::min(digits, figures.size()), '0') + figures;
}

template <class T>
concept HasToString = requires(const T &value) {
    { value.ToString() } -> std::convertible_to<std::string>;
};

// A pointer to a value, or a value that may be absent.
template <class T>
concept MaybeAbsent = requires(const T &value) { *value; static_cast<bool>(value); };

template <class T>
std::string textForm(const T &value) {
    if constexpr (std::is_pointer_v<T> && std::is_convertible_v<T, std::string_view>)
        return value ? std::string(value) : "Null";
    else if constexpr (std::is_convertible_v<const T &, std::string_view>)
        return std::string(std::string_view(value));
    else if constexpr (std::is_same_v<T, bool>)
        return value ? "True" : "False";
    else if constexpr (std::is_same_v<T, char>)
        return std::string(1, value);
    else if constexpr (std::is_integral_v<T>)
        return std::to_string(value);
    else if constexpr (std::is_floating_point_v<T>)
        return numberForm(value);
    else if constexpr (std::is_enum_v<T>)
        return enumForm(value);
    else if constexpr (HasToString<T>)
        return value.ToString();
    else
        return value ? textForm(*value) : "Null";
}
