// AdManager: loads full-screen ads in advance, shows them and retries failed loads. Only ZIDezerozov uses it: it decides when an ad
// is due, and handles the events.
//
// There can be one ad of each kind (rewarded or interstitial) for each AdsUsage.
#pragma once

#include "data/records/external_services.h"
#include "engine/scene/component.h"
#include "services/ad_network.h"

#include <array>
#include <deque>
#include <map>
#include <string>
#include <vector>

// The names under which the ad network knows an ad, for each system. This build uses the Android name.
struct AdsUnitID {
    AdsUsage UsageType = AdsUsage::None;
    std::string IOS, Android;
};

class IAdsUnitIDSetting {
public:
    virtual ~IAdsUnitIDSetting() = default;
    virtual const AdsUnitID *GetAdsUnitID(AdsUsage ID) const = 0; // returns nullptr if there is none
};

class IAdEventHandler {
public:
    using Action = std::function<void()>;
    virtual ~IAdEventHandler() = default;
    // The ad that should be shown cannot be loaded. The handler must call one of the two callbacks.
    virtual void OnAdLoadFailure(Action RetryCallback, Action AbortCallback) = 0;
    virtual void OnAdStartPlaying() = 0;
    virtual void OnAdClosed(Action FailureCallback, AdsUsage AdsUsageType) = 0; // the player has closed the ad too early for its reward
    virtual void OnAdCompletedClaim(Action SuccessCallback) = 0;
};

class AdManager : public Component {
public:
    using Action = std::function<void()>;
    static inline Ref<AdManager> Instance; // the last one for which InitAdManager() was called

    struct AdGroup {
        int AdLoadCount = 0;              // identifies the current load; events of older loads are ignored
        std::shared_ptr<FullScreenAd> ad; // null if no load has begun or the last one has failed
        int AdLoadFailCounts = 0;         // in a row
        bool hasLoadEnded = false;        // successfully or not
        bool isShowPending = false;       // the ad is on the screen or will be shown once it is loaded
        Action OnAdRewardClaimAction, OnAdWatchFailAction;
        Action OnAdPreloadedAction; // called after each load, unless the ad is shown at once
        std::int32_t PLY_ID = 0, CustomData = 0;
        bool preloaded() const { return ad && ad->isLoaded(); }
    };

    // Both objects must live until the next call of this function.
    void InitAdManager(IAdEventHandler *uieventHandler, const IAdsUnitIDSetting *adsUnitIDSetting);

    AdGroup &PreloadAd(AdsUsage type, Action OnAdPreloadedAction = {}) { return preload({AdKind::Reward, type}, std::move(OnAdPreloadedAction)); }
    AdGroup &PreloadInterstitialAd(AdsUsage type, Action OnAdPreloadedAction = {}) {
        return preload({AdKind::Interstitial, type}, std::move(OnAdPreloadedAction));
    }
    // Shows the ad, or loads it first if necessary. One of the two callbacks is called; both can be empty.
    void ShowAd(Action OnSuccess, Action OnFail, AdsUsage type, std::int32_t PLY_ID, std::int32_t CustomData) {
        show({AdKind::Reward, type}, std::move(OnSuccess), std::move(OnFail), PLY_ID, CustomData);
    }
    void ShowInterstitialAd(Action OnSuccess, Action OnFail, AdsUsage type, std::int32_t PLY_ID, std::int32_t CustomData) {
        show({AdKind::Interstitial, type}, std::move(OnSuccess), std::move(OnFail), PLY_ID, CustomData);
    }

    AdGroup &GetAdGroup(AdsUsage type) { return groups_[{AdKind::Reward, type}]; }
    AdGroup &GetInterstitialAdGroup(AdsUsage type) { return groups_[{AdKind::Interstitial, type}]; }
    std::string GetLoadStatus(AdsUsage usage); // status of the rewarded ads, for developers
    std::string LogRewardAdStatus(AdsUsage type);

private:
    struct Slot {
        AdKind kind;
        AdsUsage type;
        auto operator<=>(const Slot &) const = default;
        std::string name() const { return kind == AdKind::Reward ? "Reward" : "Interstitial"; }
    };

    AdGroup &preload(Slot slot, Action onPreloaded);
    void loadNext();
    void show(Slot slot, Action onSuccess, Action onFail, std::int32_t player, std::int32_t customData);
    void showLoadedAd(Slot slot);
    void load(Slot slot);
    std::string unitId(AdsUsage type) const;

    Task failAfterTimeout(Slot slot, int loadNumber);
    void handleEvent(Slot slot, int loadNumber, AdEvent event);
    void handleLoaded(Slot slot);
    void handleLoadFailure(Slot slot);
    void retryLoad(Slot slot);
    void cancelShow(Slot slot);
    void handleCompleted(Slot slot);
    Task handleRewardAdClosed(Slot slot);

    std::map<Slot, AdGroup> groups_;
    std::deque<Slot> preloadQueue_; // the first one is being loaded
    IAdEventHandler *handler_ = nullptr;
    const IAdsUnitIDSetting *unitIds_ = nullptr;
};
