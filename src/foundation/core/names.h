// Forbidden words for the texts that players type, and random names for computer players. Both read word
// lists: texts whose entries stand on lines of their own or between tabs, commas and semicolons.
#pragma once

#include "base/random.h"
#include "foundation/core/language.h"
#include "foundation/core/voice.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Gives the text of a resource by its path ("Text/TW_Name1"), none when there is no such resource.
using TextLoader = std::function<std::optional<std::string>(const std::string &path)>;

// The entries as they stand, white space included.
std::vector<std::string> wordList(std::string_view text);

class IllegalNameFilter {
public:
    static inline IllegalNameFilter *Share = nullptr; // the one made last

    // `TextFile` is used when given, the resource at `FilePath` otherwise; without either every name is allowed.
    explicit IllegalNameFilter(const TextLoader &load, const std::optional<std::string> &TextFile = {},
                               const std::string &FilePath = "Text/IllegalName");
    ~IllegalNameFilter();
    IllegalNameFilter(const IllegalNameFilter &) = delete;
    IllegalNameFilter &operator=(const IllegalNameFilter &) = delete;

    // Whether the text holds one of the words, in any letter case.
    bool ContainsIllegal(std::string_view text) const;
    void Release() { IllegalNames.clear(); }

    std::vector<std::string> IllegalNames;
};

class NameRandomizer {
public:
    explicit NameRandomizer(TextLoader load);

    // The lists of the language. English names have one part; the male lists serve for everybody.
    void Init(LanguageEnum language, SexEnum sex);
    std::optional<std::vector<std::string>> PrepareList_ByResouceTextAsset(LanguageEnum language,
                                                                           const std::string &ending,
                                                                           SexEnum sex) const;
    // Empty while a list is missing.
    std::string RandomName();
    bool canMake(std::string_view name) const;

    std::optional<std::vector<std::string>> Names1 = std::vector<std::string>(), Names2 = Names1;
    std::string FilePath = "Text/";

private:
    TextLoader load_;
    SeededRandom rand_;
};
