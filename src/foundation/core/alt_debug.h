// The debug log. `Log` and `LogWarning` write only while `Enable` is set, which no build does by itself;
// errors are always written. Called from every thread. A call may hand over the parts of its line instead
// of a ready text: AltDebug::Debug::Log("Play Data Load():: ", id); then a silent log costs nothing.
#pragma once

#include "base/log.h"
#include "foundation/core/text_form.h"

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
        ::Log::write(level, (std::string() + ... + textForm(parts)));
    }
};

} // namespace AltDebug
