// The languages of the user interface, with the numbers that settings store: traditional and simplified Chinese, English and
// Japanese. AD and AV have no texts and cannot be selected.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class LanguageEnum : std::int32_t { TW, CN, EN, JP, AD, AV };
ENUM_NAMES(LanguageEnum, TW, CN, EN, JP, AD, AV)
