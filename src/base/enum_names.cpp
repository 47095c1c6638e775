#include "base/enum_names.h"

std::string_view enumName(std::span<const EnumMember> members, std::int64_t value) {
    for (const EnumMember &member : members)
        if (member.value == value)
            return member.name;
    return {};
}
