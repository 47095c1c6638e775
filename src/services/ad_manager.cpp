#include "services/ad_manager.h"

#include "base/log.h"
#include "engine/scene/world.h"

#include <algorithm>

namespace {

constexpr int kRetryLimit = 3;
constexpr double kPatience = 15; // seconds

} // namespace

void AdManager::InitAdManager(IAdEventHandler *uieventHandler, const IAdsUnitIDSetting *adsUnitIDSetting) {
    AdNetwork::current().start([](const std::string &status) { Log::info(status); });
    Instance = this;
    handler_ = uieventHandler;
    unitIds_ = adsUnitIDSetting;
}

// --- Loading ahead.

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

void AdManager::load(Slot slot) {
    AdGroup &group = groups_[slot];
    const int number = ++group.AdLoadCount;
    group.isAnswered = false;
    group.ad = AdNetwork::current().create(slot.kind, unitId(slot.type), [slot, number](AdEvent event) {
        World::current().post([=] {
            if (Instance)
                Instance->happened(slot, number, event);
        });
    });
    group.ad->load();
    start(watch(slot, number));
    Log::info("Loading Ad [" + toText(slot.type) + "] " + std::to_string(number));
}

// A load that is never answered must not hold up who waits for the ad: it has failed for good.
Task AdManager::watch(Slot slot, int load) {
    co_await realSeconds(kPatience);
    AdGroup &group = groups_[slot];
    if (load != group.AdLoadCount || !group.ad || group.isAnswered)
        co_return;
    ++group.AdLoadCount; // what it still may say is not heard
    group.AdLoadFailCounts = kRetryLimit;
    loadFailed(slot);
}

std::string AdManager::unitId(AdsUsage type) const {
    if (const AdsUnitID *unit = unitIds_ ? unitIds_->GetAdsUnitID(type) : nullptr)
        return unit->Android;
    Log::error("Ads Unit ID missing <" + toText(type) + ">");
    return {};
}

// --- Showing.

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
        return play(slot);
    }
    group.AdLoadFailCounts = 0;
    Log::info("Ad not Ready. Reset Fail count and start loading ");
    load(slot);
}

void AdManager::play(Slot slot) {
    const AdGroup &group = groups_[slot];
    if (slot.kind == AdKind::Reward)
        group.ad->setVerification(std::to_string(group.PLY_ID), std::to_string(group.CustomData));
    group.ad->show();
}

// --- What the network tells.

void AdManager::happened(Slot slot, int load, AdEvent event) {
    if (load != groups_[slot].AdLoadCount)
        return; // another ad has taken its place since
    groups_[slot].isAnswered = true;
    switch (event) {
    case AdEvent::Loaded: return loaded(slot);
    case AdEvent::LoadFailed: return loadFailed(slot);
    case AdEvent::RewardEarned: return completed(slot);
    case AdEvent::Closed:
        if (slot.kind == AdKind::Interstitial)
            return completed(slot);
        start(closed(slot));
    }
}

void AdManager::loaded(Slot slot) {
    AdGroup &group = groups_[slot];
    group.AdLoadFailCounts = 0;
    if (!preloadQueue_.empty() && preloadQueue_.front() == slot)
        preloadQueue_.pop_front();
    if (group.isShowPending) {
        Log::info(slot.name() + " Loaded, adding AdClose, Earn " + slot.name() + " Actions");
        play(slot);
    } else {
        Log::info(slot.name() + " Ad preload complete");
        if (const Action told = group.OnAdPreloadedAction)
            told();
    }
    loadNext();
}

void AdManager::loadFailed(Slot slot) {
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
        const auto on = [slot](void (AdManager::*step)(Slot)) {
            return [=] {
                if (Instance)
                    (Instance.get()->*step)(slot);
            };
        };
        handler_->OnAdLoadFailure(on(&AdManager::retry), on(&AdManager::abort));
    }
}

void AdManager::retry(Slot slot) {
    groups_[slot].AdLoadFailCounts = 0;
    load(slot);
}

void AdManager::abort(Slot slot) {
    Log::info((slot.kind == AdKind::Reward ? "" : "Interstitial ") + std::string("Ad Load failed. Failure Action callback"));
    AdGroup &group = groups_[slot];
    group.isShowPending = false;
    group.OnAdRewardClaimAction = nullptr;
    group.AdLoadFailCounts = 0;
    if (const Action fail = std::exchange(group.OnAdWatchFailAction, nullptr))
        fail();
}

void AdManager::completed(Slot slot) {
    AdGroup &group = groups_[slot];
    if (!std::exchange(group.isShowPending, false))
        return;
    group.OnAdWatchFailAction = nullptr;
    Action success = std::exchange(group.OnAdRewardClaimAction, nullptr);
    load(slot);
    if (handler_)
        handler_->OnAdCompletedClaim(std::move(success));
}

// The reward may be told a moment after the close.
Task AdManager::closed(Slot slot) {
    co_await endOfFrame();
    co_await realSeconds(1);
    AdGroup &group = groups_[slot];
    if (!std::exchange(group.isShowPending, false))
        co_return;
    group.OnAdRewardClaimAction = nullptr;
    Action fail = std::exchange(group.OnAdWatchFailAction, nullptr);
    co_await nextFrame();
    if (handler_)
        handler_->OnAdClosed(std::move(fail), slot.type);
    if (!group.isShowPending) // by then it may have been asked for again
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
