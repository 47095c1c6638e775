// The names of an enumeration's members as text, for folders, resources, log lines and stored data.
// Write this after the enumeration: ENUM_NAMES(LanguageEnum, TW, CN, EN, JP)
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

struct EnumMember {
    std::string_view name;
    std::int64_t value = 0;
};

template <class Enum>
concept NamedEnum = requires(Enum value) { std::span<const EnumMember>(enumMembers(value)); };

// Returns an empty name if no member has this value.
std::string_view enumName(std::span<const EnumMember> members, std::int64_t value);

template <NamedEnum Enum>
std::string_view enumName(Enum value) {
    return enumName(enumMembers(value), static_cast<std::int64_t>(value));
}

// Returns the member's name, or the number if the value has no name.
template <class Enum>
    requires std::is_enum_v<Enum>
std::string toText(const Enum &value) {
    if constexpr (NamedEnum<Enum>)
        if (const std::string_view name = enumName(value); !name.empty())
            return std::string(name);
    return std::to_string(static_cast<std::int64_t>(value));
}

// Pairs values with their names. `names` is a list like "TW, CN, EN", which ENUM_NAMES makes of its arguments.
template <class Enum, std::size_t N>
constexpr std::array<EnumMember, N> pairWithNames(const Enum (&values)[N], std::string_view names) {
    std::array<EnumMember, N> members;
    for (std::size_t i = 0; i < N; i++) {
        const std::size_t end = names.find(',');
        members[i] = {names.substr(0, end), static_cast<std::int64_t>(values[i])};
        names.remove_prefix(end == names.npos ? names.size() : names.find_first_not_of(", ", end));
    }
    return members;
}

#define ENUM_NAMES(Enum, ...) \
    constexpr std::string_view enumTypeName(Enum) { return #Enum; } \
    inline std::span<const EnumMember> enumMembers(Enum) { \
        using enum Enum; \
        static constexpr auto members_ = pairWithNames<Enum>({__VA_ARGS__}, #__VA_ARGS__); \
        return members_; \
    }
