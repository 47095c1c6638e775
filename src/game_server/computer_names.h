// ComputerNames: those that games give the computer players at their tables. Others watch ranked hands, where any other name
// would be somebody's own text.
#pragma once

#include "base/files.h"
#include "foundation/core/names.h"

#include <algorithm>

class ComputerNames {
public:
    explicit ComputerNames(const std::string &content) {
        for (const LanguageEnum language : {LanguageEnum::EN, LanguageEnum::TW, LanguageEnum::CN, LanguageEnum::JP})
            lists_.emplace_back([&](const std::string &path) { return Files::current().read(content + path + ".txt"); }).Init(language, SexEnum::Male);
    }

    // The name itself if a game can have made it, else one in its place: always the same for a seat, since a hand that is sent
    // again is known by its record.
    std::string allowed(const std::string &name, std::size_t seat) const {
        if (name.empty() || std::ranges::any_of(lists_, [&](const NameRandomizer &names) { return names.canMake(name); }))
            return name;
        const auto &english = lists_.front().Names1; // they have one part
        return english && seat < english->size() ? (*english)[seat] : "";
    }

private:
    std::vector<NameRandomizer> lists_; // by language
};
