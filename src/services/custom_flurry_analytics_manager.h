// CustomFlurryAnalyticsManager: records analytics events. Events are named after the members of FlurryLogEvent; the start of a
// match is named after its variant. If the server's configuration disables analytics, only the ad events at the end of this
// class are recorded.
#pragma once

#include "foundation/ui/player_settings.h"
#include "services/analytics_service.h"

class CustomFlurryAnalyticsManager {
public:
    using Parameters = AnalyticsService::Parameters;

    static bool isFlurryOn();
    static std::string apiKey(); // from the build settings
    static void startSession(const std::string &apiKey, bool enableLogging);

    static void logEvent(const std::string &eventName, bool isTimed = false);
    static void logEvent(FlurryLogEvent event, bool isTimed = false) { logEvent(std::string(enumName(event)), isTimed); }
    static void logEvent(const std::string &eventName, const Parameters &parameters, bool isTimed = false);
    static void endTimedEvent(const std::string &eventName, const Parameters &parameters = {});
    static void endTimedEvent(FlurryLogEvent event) { endTimedEvent(std::string(enumName(event))); }
    static void logOnce(FlurryLogEvent event); // only the first time on this device

    static void setUserID(const std::string &userId);
    static void setAge(int age);
    static void setGender(int gender);

    // --- Ad events. The caller makes sure that each one is recorded only once.
    static void OnNewAdsSystem_First3RoundClearIntersitialAdWatched(int RoundNum);
    static void OnNewAdsSystem_FirstRewardAdWatch(int RoundNum);
    static void OnApplicationQuit_GameDropOutEvent(int RoundNum);
    static void OnExtraRewardAd_FirstTime();
};
