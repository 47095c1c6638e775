// Period: what a ranking of hands runs over, with the number that records and the server carry.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class Period : std::int32_t { Day = 1, Week = 2, Month = 3 };
ENUM_NAMES(Period, Day, Week, Month)
