// Scrambler: the form in which requests and replies travel. Both sides hold the same table of keys, which comes with the
// build's settings; each text draws one of them. It hides nothing from somebody who has the settings.
//
//     "M ", the scrambled text, the key's number (2 digits), the sum of the scrambled codes, that sum's length (1 digit),
//     the place in the key where the text began (2 digits)
#pragma once

#include "base/random.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class BuildSettings;

class Scrambler {
public:
    static constexpr char kEnd = 0x04; // behind each reply; no scrambled text holds it

    explicit Scrambler(std::vector<std::string> keys) : keys_(std::move(keys)) {}
    explicit Scrambler(const BuildSettings &settings);
    bool ready() const { return !keys_.empty(); }

    // Characters from 28 to 126 come back as they were.
    std::string EncodeStr(std::string_view text, Random &random) const;
    // Empty for whatever it cannot read.
    std::string DecodeStr(std::string_view scrambled) const;

private:
    std::vector<std::string> keys_;
};

// Collects a scrambled text whose end nothing marks: after each piece it tells in constant time whether the text may be
// whole, and only then is it worth decoding.
class ScrambledText {
public:
    void add(std::string_view piece);
    bool mayBeWhole() const;
    const std::string &text() const { return text_; }

private:
    std::string text_;
    long long sum_ = 0; // of all codes
};
