// CustomNotificationManager: the interface for notifications that the device shows while the game is closed. The functions do
// nothing, because this game has no notifications.
#pragma once

#include "foundation/core/date_time.h"

#include <string>

struct NotificationObject {
    std::string title, subtitle, content;
    std::string extraData; // returned to the game when the player opens the notification
    DateTime fireTime;
    int noticationId = 0;

    TimeSpan GetTimeSpan(DateTime time) const { return fireTime - time; }
};

class CustomNotificationManager {
public:
    static void AddNotification(int /*nextMsgSec*/, const std::string & /*title*/, const std::string & /*subtitle*/, const std::string & /*content*/) {}
    static void RemoveNotification(const NotificationObject &) {}
};
