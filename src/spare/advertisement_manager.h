// AdvertisementManager: the oldest ad system. It shows no ads, but opens the loading box for as long as an ad would take. The
// screens use CustomAdmobManager instead.
#pragma once

#include "base/enum_names.h"
#include "engine/scene/shared_instance.h"
#include "foundation/core/date_time.h"

#include <functional>

enum class AdvertisementType : std::int32_t { None = 0, Admob = 1, TarnixAd = 2 };
ENUM_NAMES(AdvertisementType, None, Admob, TarnixAd)
enum class AdsShowResult : std::int32_t { Failed = 0, Skipped = 1, Finished = 2, NotSpport = 3 };
ENUM_NAMES(AdsShowResult, Failed, Skipped, Finished, NotSpport)

class AdvertisementManager : public Component {
public:
    static SharedInstance<AdvertisementManager> Share;

    AdvertisementType AdType = AdvertisementType::None;
    std::function<void(AdsShowResult)> ResultCallback; // called once, then cleared
    int RetryLimit = 0;
    int AdmobShowSecondNormal = 5, AdmobShowSecondReward = 10; // how long a normal and a rewarded ad take

    void Init(bool incentive);
    bool IsAdvEable() const; // whether ads are enabled
    static AdvertisementType RandomAdType();
    void ShowAd(int retry, bool incentive);
    void ShowAdReward(int retry);
    void HandleShowResult(AdsShowResult result);
    void HandleShowResult_Admob();
    TimeSpan GetAdmobShowedTimeSpan() const { return DateTimeWithZoneHK::Now() - TimeBeforeDisplay; }

    void onCreate() override { Share.registerFirst(*this); }
    void onFrame() override;

private:
    void startAd(int retry, bool isReward);
    Task ShowAdmob();

    int AdmobShowSecond = 10; // how long the current ad takes
    bool isreward = false, displayAdmob = false;
    DateTime TimeBeforeDisplay{1993, 1, 1}; // when the current ad began
};

// Empty components, so that scenes that still name these former ad systems can be loaded.
class Request_Admob_Pellum : public Component {};
class CustomVungleAdmobManager : public Component {};
class CustomTarnixAdsManager : public Component {};
