// The program's log, with three levels, for all threads. Lines go to standard error unless a sink is set, as tests and the
// on-screen log do. Never log secrets, such as passwords, session keys or the content of saves.
#pragma once

#include <functional>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

class Log {
public:
    using Sink = std::function<void(LogLevel, std::string_view)>;

    static void info(std::string_view text) { write(LogLevel::Info, text); }
    static void warning(std::string_view text) { write(LogLevel::Warning, text); }
    static void error(std::string_view text) { write(LogLevel::Error, text); }
    static void write(LogLevel level, std::string_view text);
    static void writeToStandardError(LogLevel level, std::string_view text); // a sink may call this, too

    // Returns the previous sink. An empty sink means standard error.
    static Sink setSink(Sink sink);
};
