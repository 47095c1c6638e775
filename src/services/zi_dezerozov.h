// ZIDezerozov: the front of the ad system. It holds the ad units that the server's configuration names, lets one ad run at
// a time, and knows the rules of the newer ad system: which players get it, who never sees ads, after which rounds of a
// match an ad is due and what the finishing one is. Screens of the older system come through CustomAdmobManager.
//
// Where there are no ads at all, nobody waits for one: what follows an ad happens at once, and what one would earn is given.
#pragma once

#include "engine/scene/component.h"
#include "foundation/core/date_time.h"
#include "foundation/ui/player_settings.h"
#include "services/ad_manager.h"

struct Config_Game;
struct db_ply_info;

class ZIDezerozov : public Component, public IAdEventHandler, public IAdsUnitIDSetting {
public:
    using Action = std::function<void()>;
    static inline Ref<ZIDezerozov> Instance;

    static bool HasAds() { return AdNetwork::current().hasAds(); }

    // --- Ad units, and the ad manager's start: with every configuration line.
    static void SetAdsUnitID(AdsUsage Type, std::string AndroidString, std::string IOSString);
    static void InitAdManager();
    const AdsUnitID *GetAdsUnitID(AdsUsage type) const override;

    // --- One ad at a time. False: refused, because one is running or none can run yet, and neither callback will run.
    static bool ShowRewardAd(AdsUsage adsUsage, Action OnSuccess, Action OnFail);
    static bool ShowInterStitialAd(AdsUsage adsUsage, Action OnSuccess, Action OnFail);
    static void PreloadRewardAd(AdsUsage adsUsage);
    static void PreloadInterstitialAd(AdsUsage adsUsage);

    // --- The newer ad system: for players who registered from its start date on. An unreadable date leaves the one before.
    static bool SetNewAdsDate(const Config_Game *config);
    static bool SetPlayerRegistrationDate(const db_ply_info *playerInfo);
    static bool UseNewAdsSystem();
    static bool CanSkipAd(); // this player and game see no ads
    static bool AdCheck_OnGameRoundComplete(int RoundNum);
    // False: refused. Without OnFail, OnComplete runs in either case.
    static bool ShowNewInterstitialAd(Action OnComplete, Action OnFail = {});
    static bool ShowNewFinishGameAd(Action OnComplete);

    // The table says which hand of the match is played; below 1 there is none.
    static inline std::function<int()> TableRound;
    static int GetCurrentRound() { return TableRound ? TableRound() : -1; }
    static std::int32_t GetPlayerID(); // -1 for nobody

    // --- Analytics events that are logged once on this device.
    static void Flurry_NAS_InterstitialAdWatched(int RoundNum);
    static void Flurry_NAS_RewardAdWatched(int RoundNum);
    static void Flurry_ExtraRewardAdWatched();
    static void Flurry_MidgameDropOut();
    static bool HasFlurryEventLogged(FlurryLogEvent type); // false the first time

    void onCreate() override;
    void onDestroy() override;
    void onQuit() override { Flurry_MidgameDropOut(); }

    // --- For the ad manager.
    void OnAdLoadFailure(Action RetryCallback, Action AbortCallback) override;
    void OnAdStartPlaying() override {}
    void OnAdClosed(Action FailureCallback, AdsUsage AdsUsageType) override;
    void OnAdCompletedClaim(Action SuccessCallback) override;

private:
    using Show = void (AdManager::*)(AdManager::Action, AdManager::Action, AdsUsage, std::int32_t, std::int32_t);
    static bool show(Show show, AdsUsage adsUsage, Action onSuccess, Action onFail);
    static bool isIdle();
    static void ResetAd();
    static bool PlayNewAd(int Round);
    static bool ShowNewRewardAds(Action OnComplete);

    static inline bool IsAdReady = false;
    static inline AdsUsage CurrentAdsUsage = AdsUsage::None; // None: no ad is running
    static inline std::map<AdsUsage, AdsUnitID> AdsUnitIDs;
    static inline std::optional<DateTime> NewAds_RegistrationDate, Player_RegistrationDate;
};
