// LoggingExtension: finds out which function, file and line a message comes from.
#pragma once

#include <exception>
#include <source_location>
#include <string>

class LoggingExtension {
public:
    struct StackTraceInfo {
        std::string Trace; // the call stack, with addresses for addr2line; empty on systems without this feature
        std::string Class, Method, File;
        int Line = 0, Column = 0;
        std::string Parameters, Message; // Parameters: the types, such as "(int, bool)"
        std::string ToString() const;
    };

    static void PrintCurrentFunction(const std::string &msg, std::source_location location = std::source_location::current());
    static StackTraceInfo GetStackInfo(const std::string &msg, std::source_location location = std::source_location::current());
    // Describes the line that calls this function, because exceptions do not contain the place where they were thrown.
    static StackTraceInfo GetErrorInfo(const std::exception &error, std::source_location location = std::source_location::current()) {
        return GetStackInfo(error.what(), location);
    }
};
