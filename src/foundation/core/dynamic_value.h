// Values whose type is known only while the program runs, and what names that type: for the developer tools
// that show and set fields by name.
#pragma once

#include "base/enum_names.h"
#include "foundation/core/date_time.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

struct TypeDescriptor {
    std::string name; // "Int32", "String", "Color"; an enumeration's own name
    std::optional<std::vector<EnumMember>> members = {}; // of an enumeration
    const TypeDescriptor *wrapped = nullptr;             // of a value that may be absent
};

using DynamicColor = std::array<float, 4>;
using DynamicColor32 = std::array<std::uint8_t, 4>;
struct DynamicEnum {
    std::int64_t value = 0;
    bool operator==(const DynamicEnum &) const = default;
};

// Holds std::monostate for an absent value.
struct DynamicValue : std::variant<std::monostate, std::string, bool, std::int16_t, std::int32_t, std::int64_t,
                                   std::uint8_t, float, double, char16_t, DateTime, DynamicColor, DynamicColor32,
                                   DynamicEnum> {
    using variant::variant;
};
