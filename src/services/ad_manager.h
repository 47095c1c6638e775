// AdManager: loads full-screen ads ahead, one after the other, shows them, tries again where a load fails, and tells its
// one listener what came of it. Each slot has an ad of each kind. When an ad is due and what it earns is not its matter:
// ZIDezerozov decides that and is the only caller.
#pragma once

#include "data/records/external_services.h"
#include "engine/scene/component.h"
#include "services/ad_network.h"

#include <array>
#include <deque>
#include <map>
#include <string>
#include <vector>

// The unit that an ad network knows a slot by. This build is the Android one.
struct AdsUnitID {
    AdsUsage UsageType = AdsUsage::None;
    std::string IOS, Android;
};

class IAdsUnitIDSetting {
public:
    virtual ~IAdsUnitIDSetting() = default;
    virtual const AdsUnitID *GetAdsUnitID(AdsUsage ID) const = 0; // none for an unknown slot
};

class IAdEventHandler {
public:
    using Action = std::function<void()>;
    virtual ~IAdEventHandler() = default;
    // A show waits for a slot that cannot be loaded: one of the two must be called.
    virtual void OnAdLoadFailure(Action RetryCallback, Action AbortCallback) = 0;
    virtual void OnAdStartPlaying() = 0;
    virtual void OnAdClosed(Action FailureCallback, AdsUsage AdsUsageType) = 0; // without its reward
    virtual void OnAdCompletedClaim(Action SuccessCallback) = 0;
};

class AdManager : public Component {
public:
    using Action = std::function<void()>;
    static inline Ref<AdManager> Instance; // the one that was initialised last

    struct AdGroup {
        int AdLoadCount = 0;
        std::shared_ptr<FullScreenAd> ad; // from the start of a load until it fails
        int AdLoadFailCounts = 0;         // in a row
        bool isAnswered = false;          // its load came to an end
        bool isShowPending = false;       // asked for or on the screen
        Action OnAdRewardClaimAction, OnAdWatchFailAction;
        Action OnAdPreloadedAction; // after each load that nobody waits for
        std::int32_t PLY_ID = 0, CustomData = 0;
        bool preloaded() const { return ad && ad->isLoaded(); }
    };

    // Both must live as long as they are not replaced.
    void InitAdManager(IAdEventHandler *uieventHandler, const IAdsUnitIDSetting *adsUnitIDSetting);

    AdGroup &PreloadAd(AdsUsage type, Action OnAdPreloadedAction = {}) { return preload({AdKind::Reward, type}, std::move(OnAdPreloadedAction)); }
    AdGroup &PreloadInterstitialAd(AdsUsage type, Action OnAdPreloadedAction = {}) {
        return preload({AdKind::Interstitial, type}, std::move(OnAdPreloadedAction));
    }
    // Loads it first where it is not there yet. One of the two callbacks runs, each may be missing.
    void ShowAd(Action OnSuccess, Action OnFail, AdsUsage type, std::int32_t PLY_ID, std::int32_t CustomData) {
        show({AdKind::Reward, type}, std::move(OnSuccess), std::move(OnFail), PLY_ID, CustomData);
    }
    void ShowInterstitialAd(Action OnSuccess, Action OnFail, AdsUsage type, std::int32_t PLY_ID, std::int32_t CustomData) {
        show({AdKind::Interstitial, type}, std::move(OnSuccess), std::move(OnFail), PLY_ID, CustomData);
    }

    AdGroup &GetAdGroup(AdsUsage type) { return groups_[{AdKind::Reward, type}]; }
    AdGroup &GetInterstitialAdGroup(AdsUsage type) { return groups_[{AdKind::Interstitial, type}]; }
    std::string GetLoadStatus(AdsUsage usage); // of the rewarded ads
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
    void play(Slot slot);
    void load(Slot slot);
    std::string unitId(AdsUsage type) const;

    Task watch(Slot slot, int load);
    void happened(Slot slot, int load, AdEvent event);
    void loaded(Slot slot);
    void loadFailed(Slot slot);
    void retry(Slot slot);
    void abort(Slot slot);
    void completed(Slot slot);
    Task closed(Slot slot);

    std::map<Slot, AdGroup> groups_;
    std::deque<Slot> preloadQueue_; // the first one is being loaded
    IAdEventHandler *handler_ = nullptr;
    const IAdsUnitIDSetting *unitIds_ = nullptr;
};
