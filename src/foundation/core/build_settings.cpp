#include "foundation/core/build_settings.h"

#include "base/files.h"
#include "base/log.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <atomic>

namespace {

std::atomic<const BuildSettings *> programSettings = nullptr;

} // namespace

// Parses lines such as "server.domain = example.org". Lines that begin with "#" are comments.
BuildSettings::BuildSettings(std::string_view fileText) {
    int number = 0;
    for (const std::string &text : StringExtension::split(fileText, "\n")) {
        number++;
        const std::string_view line = trimmed(text);
        if (line.empty() || line[0] == '#')
            continue;
        const std::size_t equals = line.find('=');
        const std::string_view name = trimmed(line.substr(0, equals));
        if (equals == line.npos || name.empty())
            Log::error("settings, line " + std::to_string(number) + ": expected name = value");
        else
            set(std::string(name), std::string(trimmed(line.substr(equals + 1))));
    }
}

BuildSettings BuildSettings::fromFile(const std::string &path) {
    const auto text = Files::current().read(path);
    if (!text)
        Log::error("settings: cannot read " + path);
    return BuildSettings(text.value_or(""));
}

std::string BuildSettings::text(std::string_view name) const {
    const auto found = values_.find(name);
    if (found != values_.end())
        return found->second;
    Log::error("settings: no value for " + std::string(name));
    return {};
}

int BuildSettings::number(std::string_view name) const {
    return StringExtension::ToInt32(text(name), 0);
}

bool BuildSettings::flag(std::string_view name) const {
    return StringExtension::ToBool(text(name), false);
}

std::string BuildSettings::bytes(std::string_view name) const {
    return base64Decode(text(name)).value_or("");
}

std::vector<std::string> BuildSettings::list(const std::string &name) const {
    std::vector<std::string> values;
    for (auto found = values_.find(name + ".1"); found != values_.end();
         found = values_.find(name + "." + std::to_string(values.size() + 1)))
        values.push_back(found->second);
    return values;
}

const BuildSettings &BuildSettings::current() {
    static const BuildSettings none;
    const BuildSettings *settings = programSettings;
    return settings ? *settings : none;
}

const BuildSettings *BuildSettings::setCurrent(const BuildSettings *settings) {
    return programSettings.exchange(settings);
}
