// What an operator's files may hold, column by column and setting by setting.
#pragma once

#include "game_server/sheet.h"

namespace columns {

extern const Columns missions, missionTexts, seasons, tournaments, messages, specialEvents, shop, shopTexts, mails, gifts, kings;
Columns settings(const std::string &folder); // pages lie in the folder

} // namespace columns
