// The settings supplied with a build: keys and vectors, addresses, names that stored files and peers rely
// on. They stand in a text file of `name = value` lines (assets/settings.txt describes them); the program
// reads it at start and may name another one. Values are secrets: never log them.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

class BuildSettings {
public:
    BuildSettings() = default;
    // A line without "=" and an empty name are reported to the log by their line number.
    explicit BuildSettings(std::string_view fileText);
    // Empty, with the reason in the log, when the file cannot be read.
    static BuildSettings fromFile(const std::string &path);

    // A missing setting is reported to the log by its name and reads as empty, 0 or false.
    std::string text(std::string_view name) const;
    int number(std::string_view name) const;
    bool flag(std::string_view name) const;
    std::string bytes(std::string_view name) const; // a Base64 value
    std::vector<std::string> list(const std::string &name) const; // the values of NAME.1, NAME.2 ...

    bool has(std::string_view name) const { return values_.contains(name); }
    void set(std::string name, std::string value) { values_[std::move(name)] = std::move(value); }

    // Those of this program; empty until it has set them. Set before any other thread runs.
    static const BuildSettings &current();
    static const BuildSettings *setCurrent(const BuildSettings *settings); // returns the one before

private:
    std::map<std::string, std::string, std::less<>> values_;
};
