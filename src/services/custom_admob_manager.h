// CustomAdmobManager: the door through which screens ask for an ad of the older system. It only knows which slot is meant;
// everything else is ZIDezerozov's.
#pragma once

#include <functional>
#include <string>

class CustomAdmobManager {
public:
    using Action = std::function<void()>;

    // Whether there is anything to watch. Where there is not, what a rewarded ad would earn is given at once, and an offer
    // that consists of the ad alone is left out.
    static bool HasAds();
    static bool AsksForVideo(); // of this player, before a reward
    // False: another ad is running, or none can run yet, and neither callback will run. The callbacks may be missing.
    static bool ShowRewardedAd(Action rewardAction, Action failAction);
    static bool ShowInterstitialAd(Action action); // it runs also when nothing could be shown
    static void InitRewardedAd(int retrytime = 0);     // loads one ahead
    static void InitInterstitialAd(int retrytime = 0);
    static void Ads_INIT() {} // the configuration starts the ads
    static bool isAdmobOn();  // the server's switch

    // The units as the configuration names them. Ads are loaded by those that ZIDezerozov holds.
    static void SetBannerID(std::string android, std::string ios);
    static void SetInterstitialID(std::string android, std::string ios);
    static void SetRewardID(std::string android, std::string ios);
    static void SetVungleID(std::string android, std::string ios);
    static inline std::string iosAdBannerUnitId, androidAdBannerUnitId, iosInterstitialUnitId, androidInterstitialUnitId;
    static inline std::string iosRewardUnitId, androidRewardUnitId, vungle_ios_RewardUnitId, vungle_android_RewardUnitId;
};
