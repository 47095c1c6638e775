// What the player's data hands to the outside services as it arrives: ad units, pages, and when the player registered.
// The services register themselves; without them it goes nowhere.
#pragma once

#include "base/enum_names.h"

#include <cstdint>
#include <string>

struct db_ply_info;

// An advertisement's slot: those of the older ad system, and those of the newer one.
enum class AdsUsage : std::int32_t {
    None = 0, Interstitial_Origin = 1, Reward_Origin = 2, Interstitial_New = 10, Reward_New = 11
};
ENUM_NAMES(AdsUsage, None, Interstitial_Origin, Reward_Origin, Interstitial_New, Reward_New)

class OutsideServices {
public:
    virtual ~OutsideServices() = default;
    static inline OutsideServices *Share = nullptr;

    virtual void SetBannerID(const std::string &android, const std::string &ios) = 0;
    virtual void SetInterstitialID(const std::string &android, const std::string &ios) = 0;
    virtual void SetRewardID(const std::string &android, const std::string &ios) = 0;
    virtual void SetAdsUnitID(AdsUsage slot, const std::string &android, const std::string &ios) = 0;
    virtual void InitAdManager() = 0; // with the units set before
    virtual void SetVungleID(const std::string &android, const std::string &ios) = 0;
    virtual void SetURL(const std::string &zh_tw, const std::string &en) = 0; // the news pages

    virtual void SetPlayerRegistrationDate(const db_ply_info &profile) = 0;
};
