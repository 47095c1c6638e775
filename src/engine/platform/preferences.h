// Preferences: small values under text keys that stay on the device from one start to the next. Every change is
// written through at once, the whole file replaced, but no picture waits for the disk: a power cut may take the last ones
// back. What must not be lost, such as an account, is kept elsewhere.
#pragma once

#include "base/replaceable.h"

#include <map>
#include <string>
#include <string_view>

class Preferences : public Replaceable<Preferences> {
public:
    Preferences() = default; // kept in memory only
    explicit Preferences(std::string path);
    void readAnew(); // another copy of the game may have written

    int number(std::string_view key, int otherwise = 0) const;
    float fraction(std::string_view key, float otherwise = 0) const;
    std::string text(std::string_view key, std::string_view otherwise = {}) const;
    bool has(std::string_view key) const { return values_.contains(key); }
    void set(std::string_view key, int value);
    void set(std::string_view key, float value);
    void set(std::string_view key, std::string_view value);
    void remove(std::string_view key);

    // Numbers as they are stored, whatever the locale.
    static std::string written(int value);
    static std::string written(float value);
    static int read(const std::string &text, int otherwise);
    static float read(const std::string &text, float otherwise);

private:
    void store(std::string_view key, std::string value);
    bool write() const;
    std::string path_;
    bool unwritten_ = false; // the last write failed: the next one is due even without a change
    std::map<std::string, std::string, std::less<>> values_;
};
