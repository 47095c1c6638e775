#include "data/records/hex_name.h"

#include "foundation/core/string_extension.h"

HexName HexName::of(std::string_view plain) {
    return asSent(StringExtension::UTF8Encode(plain));
}

HexName HexName::asSent(std::string_view digits) {
    HexName name;
    name.sent_ = digits;
    return name;
}

std::string HexName::plain() const {
    return StringExtension::UTF8Decode(sent_);
}

std::string HexName::plainOrSent() const {
    return StringExtension::TryUTF8Decode(sent_, sent_);
}

void readLineField(std::string_view text, const LineField &, HexName &value) {
    value = HexName::asSent(text);
}

void readLineField(std::string_view text, const LineField &field, std::vector<HexName> &value) {
    value.clear();
    Pieces names(text, ",");
    while (const auto name = names.next())
        readLineField(*name, field, value.emplace_back());
}

void printLineField(std::string &line, const HexName &value) {
    line += value.sent();
}

void printLineField(std::string &line, const std::vector<HexName> &value) {
    for (const HexName &name : value)
        printLineField(&name == value.data() ? line : line += ',', name);
}
