#include "base/log.h"

#include <cstdio>
#include <mutex>

namespace {

std::mutex &sinkMutex() {
    static std::mutex mutex;
    return mutex;
}

Log::Sink &currentSink() {
    static Log::Sink sink;
    return sink;
}

} // namespace

void Log::writeToStandardError(LogLevel level, std::string_view text) {
    static constexpr const char *kNames[] = {"", "warning: ", "error: "};
    std::fprintf(stderr, "%s%.*s\n", kNames[static_cast<int>(level)], static_cast<int>(text.size()), text.data());
}

void Log::write(LogLevel level, std::string_view text) {
    Sink sink;
    {
        std::lock_guard lock(sinkMutex());
        sink = currentSink();
    }
    // The sink runs without the lock, because it may write to the log itself.
    if (sink)
        sink(level, text);
    else
        writeToStandardError(level, text);
}

Log::Sink Log::setSink(Sink sink) {
    std::lock_guard lock(sinkMutex());
    std::swap(sink, currentSink());
    return sink;
}
