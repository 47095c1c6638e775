// The configuration records of the game server.
#include "tests/data/records/records_fixture.h"

#include "data/records/external_services.h"

using testing::ElementsAre;

namespace {

class ConfigurationTest : public RecordsTest {
protected:
    // Records the calls.
    struct Services : ExternalServices {
        Services() { Share = this; }
        ~Services() override { Share = nullptr; }
        void SetBannerID(const std::string &a, const std::string &i) override { note("banner", a, i); }
        void SetInterstitialID(const std::string &a, const std::string &i) override { note("interstitial", a, i); }
        void SetRewardID(const std::string &a, const std::string &i) override { note("reward", a, i); }
        void SetAdsUnitID(AdsUsage slot, const std::string &a, const std::string &i) override { note(enumName(slot), a, i); }
        void InitAdManager() override { calls.push_back("start"); }
        void SetVungleID(const std::string &a, const std::string &i) override { note("second", a, i); }
        void SetURL(const std::string &zh, const std::string &en) override { note("news", zh, en); }
        void SetPlayerRegistrationDate(const db_ply_info &profile) override { note("registered", profile.RegisterDate, ""); }
        void note(std::string_view what, const std::string &a, const std::string &b) {
            calls.push_back(std::string(what) + " " + a + " " + b);
        }
        std::vector<std::string> calls;
    };
};

// 1 means that the first version is newer. Its parts are numbers (640 is more than 64, and a word counts as 0). Only those that both versions have matter.
TEST_F(ConfigurationTest, VersionsCompareByTheirCommonParts) {
    for (const auto &[v, u, order] : {std::tuple("2.00640", "2.1", 1), {"2.00640", "2.00700", -1}, {"2.00640", "2.0064", 1},
                                      {"2.00640", "2.00640.5", 0}, {"2", "2.5", 0}, {"x.1", "0.1", 0}, {"", "1", -1}}) {
        EXPECT_EQ(Config_Server::VersionComparison(v, u), order) << v << " " << u;
        EXPECT_EQ(Config_Server::VersionComparison(u, v), -order) << u << " " << v;
    }
}

// numberedFields(3) is "1,2,3", and so on. The fields 8 to 10 of the server's configuration are its address: host, first port and number of other ports.
// An address at the very end of the line is not used, because digits may be missing. The fields 12 and 13 are the English and the Chinese news page.
TEST_F(ConfigurationTest, FieldsBehindTheEndOfALineKeepTheirDefaults) {
    EXPECT_EQ(Config_FuncOnOff::Parse("1,word,1")->ToNetString(), "1,0,1,1,0,0,1,1,1,0") << "the word should count as 0, and the seven missing fields have defaults";
    EXPECT_EQ(Config_FuncOnOff::Parse("")->Flurry, 0) << "the first field is empty, but not missing, so it should count as 0";
    struct Case { int parts; std::string en, zh; bool address; };
    for (const Case &c : {Case{3, "page-en", "page-zh", false}, Case{10, "page-en", "page-zh", false},
                          Case{11, "page-en", "page-zh", true}, Case{12, "12", "page-zh", true}, Case{14, "12", "13", true}}) {
        const auto server = Config_Server::Parse(numberedFields(c.parts, ","));
        EXPECT_EQ(server->WebViewURLEN, c.en) << c.parts;
        EXPECT_EQ(server->WebViewURLZH, c.zh) << c.parts;
        EXPECT_EQ(server->hasAddress(), c.address) << c.parts;
    }
    for (const auto &[address, isValid] : {std::pair("host,8000,10", true), {"host,8000,0", true}, {",8000,10", false}, {"host,,10", false}, {"host,65536,0", false}, {"host,8000,2147483647", false}})
        EXPECT_EQ(Config_Server::Parse("name,1,1,0,1,,," + std::string(address) + ",1")->hasAddress(), isValid) << address;
    EXPECT_FALSE(Config_Server::Parse("")->hasAddress());
    EXPECT_TRUE(Config_Server::Parse("name,3.1")->OlderThanServerVersion("2.00640")); // the server has the version 3.1
}

// In numberedFields(47), each of the 47 fields contains its own number. So "banner 26 25" means that the service for banners got the fields 26 and 25.
TEST_F(ConfigurationTest, OnlyACompleteRecordConfiguresTheExternalServices) {
    Services services;
    EXPECT_EQ(Config_Game::Parse(numberedFields(46, ","))->NewAdsDate, "");
    EXPECT_TRUE(services.calls.empty());
    const auto game = Config_Game::Parse(numberedFields(47, ","));
    EXPECT_EQ(game->ToNetString(), numberedFields(47, ","));
    EXPECT_THAT(services.calls, ElementsAre("banner 26 25", "interstitial 28 27", "reward 30 29", "Interstitial_Origin 28 27",
                                            "Reward_Origin 30 29", "Interstitial_New 43 44", "Reward_New 45 46", "start", "second 37 38", "news 39 40"));
    using Mode = SingleGameModeType;
    std::vector<int> rewards; // fields with the coins that players get for their place in a match
    for (const auto &[mode, place] : {std::pair(Mode::Free, 1), {Mode::Advance, 4}, {Mode::SingleMatch, 3}, {Mode::SingleMatch, 5}, {Mode::EventMatch, 1}, {Mode::Free, 0}})
        rewards.push_back(game->SingleMode_CoinReward(mode, place));
    EXPECT_THAT(rewards, ElementsAre(12, 21, 35, 0, 0, 0)) << "there are no coins for the place 5, in an EventMatch, and without a place (0)";
    EXPECT_EQ(Config_Game().SingleMode_CoinReward(Mode::SingleMatch, 1), 300) << "the default, if the server has sent nothing";
}

} // namespace
