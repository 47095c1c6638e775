// Preferences that only this program can read: values are enciphered and sealed before they go into the plain store,
// under the same keys. One that was changed, or moved to another key, reads as if it were not there.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

class Preferences;

class CipheredPreferences {
public:
    // Both come with the build's settings.
    CipheredPreferences(Preferences &store, std::string_view password, std::string_view salt);

    int number(std::string_view key, int otherwise = 0) const;
    float fraction(std::string_view key, float otherwise = 0) const;
    std::string text(std::string_view key, std::string_view otherwise = {}) const;
    void set(std::string_view key, int value);
    void set(std::string_view key, float value);
    void set(std::string_view key, std::string_view value);

private:
    std::optional<std::string> open(std::string_view key) const;

    Preferences &store_;
    std::array<unsigned char, 32> cipherKey_{};
};
