// Dates as players see them. All languages use the same order, year first, which cannot be misread.
#pragma once

#include "foundation/core/date_time.h"

inline std::string dateText(DateTime time) { return time.toText("yyyy/MM/dd"); }
inline std::string dateTimeText(DateTime time) { return time.toText("yyyy/MM/dd HH:mm"); }
