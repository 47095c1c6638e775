// Dates and times as players see them. All languages use the same order, year first, which cannot be misread.
#pragma once

#include "engine/platform/localisation.h"
#include "foundation/core/date_time.h"

inline std::string dateText(DateTime time) { return time.toText("yyyy/MM/dd"); }

// Takes a time in Hong Kong, like those of all events and offers, and names the time zone in languages whose players live in others.
inline std::string dateTimeText(DateTime time) { return localised("System_Time_In_Hong_Kong", {{"{T}", time.toText("yyyy/MM/dd HH:mm")}}); }
