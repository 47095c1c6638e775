#include "spare/logging_extension.h"

#include "base/log.h"

#include <array>
#include <cstdlib>
#include <memory>
#include <string_view>
#if __has_include(<execinfo.h>)
#include <execinfo.h>
#endif

namespace {

// Returns the functions that are running, one in each line. The text is empty if the system cannot list them.
std::string callStack() {
    std::string trace;
#if __has_include(<execinfo.h>)
    std::array<void *, 64> calls{};
    const int count = backtrace(calls.data(), static_cast<int>(calls.size()));
    const std::unique_ptr<char *, decltype(&std::free)> names(backtrace_symbols(calls.data(), count), &std::free);
    for (int i = 0; names && i < count; ++i)
        trace += std::string(names.get()[i]) + "\n";
#endif
    return trace;
}

} // namespace

std::string LoggingExtension::StackTraceInfo::ToString() const {
    return Class + "." + Method + Parameters + " - " + Message + " @ " + File + ": " + std::to_string(Line);
}

// Splits the name that the compiler provides, for example "virtual void UI_Shop::Open(int, bool) const".
LoggingExtension::StackTraceInfo LoggingExtension::GetStackInfo(const std::string &msg, std::source_location location) {
    const std::string_view function = location.function_name();
    const std::size_t parameters = std::min(function.find('('), function.size());
    const std::string_view nameWithReturnType = function.substr(0, parameters);
    const std::string_view name = nameWithReturnType.substr(nameWithReturnType.rfind(' ') + 1);
    const std::size_t colons = name.rfind("::");
    StackTraceInfo info;
    info.Trace = callStack();
    info.Class = colons == name.npos ? "" : name.substr(0, colons);
    info.Method = colons == name.npos ? name : name.substr(colons + 2);
    info.Parameters = function.substr(parameters, function.rfind(')') + 1 - parameters);
    info.File = location.file_name();
    info.Line = static_cast<int>(location.line());
    info.Column = static_cast<int>(location.column());
    info.Message = msg;
    return info;
}

void LoggingExtension::PrintCurrentFunction(const std::string &msg, std::source_location location) {
    const StackTraceInfo info = GetStackInfo(msg, location);
    Log::info(info.Class + "." + info.Method + info.Parameters + " - " + msg);
}
