// Scrambler: makes requests and replies unreadable while they are sent. Each text uses a random key from a list in the build
// settings, which the game and the server share. This is no real encryption: everybody who has the settings can read the texts.
//
// A scrambled text consists of "M ", the scrambled characters, and a trailer:
//
//     the key's number (2 digits), the checksum (the sum of the scrambled characters), the number of the checksum's digits
//     (1 digit), and the position in the key at which scrambling began (2 digits), both numbers counted from 1
#pragma once

#include "base/random.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class BuildSettings;

class Scrambler {
public:
    static constexpr char kEnd = 0x04; // marks the end of a reply; scrambled texts never contain it

    explicit Scrambler(std::vector<std::string> keys) : keys_(std::move(keys)) {}
    explicit Scrambler(const BuildSettings &settings);
    bool hasKeys() const { return !keys_.empty(); }

    // Only characters with codes from 28 to 126 are restored by DecodeStr.
    std::string EncodeStr(std::string_view text, Random &random) const;
    // Returns an empty text if the input is invalid.
    std::string DecodeStr(std::string_view scrambled) const;

private:
    std::vector<std::string> keys_;
};

// Collects the received pieces of a scrambled request, whose end is not marked. mayBeComplete() compares the trailer's checksum
// with a running sum, so that the text has to be decoded only if it is probably complete.
class ScrambledText {
public:
    void add(std::string_view piece);
    bool mayBeComplete() const;
    const std::string &text() const { return text_; }

private:
    std::string text_;
    long long sum_ = 0; // of all characters
};
