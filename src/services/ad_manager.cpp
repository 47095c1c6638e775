#include "services/ad_manager.h"

#include "base/log.h"
#include "engine/scene/world.h"

#include <algorithm>

namespace {

constexpr int kRetryLimit = 3;
constexpr double kLoadTimeout = 15; // seconds

} // namespace

void AdManager::InitAdManager(IAdEventHandler *uieventHandler, const IAdsUnitIDSetting *adsUnitIDSetting) {
    AdNetwork::current().start([](const std::string &status) { Log::info(status); });
    Instance = this;
    handler_ = uieventHandler;
    unitIds_ = adsUnitIDSetting;
}

// --- Loading in advance.

// Loads an ad in advance, so that it can be shown without a delay. `slot` is the kind of ad and its place in the game. Only one
// ad is loaded at a time; the others wait in the queue.
AdManager::AdGroup &AdManager::preload(Slot slot, Action onPreloaded) {
    AdGroup &group = groups_[slot];
    if (group.ad) {
        Log::info("Ad already loaded/loading");
        return group;
    }
    if (std::find(preloadQueue_.begin(), preloadQueue_.end(), slot) != preloadQueue_.end()) {
        Log::info("Ad already queued");
        return group;
    }
    preloadQueue_.push_back(slot);
    if (onPreloaded)
        group.OnAdPreloadedAction = std::move(onPreloaded);
    if (preloadQueue_.size() == 1)
        loadNext();
    return group;
}

void AdManager::loadNext() {
    if (!preloadQueue_.empty() && !groups_[preloadQueue_.front()].ad)
        load(preloadQueue_.front());
}

// Starts to load an ad. Its events can come on any thread and after a newer load has begun, so they are passed to the main loop
// together with the number of the load.
void AdManager::load(Slot slot) {
    AdGroup &group = groups_[slot];
    const int loadNumber = ++group.AdLoadCount;
    group.hasLoadEnded = false;
    group.ad = AdNetwork::current().create(slot.kind, unitId(slot.type), [slot, loadNumber](AdEvent event) {
        World::current().post([=] {
            if (Instance)
                Instance->handleEvent(slot, loadNumber, event);
        });
    });
    group.ad->load();
    start(failAfterTimeout(slot, loadNumber));
    Log::info("Loading Ad [" + toText(slot.type) + "] " + std::to_string(loadNumber));
}

// Ends a load to which the network does not reply. It is not retried, because the player may be waiting for the ad.
Task AdManager::failAfterTimeout(Slot slot, int loadNumber) {
    co_await realSeconds(kLoadTimeout);
    AdGroup &group = groups_[slot];
    if (loadNumber != group.AdLoadCount || !group.ad || group.hasLoadEnded)
        co_return;
    ++group.AdLoadCount; // ignores events that still come from this load
    group.AdLoadFailCounts = kRetryLimit; // prevents another attempt
    handleLoadFailure(slot);
}

std::string AdManager::unitId(AdsUsage type) const {
    if (const AdsUnitID *unit = unitIds_ ? unitIds_->GetAdsUnitID(type) : nullptr)
        return unit->Android;
    Log::error("Ads Unit ID missing <" + toText(type) + ">");
    return {};
}

// --- Showing.

// Shows an ad, or loads it first if that has not happened in advance. Afterwards, one of the two callbacks runs. The handler
// learns at once that the player is going to see an ad.
void AdManager::show(Slot slot, Action onSuccess, Action onFail, std::int32_t player, std::int32_t customData) {
    if (handler_)
        handler_->OnAdStartPlaying();
    AdGroup &group = groups_[slot];
    group.isShowPending = true;
    group.OnAdRewardClaimAction = std::move(onSuccess);
    group.OnAdWatchFailAction = std::move(onFail);
    group.PLY_ID = player;
    group.CustomData = customData;
    if (group.preloaded()) {
        Log::info("Ad Ready. Adding callbacks and play " + std::string(slot.kind == AdKind::Reward ? "reward" : "interstitial") + " ad now");
        return showLoadedAd(slot);
    }
    group.AdLoadFailCounts = 0;
    Log::info("Ad not Ready. Reset Fail count and start loading ");
    load(slot);
}

void AdManager::showLoadedAd(Slot slot) {
    const AdGroup &group = groups_[slot];
    if (slot.kind == AdKind::Reward)
        group.ad->setVerification(std::to_string(group.PLY_ID), std::to_string(group.CustomData));
    group.ad->show();
}

// --- Events of the network.

