// CustomNotificationManager: the place for notifications that the device shows while the game is closed. The game plans
// none: whoever asks for one is listened to, and that is all.
#pragma once

#include "foundation/core/date_time.h"

#include <string>

struct NotificationObject {
    std::string title, subtitle, content;
    std::string extraData; // handed back when it is opened
    DateTime fireTime;
    int noticationId = 0;

    TimeSpan GetTimeSpan(DateTime time) const { return fireTime - time; }
};

class CustomNotificationManager {
public:
    static void AddNotification(int /*nextMsgSec*/, const std::string & /*title*/, const std::string & /*subtitle*/, const std::string & /*content*/) {}
    static void RemoveNotification(const NotificationObject &) {}
};
