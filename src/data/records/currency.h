// The kinds of rewards and of currencies in the shop. Records contain the numbers; those of the two enums differ.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class AttachmentType : std::int32_t {
    Unknown = 0, Gold = 1, Coin = 2, Advice01 = 3, Advice02 = 4, Advice03 = 5, Advice04 = 6, Advice05 = 7, Exp = 8
};
// The number 1 is not used.
enum class CurrencyType : std::int32_t {
    Unknown = 0, Gold = 2, Coin = 3, Advice01 = 4, Advice02 = 5, Advice03 = 6, Advice04 = 7, Advice05 = 8,
    VIPDay = 9, NoAdv = 10
};
ENUM_NAMES(AttachmentType, Unknown, Gold, Coin, Advice01, Advice02, Advice03, Advice04, Advice05, Exp)
ENUM_NAMES(CurrencyType, Unknown, Gold, Coin, Advice01, Advice02, Advice03, Advice04, Advice05, VIPDay, NoAdv)