// Handles an event of the ad network. An interstitial ad, which has no reward, counts as completed when the player closes it.
void AdManager::handleEvent(Slot slot, int loadNumber, AdEvent event) {
    if (loadNumber != groups_[slot].AdLoadCount)
        return; // another ad has replaced this one
    groups_[slot].hasLoadEnded = true;
    switch (event) {
    case AdEvent::Loaded: return handleLoaded(slot);
    case AdEvent::LoadFailed: return handleLoadFailure(slot);
    case AdEvent::RewardEarned: return handleCompleted(slot);
    case AdEvent::Closed:
        if (slot.kind == AdKind::Interstitial)
            return handleCompleted(slot);
        start(handleRewardAdClosed(slot));
    }
}

// Shows the ad if the player is waiting for it; otherwise, it was loaded in advance. Then loads the next one in the queue.
void AdManager::handleLoaded(Slot slot) {
    AdGroup &group = groups_[slot];
    group.AdLoadFailCounts = 0;
    if (!preloadQueue_.empty() && preloadQueue_.front() == slot)
        preloadQueue_.pop_front();
    if (group.isShowPending) {
        Log::info(slot.name() + " Loaded, adding AdClose, Earn " + slot.name() + " Actions");
        showLoadedAd(slot);
    } else {
        Log::info(slot.name() + " Ad preload complete");
        if (const Action onPreloaded = group.OnAdPreloadedAction)
            onPreloaded();
    }
    loadNext();
}

// Loads the ad again until three attempts in a row have failed. If the player is waiting for the ad, the handler then decides
// whether to go on trying or to do without it. The next ad in the queue has to wait until another ad has been loaded.
void AdManager::handleLoadFailure(Slot slot) {
    AdGroup &group = groups_[slot];
    group.ad = nullptr;
    const int failures = ++group.AdLoadFailCounts;
    if (!preloadQueue_.empty() && preloadQueue_.front() == slot)
        preloadQueue_.pop_front();
    if (failures < kRetryLimit) {
        load(slot);
        Log::info(slot.name() + " Ad Load Failure Retry " + std::to_string(failures));
    } else if (!group.isShowPending) {
        Log::info(slot.name() + " Ad preload Failure x" + std::to_string(failures) + ". Ceasing Preload attempt");
    } else if (handler_) {
        const auto makeCallback = [slot](void (AdManager::*function)(Slot)) {
            return [=] {
                if (Instance)
                    (Instance.get()->*function)(slot);
            };
        };
        handler_->OnAdLoadFailure(makeCallback(&AdManager::retryLoad), makeCallback(&AdManager::cancelShow));
    }
}

void AdManager::retryLoad(Slot slot) {
    groups_[slot].AdLoadFailCounts = 0;
    load(slot);
}

// Gives up on an ad that cannot be loaded, and informs the part of the game that wanted to show it.
void AdManager::cancelShow(Slot slot) {
    Log::info((slot.kind == AdKind::Reward ? "" : "Interstitial ") + std::string("Ad Load failed. Failure Action callback"));
    AdGroup &group = groups_[slot];
    group.isShowPending = false;
    group.OnAdRewardClaimAction = nullptr;
    group.AdLoadFailCounts = 0;
    if (const Action onFail = std::exchange(group.OnAdWatchFailAction, nullptr))
        onFail();
}

// The player has watched the ad and gets its reward. Each ad can only be shown once, so the next one starts to load now.
void AdManager::handleCompleted(Slot slot) {
    AdGroup &group = groups_[slot];
    if (!std::exchange(group.isShowPending, false))
        return;
    group.OnAdWatchFailAction = nullptr;
    Action onSuccess = std::exchange(group.OnAdRewardClaimAction, nullptr);
    load(slot);
    if (handler_)
        handler_->OnAdCompletedClaim(std::move(onSuccess));
}

// The network can report the reward shortly after the close, so the ad fails only if no reward comes within a second.
Task AdManager::handleRewardAdClosed(Slot slot) {
    co_await endOfFrame(); // adds at most one frame to the second
    co_await realSeconds(1);
    AdGroup &group = groups_[slot];
    if (!std::exchange(group.isShowPending, false))
        co_return;
    group.OnAdRewardClaimAction = nullptr;
    Action onFail = std::exchange(group.OnAdWatchFailAction, nullptr);
    co_await nextFrame(); // what the game does after the ad begins in a new frame
    if (handler_)
        handler_->OnAdClosed(std::move(onFail), slot.type);
    if (!group.isShowPending) // the handler may have shown the next ad already
        load(slot);
}

// --- Status.

std::string AdManager::GetLoadStatus(AdsUsage usage) {
    const std::string status = LogRewardAdStatus(AdsUsage::None) + LogRewardAdStatus(usage) + "\n";
    Log::warning(status);
    return status;
}

std::string AdManager::LogRewardAdStatus(AdsUsage type) {
    const AdGroup &group = GetAdGroup(type);
    return toText(type) + (!group.ad ? " Status  [Null Ad]" : group.preloaded() ? " Status [Is Loaded]" : " Status [Loading]");
}
