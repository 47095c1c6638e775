// Why the shop rejects a purchase. The server sends this number as the text of the error APIError::ConditionNotClear. Players see
// the texts System_ShopCondition_-1 to System_ShopCondition_11.
#pragma once

#include <cstdint>

enum class ShopItemConditionCheckResult : std::int32_t {
    Unknown = -1, NoSuchItem, NotForSale, QuotaReached, LevelTooLow, OtherItemFirst, MoreMatchesFirst, OfferNotBegun, OfferEnded,
    NotEnoughGold, NotEnoughCoins, AlreadyOwned, TryLater
};
