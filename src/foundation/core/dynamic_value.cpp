#include "foundation/core/dynamic_value.h"

#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <cmath>

namespace {

using Parse = DynamicValue (*)(std::string_view text);

DynamicValue parseColor32(std::string_view text) {
    DynamicColor32 colour{};
    const DynamicColor channels = StringExtension::ToVector4(text);
    std::transform(channels.begin(), channels.end(), colour.begin(), [](float channel) {
        return static_cast<std::uint8_t>(std::lround(channel > 0 ? std::min(channel, 1.f) * 255 : 0));
    });
    return colour;
}

constexpr std::pair<std::string_view, Parse> kTypes[] = {
    {"String", [](std::string_view text) { return DynamicValue(std::string(text)); }},
    {"Int16", [](std::string_view text) { return DynamicValue(StringExtension::ToInt16(text, 0)); }},
    {"Int32", [](std::string_view text) { return DynamicValue(StringExtension::ToInt32(text, 0)); }},
    {"Int64", [](std::string_view text) { return DynamicValue(StringExtension::ToInt64(text, 0)); }},
    {"Byte", [](std::string_view text) { return DynamicValue(StringExtension::ToByte(text, 0)); }},
    {"Single", [](std::string_view text) { return DynamicValue(StringExtension::ToFloat(text, 0)); }},
    {"Double", [](std::string_view text) { return DynamicValue(StringExtension::ToDouble(text, 0)); }},
    {"Char", [](std::string_view text) { return DynamicValue(StringExtension::ToChar(text, 0)); }},
    {"Boolean", [](std::string_view text) { return DynamicValue(StringExtension::ToBool(text, false)); }},
    {"DateTime", [](std::string_view text) { return DynamicValue(StringExtension::ToDateTime(text)); }},
    {"Color", [](std::string_view text) { return DynamicValue(StringExtension::ToVector4(text)); }},
    {"Color32", parseColor32},
};

} // namespace

DynamicValue StringExtension::StringToSpecificType(const std::optional<std::string> &text, const TypeDescriptor &type) {
    if (!text)
        return std::string();
    if (type.wrapped)
        return upperCase(*text) == "NULL" ? DynamicValue() : StringToSpecificType(text, *type.wrapped);
    if (type.members)
        return ToEnum(*text, type);
    const auto known = std::find_if(std::begin(kTypes), std::end(kTypes), [&](auto &t) { return t.first == type.name; });
    return known == std::end(kTypes) ? DynamicValue(std::string()) : known->second(*text);
}

DynamicValue StringExtension::ToEnum(std::string_view text, const TypeDescriptor &type) {
    const auto value = enumValue(text, type.members ? *type.members : std::vector<EnumMember>());
    return value ? DynamicValue(DynamicEnum{*value}) : DynamicValue(std::string());
}
