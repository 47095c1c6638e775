// ExternalServices: the interface through which the data module configures the advertisement services and the news page. The
// services module implements it and sets Share. Share is nullptr in programs without these services.
#pragma once

#include "base/enum_names.h"

#include <cstdint>
#include <string>

struct db_ply_info;

// The kinds of advertisements: "Origin" belongs to the older ad system, "New" to the newer one.
enum class AdsUsage : std::int32_t {
    None = 0, Interstitial_Origin = 1, Reward_Origin = 2, Interstitial_New = 10, Reward_New = 11
};
ENUM_NAMES(AdsUsage, None, Interstitial_Origin, Reward_Origin, Interstitial_New, Reward_New)

class ExternalServices {
public:
    virtual ~ExternalServices() = default;
    static inline ExternalServices *Share = nullptr;

    // The first three only store ids. SetAdsUnitID sets the id with which a kind of ad is loaded.
    virtual void SetBannerID(const std::string &android, const std::string &ios) = 0;
    virtual void SetInterstitialID(const std::string &android, const std::string &ios) = 0;
    virtual void SetRewardID(const std::string &android, const std::string &ios) = 0;
    virtual void SetAdsUnitID(AdsUsage slot, const std::string &android, const std::string &ios) = 0;
    virtual void InitAdManager() = 0; // call after the units have been set
    virtual void SetVungleID(const std::string &android, const std::string &ios) = 0;
    virtual void SetURL(const std::string &zh_tw, const std::string &en) = 0; // the news pages

    virtual void SetPlayerRegistrationDate(const db_ply_info &profile) = 0;
};
