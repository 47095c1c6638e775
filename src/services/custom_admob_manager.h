// CustomAdmobManager: shows ads of the older ad system. The screens use it; ZIDezerozov does the work.
#pragma once

#include <functional>
#include <string>

class CustomAdmobManager {
public:
    using Action = std::function<void()>;

    // Returns false on devices without ads. Players then get the rewards of ads at once.
    static bool HasAds();
    static bool RequiresVideo(); // whether this player has to watch an ad before getting a reward
    // Returns false if another ad is running or ads cannot run yet. No callback is called then. The callbacks can be empty.
    static bool ShowRewardedAd(Action rewardAction, Action failAction);
    static bool ShowInterstitialAd(Action action); // does the same; the action also runs if the ad fails
    static void InitRewardedAd(int retrytime = 0); // loads an ad in advance
    static void InitInterstitialAd(int retrytime = 0);
    static void Ads_INIT() {} // does nothing: InitAdManager() starts the ads when the server's configuration has come
    static bool isAdmobOn();  // whether the server's configuration enables ads

    // The ad units of the server's configuration. They are only stored: ads are loaded with the units in ZIDezerozov.
    static void SetBannerID(std::string android, std::string ios);
    static void SetInterstitialID(std::string android, std::string ios);
    static void SetRewardID(std::string android, std::string ios);
    static void SetVungleID(std::string android, std::string ios);
    static inline std::string iosAdBannerUnitId, androidAdBannerUnitId, iosInterstitialUnitId, androidInterstitialUnitId;
    static inline std::string iosRewardUnitId, androidRewardUnitId, vungle_ios_RewardUnitId, vungle_android_RewardUnitId;
};
