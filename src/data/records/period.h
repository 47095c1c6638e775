// Period: the time span that a ranking of winning hands covers. Records and server requests contain the numbers.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

enum class Period : std::int32_t { Day = 1, Week = 2, Month = 3 };
ENUM_NAMES(Period, Day, Week, Month)
