#include "settings/page_window.h"

#include "engine/platform/localisation.h"
#include "foundation/core/project_path.h"

#include <gtest/gtest.h>

namespace {

TEST(PageWindow, APageThatCameWithTheGameIsNamedWithinItsFiles) {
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

TEST(PageWindow, APageThatCameWithTheGameIsShownInThePlayersLanguage) {
    Localisation words;
    Localisation *before = Localisation::setCurrent(&words);
    ProjectPath::setFolders(".", ASSETS);
    for (const char *language : {"ja", "zh-CN", "en-US"}) {
        words.setLanguage(language);
        EXPECT_TRUE(PageWindow::addressOf("server/pages/announcement_zh-TW.html").ends_with(std::string("/announcement_") + language + ".html"));
    }
    EXPECT_TRUE(PageWindow::addressOf("server/pages/nothing_zh-TW.html").ends_with("/nothing_zh-TW.html"));
    ProjectPath::setFolders(".", ".");
    Localisation::setCurrent(before);
}

} // namespace
