// ZIDezerozov: the ad system. It stores the ad units from the server's configuration and shows one ad at a time.
//
// There are two systems of ads. The older one shows ads when screens request them through CustomAdmobManager. The newer one, for
// players who have registered recently, shows ads between the rounds of a match and at its end. This class decides who gets which.
//
// On devices without ads, requests for an ad succeed at once, and players get the rewards for free.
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

    // --- Ad units. Each time the server's configuration comes, it sets them and initialises the ad manager.
    static void SetAdsUnitID(AdsUsage Type, std::string AndroidString, std::string IOSString);
    static void InitAdManager();
    const AdsUnitID *GetAdsUnitID(AdsUsage type) const override;

    // --- One ad at a time. These functions return false, and call no callback, if another ad is running or ads cannot run yet.
    static bool ShowRewardAd(AdsUsage adsUsage, Action OnSuccess, Action OnFail);
    static bool ShowInterStitialAd(AdsUsage adsUsage, Action OnSuccess, Action OnFail);
    static void PreloadRewardAd(AdsUsage adsUsage);
    static void PreloadInterstitialAd(AdsUsage adsUsage);

    // --- The newer ad system, for players who have registered on its start date or later. The setters return false, and keep the
    // previous date, if the new date is invalid.
    static bool SetNewAdsDate(const Config_Game *config);
    static bool SetPlayerRegistrationDate(const db_ply_info *playerInfo);
    static bool UseNewAdsSystem();
    static bool CanSkipAd();                               // whether this device, player or match is exempt from the newer ads
    static bool AdCheck_OnGameRoundComplete(int RoundNum); // whether an ad is due after this round
    // Both return false, and call no callback, if the ad cannot run now. Without OnFail, OnComplete is also called after a failure.
    static bool ShowNewInterstitialAd(Action OnComplete, Action OnFail = {});
    static bool ShowNewFinishGameAd(Action OnComplete);

    // Set by the table: returns the number of the current round, from 1, or less than 1 if no match is running.
    static inline std::function<int()> TableRound;
    static int GetCurrentRound() { return TableRound ? TableRound() : -1; }
    static std::int32_t GetPlayerID(); // -1 if no player is signed in

    // --- Analytics events that are recorded only once on this device.
    static void Flurry_NAS_InterstitialAdWatched(int RoundNum);
    static void Flurry_NAS_RewardAdWatched(int RoundNum);
    static void Flurry_ExtraRewardAdWatched();
    static void Flurry_MidgameDropOut();
    static bool HasFlurryEventLogged(FlurryLogEvent type); // returns false the first time and remembers the call

    void onCreate() override;
    void onDestroy() override;
    void onQuit() override { Flurry_MidgameDropOut(); }

    // --- Called by the ad manager.
    void OnAdLoadFailure(Action RetryCallback, Action AbortCallback) override;
    void OnAdStartPlaying() override {}
    void OnAdClosed(Action FailureCallback, AdsUsage AdsUsageType) override;
    void OnAdCompletedClaim(Action SuccessCallback) override;

private:
    using ShowFunction = void (AdManager::*)(AdManager::Action, AdManager::Action, AdsUsage, std::int32_t, std::int32_t);
    static bool show(ShowFunction showAd, AdsUsage adsUsage, Action onSuccess, Action onFail);
    static bool isIdle();
    static void ResetAd();
    static bool PlayNewAd(int Round);
    static bool ShowNewRewardAds(Action OnComplete);

    static inline bool IsAdReady = false;
    static inline AdsUsage CurrentAdsUsage = AdsUsage::None; // None: no ad is running
    static inline std::map<AdsUsage, AdsUnitID> AdsUnitIDs;
    static inline std::optional<DateTime> NewAds_RegistrationDate, Player_RegistrationDate;
};
