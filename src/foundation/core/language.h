// The interface languages, as settings store them: traditional and simplified Chinese, English, Japanese.
// The last two have no texts and nothing selects them.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class LanguageEnum : std::int32_t { TW, CN, EN, JP, AD, AV };
ENUM_NAMES(LanguageEnum, TW, CN, EN, JP, AD, AV)
