// toText(value): any value as text, for lists, log lines and placeholders. Numbers are decimal with ".", enumerations appear
// by name if their names are known, and other classes by their own ToString.
#pragma once

#include "base/enum_names.h"

#include <algorithm>
#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>

// Rounds to at most 7 (float) or 15 (double) significant digits: "12.5", "30", "1E+20".
std::string toText(float value);
std::string toText(double value);

// Appends a number with leading zeros to a name, as in the names of resources and rows: "Tile007" has 3 digits.
inline std::string numberedName(std::string_view name, int number, std::size_t minDigits) {
    const std::string digits = std::to_string(number);
    return std::string(name) + std::string(minDigits - std::min(minDigits, digits.size()), '0') + digits;
}

template <class T>
concept HasToString = requires(const T &value) {
    { value.ToString() } -> std::convertible_to<std::string>;
};

// A pointer or a std::optional.
template <class T>
concept Nullable = requires(const T &value) { *value; static_cast<bool>(value); };

template <class T>
std::string toText(const T &value) {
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
    else if constexpr (HasToString<T>)
        return value.ToString();
    else
        return value ? toText(*value) : "Null";
}
