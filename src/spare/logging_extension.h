// LoggingExtension: says in the log where in the program something happened.
#pragma once

#include <exception>
#include <source_location>
#include <string>

class LoggingExtension {
public:
    struct StackTraceInfo {
        std::string Trace; // the calls that led there, as addr2line reads them; empty where the system does not tell
        std::string Class, Method, File;
        int Line = 0, Column = 0;
        std::string Parameters, Message; // "(int, bool)"
        std::string ToString() const;
    };

    static void PrintCurrentFunction(const std::string &msg, std::source_location place = std::source_location::current());
    static StackTraceInfo GetStackInfo(const std::string &msg, std::source_location place = std::source_location::current());
    // Where it was caught: an exception does not tell where it was thrown.
    static StackTraceInfo GetErrorInfo(const std::exception &error, std::source_location place = std::source_location::current()) {
        return GetStackInfo(error.what(), place);
    }
};
