// DynamicValue: a value whose type is known only at run time, and TypeDescriptor, which describes that type. For the developer
// tools that show and set fields by name.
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
    std::string name; // "Int32", "String", "Color" or the name of an enumeration
    std::optional<std::vector<EnumMember>> members = {}; // for an enumeration
    const TypeDescriptor *wrapped = nullptr;             // for a nullable type, the type without null
};

using DynamicColor = std::array<float, 4>;
using DynamicColor32 = std::array<std::uint8_t, 4>;
struct DynamicEnum {
    std::int64_t value = 0;
    bool operator==(const DynamicEnum &) const = default;
};

// Contains std::monostate for null.
struct DynamicValue : std::variant<std::monostate, std::string, bool, std::int16_t, std::int32_t, std::int64_t,
                                   std::uint8_t, float, double, char16_t, DateTime, DynamicColor, DynamicColor32,
                                   DynamicEnum> {
    using variant::variant;
};
