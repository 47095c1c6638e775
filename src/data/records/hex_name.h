// HexName: a name of a player, a group or a tournament as it travels, "47-75-65-73-74" for "Guest". It neither comes from a
// text nor becomes one by itself: whoever shows it asks for the plain name.
#pragma once

#include "data/records/record_codec.h"

class HexName {
public:
    HexName() = default;
    static HexName of(std::string_view plain);
    static HexName asSent(std::string_view digits);

    std::string plain() const;       // empty where nothing was encoded
    std::string plainOrSent() const; // old rows hold plain names
    const std::string &sent() const { return sent_; }
    bool empty() const { return sent_.empty(); }

private:
    std::string sent_;
};

void readLineField(std::string_view text, const LineField &field, HexName &value);
void readLineField(std::string_view text, const LineField &field, std::vector<HexName> &value); // joined by ","
void printLineField(std::string &line, const HexName &value);
void printLineField(std::string &line, const std::vector<HexName> &value);
