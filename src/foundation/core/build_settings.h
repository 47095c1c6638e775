// BuildSettings: settings that belong to a build, such as encryption keys, server addresses, and names that occur in stored files
// and messages. They come from a text file of `name = value` lines; assets/settings.txt describes them. Never log their values:
// some of them are secret.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

class BuildSettings {
public:
    BuildSettings() = default;
    // Logs the line number of each invalid line.
    explicit BuildSettings(std::string_view fileText);
    // If the file cannot be read, logs an error and returns empty settings.
    static BuildSettings fromFile(const std::string &path);

    // If a setting is missing, these log its name and return an empty text, 0 or false.
    std::string text(std::string_view name) const;
    int number(std::string_view name) const;
    bool flag(std::string_view name) const;
    std::string bytes(std::string_view name) const; // decodes a Base64 value
    std::vector<std::string> list(const std::string &name) const; // the values of NAME.1, NAME.2 and so on; logs nothing

    bool has(std::string_view name) const { return values_.contains(name); }
    void set(std::string name, std::string value) { values_[std::move(name)] = std::move(value); }

    // The settings of this program. They are empty until setCurrent() has been called.
    static const BuildSettings &current();
    static const BuildSettings *setCurrent(const BuildSettings *settings); // returns the previous settings

private:
    std::map<std::string, std::string, std::less<>> values_;
};
