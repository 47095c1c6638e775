// The program's log: three levels, called from any thread. Lines go to standard error unless a test
// or the on-screen log takes them. No secret (password, session, save text) may be handed to it.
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
    static void writeToStandardError(LogLevel level, std::string_view text); // also where a sink hands its lines on

    // Replaces where the lines go and returns the sink that was there; none stands for standard error.
    static Sink setSink(Sink sink);
};
