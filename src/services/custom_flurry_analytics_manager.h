// CustomFlurryAnalyticsManager: the game's only door to the analytics service. Events have the names of FlurryLogEvent's
// members, or a rule variant's at the start of a game. While the server's switch is off nothing is recorded, but for the
// first-time events of the ads.
#pragma once

#include "foundation/ui/player_settings.h"
#include "services/analytics_service.h"

class CustomFlurryAnalyticsManager {
public:
    using Parameters = AnalyticsService::Parameters;

    static bool isFlurryOn();
    static std::string apiKey(); // of the build
    static void startSession(const std::string &apiKey, bool enableLogging);

    static void logEvent(const std::string &eventName, bool isTimed = false);
    static void logEvent(FlurryLogEvent event, bool isTimed = false) { logEvent(std::string(enumName(event)), isTimed); }
    static void logEvent(const std::string &eventName, const Parameters &parameters, bool isTimed = false);
    static void endTimedEvent(const std::string &eventName, const Parameters &parameters = {});
    static void endTimedEvent(FlurryLogEvent event) { endTimedEvent(std::string(enumName(event))); }
    static void logOnce(FlurryLogEvent event); // the first time on this device

    static void setUserID(const std::string &userId);
    static void setAge(int age);
    static void setGender(int gender);

    // --- First-time events of the ads.
    static void OnNewAdsSystem_First3RoundClearIntersitialAdWatched(int RoundNum);
    static void OnNewAdsSystem_FirstRewardAdWatch(int RoundNum);
    static void OnApplicationQuit_GameDropOutEvent(int RoundNum);
    static void OnExtraRewardAd_FirstTime();
};
