#include "engine/platform/localisation.h"
#include "foundation/ui/game_text.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

namespace {

std::string read(const std::filesystem::path &path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// Every key that a folder's files use, by what stands around it.
void addKeys(std::set<std::string> &keys, const std::filesystem::path &folder, const std::regex &use) {
    for (const auto &file : std::filesystem::recursive_directory_iterator(folder)) {
        if (!file.is_regular_file())
            continue;
        const std::string text = read(file.path());
        for (std::sregex_iterator found(text.begin(), text.end(), use), end; found != end; ++found)
            keys.insert((*found)[1]);
    }
}

// What code fills in must be in every language's text.
std::multiset<std::string> placeholders(const std::string &text) {
    static const std::regex kPlaceholder("XXXX|YYYY|TTTT|XX|YY|AA|BB|-->|\\{.\\}");
    std::multiset<std::string> found;
    for (std::sregex_iterator each(text.begin(), text.end(), kPlaceholder), end; each != end; ++each)
        found.insert(each->str());
    return found;
}

TEST(Words, areThereInEveryLanguageForEveryKeyInUse) {
    const std::filesystem::path assets = ASSETS;
    Localisation words;
    for (const auto &table : std::filesystem::directory_iterator(assets / "texts"))
        words.addTable(read(table.path()), table.path().filename().string());

    std::set<std::string> keys;
    for (int key = 0; !textKeyName(static_cast<TextKey>(key)).empty(); ++key)
        keys.emplace(textKeyName(static_cast<TextKey>(key)));
    EXPECT_EQ(keys.size(), 542u);
    addKeys(keys, assets / "scenes", std::regex("\\bkey=\"([A-Za-z0-9_.]+)\""));
    addKeys(keys, assets / "templates", std::regex("\\bkey=\"([A-Za-z0-9_.]+)\""));
    addKeys(keys, assets.parent_path().parent_path() / "src", std::regex("\\b(?:text|word)\\(\"([A-Z][A-Za-z]+[_.][A-Za-z0-9_.]+)\"\\)"));

    for (const std::string &key : keys) {
        ASSERT_TRUE(words.has(key)) << key;
        std::multiset<std::string> first;
        for (const std::string &language : words.languages()) {
            words.setLanguage(language);
            const std::string &text = words.text(key);
            EXPECT_FALSE(text.empty()) << key << " in " << language;
            if (language == words.languages().front())
                first = placeholders(text);
            EXPECT_EQ(placeholders(text), first) << key << " in " << language;
        }
    }
}

} // namespace
