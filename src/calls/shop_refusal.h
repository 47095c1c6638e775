// Why the shop refuses a purchase: the text of a refusal with APIError::ConditionNotClear. The player's words for each are
// the texts System_ShopCondition_-1 to 11.
#pragma once

#include <cstdint>

enum class ShopItemConditionCheckResult : std::int32_t {
    Unknown = -1, NoSuchItem, NotForSale, QuotaReached, LevelTooLow, OtherItemFirst, MoreMatchesFirst, OfferNotBegun, OfferEnded,
    NotEnoughGold, NotEnoughCoins, AlreadyOwned, TryLater
};
