// Words and pictures that stand for currencies, rewards and rule variants, and the server's time stamps.
#pragma once

#include "data/records/currency.h"
#include "foundation/core/date_time.h"
#include "rules/tile.h"

#include <string>
#include <string_view>

class CommonVariable {
public:
    // The server refreshes its rankings in the first seconds of each hour: requests wait for the end of that.
    static constexpr int ServerDataRefeshMinute = 0, ServerDataRefeshSecond = 20;
    static constexpr int MJ_TYPE_NONE = -1, GameMode_NONE = -1, GameModeType_NONE = -1;
    static constexpr std::string_view DateFormat = "yyyy/MM/dd HH:mm:ss";
    static DateTime MaxUpdateTimeStamp() { return DateTime(2050, 12, 30, 23, 59, 59); }

    static std::string GetMjtypeDisplaySLKey(MJ_TYPE type); // the key of its name
    // Empty for what has no picture.
    static std::string GetItemSpriteNameWithCurrency(CurrencyType type);
    static std::string GetItemSpriteNameWithAttachment(AttachmentType type);
    static std::string GetPortraitSpriteName(std::int32_t player); // the same for everybody who sees him

    static std::string GetAttachmentUnit(AttachmentType type, int amount);   // "30 coins"
    static std::string GetShopItemUnitShort(CurrencyType type, int amount);  // "x 30"
    static std::string GetShopItemUnitLong(CurrencyType type, int amount);   // " 30 coins", with the leading space
    static std::string GetShopItemUnitName(CurrencyType type);

    // A row's time comes as the seconds from that moment to MaxUpdateTimeStamp.
    static DateTime TimeStampConverter(int lastupdatetime) {
        return MaxUpdateTimeStamp() - std::chrono::seconds(lastupdatetime);
    }
};
