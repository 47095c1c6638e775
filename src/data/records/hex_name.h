// HexName: the name of a player, a group or a tournament in the encoding in which it is stored and sent: hexadecimal UTF-8,
// for example "47-75-65-73-74" for "Guest". It does not convert to or from std::string implicitly, so that the encoded form
// is never shown by mistake.
#pragma once

#include "data/records/record_codec.h"

class HexName {
public:
    HexName() = default;
    static HexName fromText(std::string_view text);
    static HexName fromHex(std::string_view hex);

    std::string text() const;      // empty if the name is not valid hexadecimal UTF-8
    std::string textOrRaw() const; // for old records, whose names are not encoded
    const std::string &hex() const { return hex_; }
    bool empty() const { return hex_.empty(); }

private:
    std::string hex_;
};

void parseField(std::string_view text, const LineField &field, HexName &value);
void parseField(std::string_view text, const LineField &field, std::vector<HexName> &value); // separated by ","
void appendField(std::string &line, const HexName &value);
void appendField(std::string &line, const std::vector<HexName> &value);
