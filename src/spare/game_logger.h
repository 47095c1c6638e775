// GameLogger: writes a log into files, for problems that appear only after hours. At the first use, it deletes the files of the
// previous run. When a file exceeds FileSizeLimit, the log continues in another one. Log(), WriteLog() and OnOff() can be
// called on any thread.
#pragma once

#include "foundation/core/to_text.h"

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

class GameLogger {
public:
    static inline std::uintmax_t FileSizeLimit = 1 << 20; // in bytes
    static inline bool LogToConsole = true, LogToTextFile = true, InsertTimestamp = true, ClearOnStart = true;

    static GameLogger &Get(); // the logger that Log() uses
    static std::string LogDir();
    static void OnOff(bool logToConsole, bool logToTextFile);
    template <class Value>
    static void Log(const Value &msg) { Get().WriteLog(toText(msg)); }

    explicit GameLogger(std::string_view tag);
    void WriteLog(std::string_view msg);
    const std::string &CurFile(); // the file for the next line

private:
    static std::mutex &lock();
    std::string BaseFileName_, CurFile_;
    int FileIndex_ = 0;
};
