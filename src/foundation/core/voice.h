// What a seat calls out when it claims a tile or wins. The rules choose the call, and the sound manager plays it.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class SexEnum : std::int32_t { Male, Female };
ENUM_NAMES(SexEnum, Male, Female)
enum class VOICE : std::int32_t {
    chi, chipai, pon, ponpai, kan, kanopen, kanhidden, ron, ronbig, tsumo, reach, ding
};
