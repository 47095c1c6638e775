#include "settings/page_window.h"

#include "engine/platform/localisation.h"
#include "foundation/core/project_path.h"

#include <gtest/gtest.h>

namespace {

TEST(PageWindow, OnlyOpensWebAddressesAndPagesOfTheGame) {
    const std::string assets = "file://" + ProjectPath::GetStreamingAssetsPath("");
    const std::pair<const char *, std::string> cases[] = {
        {"https://a.example/the news", "https://a.example/the%20news"},
        {"server/pages/news.html", assets + "server/pages/news.html"},
        {"server/../../save.html", ""},
        {"/etc/passwd.html", ""},
        {"settings.txt", ""},
        {"", ""},
    };
    for (const auto &[page, address] : cases)
        EXPECT_EQ(PageWindow::addressOf(page), address) << page;
}

// The address names the Chinese page. If the same page exists in the player's language, it is shown instead.
TEST(PageWindow, ShowsPagesOfTheGameInThePlayersLanguage) {
    Localisation localisation;
    Localisation *previous = Localisation::setCurrent(&localisation);
    ProjectPath::setFolders(".", ASSETS);
    for (const char *language : {"ja", "zh-CN", "en-US"}) {
        localisation.setLanguage(language);
        EXPECT_TRUE(PageWindow::addressOf("server/pages/announcement_zh-TW.html").ends_with(std::string("/announcement_") + language + ".html"));
    }
    EXPECT_TRUE(PageWindow::addressOf("server/pages/nothing_zh-TW.html").ends_with("/nothing_zh-TW.html"));
    ProjectPath::setFolders(".", ".");
    Localisation::setCurrent(previous);
}

} // namespace
