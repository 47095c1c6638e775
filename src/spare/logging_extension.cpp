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

std::string callsSoFar() {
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

// The compiler names a function as it was declared: "virtual void UI_Shop::Open(int, bool) const".
LoggingExtension::StackTraceInfo LoggingExtension::GetStackInfo(const std::string &msg, std::source_location place) {
    const std::string_view function = place.function_name();
    const std::size_t open = std::min(function.find('('), function.size());
    const std::string_view head = function.substr(0, open);
    const std::string_view name = head.substr(head.rfind(' ') + 1);
    const std::size_t colons = name.rfind("::");
    StackTraceInfo info;
    info.Trace = callsSoFar();
    info.Class = colons == name.npos ? "" : name.substr(0, colons);
    info.Method = colons == name.npos ? name : name.substr(colons + 2);
    info.Parameters = function.substr(open, function.rfind(')') + 1 - open);
    info.File = place.file_name();
    info.Line = static_cast<int>(place.line());
    info.Column = static_cast<int>(place.column());
    info.Message = msg;
    return info;
}

void LoggingExtension::PrintCurrentFunction(const std::string &msg, std::source_location place) {
    const StackTraceInfo info = GetStackInfo(msg, place);
    Log::info(info.Class + "." + info.Method + info.Parameters + " - " + msg);
}
