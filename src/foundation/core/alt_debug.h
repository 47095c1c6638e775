// The debug log, for all threads. `Log` and `LogWarning` write only if `Enable` is set, which is off by default; errors are always
// written. Pass the parts of a message as separate arguments, as in AltDebug::Debug::Log("Play Data Load():: ", id): then they
// are not converted to text while the log is off.
#pragma once

#include "base/log.h"
#include "foundation/core/to_text.h"

#include <atomic>

namespace AltDebug {

class Debug {
public:
    static inline std::atomic<bool> Enable = false;

    template <class... Parts>
    static void Log(const Parts &...parts) {
        if (Enable)
            write(LogLevel::Info, parts...);
    }
    template <class... Parts>
    static void LogWarning(const Parts &...parts) {
        if (Enable)
            write(LogLevel::Warning, parts...);
    }
    template <class... Parts>
    static void LogError(const Parts &...parts) { write(LogLevel::Error, parts...); }

private:
    template <class... Parts>
    static void write(LogLevel level, const Parts &...parts) {
        ::Log::write(level, (std::string() + ... + toText(parts)));
    }
};

} // namespace AltDebug
