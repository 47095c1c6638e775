// Days and moments as players read them: the same form in all languages, which nobody takes for another day.
#pragma once

#include "foundation/core/date_time.h"

inline std::string shownDay(DateTime time) { return time.toText("yyyy/MM/dd"); }
inline std::string shownTime(DateTime time) { return time.toText("yyyy/MM/dd HH:mm"); }
