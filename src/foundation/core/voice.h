// The spoken calls of a seat: the rules choose them, the sound service plays them.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class SexEnum : std::int32_t { Male, Female };
ENUM_NAMES(SexEnum, Male, Female)
enum class VOICE : std::int32_t {
    chi, chipai, pon, ponpai, kan, kanopen, kanhidden, ron, ronbig, tsumo, reach, ding
};
