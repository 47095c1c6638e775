#include "data/records/hex_name.h"

#include "foundation/core/string_extension.h"

HexName HexName::fromText(std::string_view text) {
    return fromHex(StringExtension::UTF8Encode(text));
}

HexName HexName::fromHex(std::string_view hex) {
    HexName name;
    name.hex_ = hex;
    return name;
}

std::string HexName::text() const {
    return StringExtension::UTF8Decode(hex_);
}

std::string HexName::textOrRaw() const {
    return StringExtension::TryUTF8Decode(hex_, hex_);
}

void parseField(std::string_view text, const LineField &, HexName &value) {
    value = HexName::fromHex(text);
}

void parseField(std::string_view text, const LineField &field, std::vector<HexName> &value) {
    value.clear();
    TextSplitter names(text, ",");
    while (const auto name = names.next())
        parseField(*name, field, value.emplace_back());
}

void appendField(std::string &line, const HexName &value) {
    line += value.hex();
}

void appendField(std::string &line, const std::vector<HexName> &value) {
    for (const HexName &name : value) {
        if (&name != value.data())
            line += ',';
        appendField(line, name);
    }
}
