// Store reviews, expansion files and the oldest ad system, with stubs of the services.
#include "spare/advertisement_manager.h"
#include "spare/custom_review_manager.h"
#include "spare/expansion_downloader.h"
#include "spare/expansion_files.h"
#include "spare/store_review.h"
#include "tests/services/services_fixture.h"

namespace {

// The store first issues a ticket and then opens its window for reviews. `steps` says whether each of these succeeds.
TEST_F(ServicesTest, OnlyOneReviewRequestRunsAtATime) {
    StoreReviewStub store;
    const ScopedReplacement<StoreReview> replacement(store);
    std::string calls;
    store.onCall = [&](std::string_view call) { calls += std::string(call) + " "; };
    open("<object name='Review' class='Custom_ReviewManager'/>");
    using enum Outcome;
    struct Case {
        std::deque<Outcome> steps;
        const char *expectedCalls;
    };
    for (const Case &c : {Case{{Fails}, "ticket "}, Case{{Succeeds, Fails}, "ticket launch 1 "}, Case{{Succeeds, Succeeds}, "ticket launch 1 "}}) {
        store.steps.next = c.steps;
        Custom_ReviewManager::Share->Request_Review();
        Custom_ReviewManager::Share->Request_Review();
        run(1);
        EXPECT_EQ(std::exchange(calls, {}), c.expectedCalls);
    }
}

// The expansion file contains further data of the game. If the device has storage for it but no file, the game fetches and opens it.
TEST_F(ServicesTest, TheGameWaitsForTheExpansionFile) {
    using enum Outcome;
    struct Case {
        const char *storageFolder;
        bool isAvailable;
        Outcome fetch, open;
        const char *expectedCalls, *error;
    };
    for (const Case &c : {Case{"", false, Succeeds, Succeeds, "", ""}, Case{"/x", true, Succeeds, Succeeds, "", ""},
                          Case{"/x", false, SucceedsLate, Succeeds, "fetch open /x/main ", ""}, Case{"/x", false, Fails, Succeeds, "fetch ", ""},
                          Case{"/x", false, Succeeds, Fails, "fetch open /x/main ", "the file is damaged"}}) {
        ExpansionStub files;
        const ScopedReplacement<ExpansionFiles> replacement(files);
        std::string calls;
        files.onCall = [&](std::string_view call) { calls += std::string(call) + " "; };
        files.storageFolder = c.storageFolder;
        files.isAvailable = c.isAvailable;
        files.fetches.afterwards = c.fetch;
        files.opens.afterwards = c.open;
        open("<object name='Expansion' class='ExpansionDownloader'/>");
        const Ref<ExpansionDownloader> downloader = world.find<ExpansionDownloader>();
        run(12);
        EXPECT_EQ(calls, c.expectedCalls);
        EXPECT_EQ(downloader->_Error, c.error);
        EXPECT_EQ(downloader->_Progress, c.isAvailable ? 2 : -1);
        downloader->object().destroy();
    }
}

TEST_F(ServicesTest, TheOldestAdSystemWaitsWithoutShowingAds) {
    open(kData + "<object name='Old' class='AdvertisementManager'/>");
    AdvertisementManager &old = *AdvertisementManager::Share;
    std::string results;
    const auto setCallback = [&] { old.ResultCallback = [&](AdsShowResult result) { results += std::string(enumName(result)) + " "; }; };
    setCallback();
    old.ShowAd(0, false); // does nothing before Init()
    run(20);
    old.ShowAd(1, false); // exceeds RetryLimit
    EXPECT_EQ(results, "Failed ");
    GlobalConfig::Share->Config_FuncOnOff = std::make_shared<Config_FuncOnOff>();
    old.Init(false);
    old.ShowAd(0, false);
    run(5.5);
    setCallback();
    old.ShowAdReward(0);
    run(10.5);
    setCallback();
    old.ShowAdReward(0);
    run(0.1);
    clock.advance(30'000);
    run(0.1);
    EXPECT_EQ(results, "Failed Finished Skipped Finished ");
}

} // namespace
