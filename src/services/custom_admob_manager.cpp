#include "services/custom_admob_manager.h"

#include "data/global_config.h"
#include "data/player_data.h"
#include "foundation/core/alt_debug.h"
#include "services/zi_dezerozov.h"

using AltDebug::Debug;

bool CustomAdmobManager::HasAds() {
    return ZIDezerozov::HasAds();
}

bool CustomAdmobManager::RequiresVideo() {
    return HasAds() && PlayerData::Share->PlayerInfo->VideoKey != 1;
}

bool CustomAdmobManager::ShowRewardedAd(Action rewardAction, Action failAction) {
    Debug::LogWarning("ZIDezerozov Reward Ad");
    return ZIDezerozov::ShowRewardAd(AdsUsage::Reward_Origin, std::move(rewardAction), std::move(failAction));
}

bool CustomAdmobManager::ShowInterstitialAd(Action action) {
    Debug::LogWarning("ZIDezerozov InterstitialAd");
    return ZIDezerozov::ShowInterStitialAd(AdsUsage::Interstitial_Origin, action, action);
}

void CustomAdmobManager::InitRewardedAd(int) {
    ZIDezerozov::PreloadRewardAd(AdsUsage::Reward_Origin);
}

void CustomAdmobManager::InitInterstitialAd(int) {
    ZIDezerozov::PreloadInterstitialAd(AdsUsage::Interstitial_Origin);
}

bool CustomAdmobManager::isAdmobOn() {
    const GlobalConfig *config = GlobalConfig::Share;
    return config && config->Config_FuncOnOff && config->Config_FuncOnOff->Admob > 0;
}

void CustomAdmobManager::SetBannerID(std::string android, std::string ios) {
    androidAdBannerUnitId = std::move(android);
    iosAdBannerUnitId = std::move(ios);
}

void CustomAdmobManager::SetInterstitialID(std::string android, std::string ios) {
    androidInterstitialUnitId = std::move(android);
    iosInterstitialUnitId = std::move(ios);
}

void CustomAdmobManager::SetRewardID(std::string android, std::string ios) {
    androidRewardUnitId = std::move(android);
    iosRewardUnitId = std::move(ios);
}

void CustomAdmobManager::SetVungleID(std::string android, std::string ios) {
    vungle_android_RewardUnitId = std::move(android);
    vungle_ios_RewardUnitId = std::move(ios);
}
