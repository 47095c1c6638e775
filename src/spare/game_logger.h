// GameLogger: a log in files, for problems that take hours to appear. Its folder is emptied at the first use of a run; a
// file that has grown beyond the limit is followed by the next one. Called from any thread.
#pragma once

#include "foundation/core/to_text.h"

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

class GameLogger {
public:
    static inline std::uintmax_t FileSizeLimit = 1 << 20;
    static inline bool LogToConsole = true, LogToTextFile = true, InsertTimestamp = true, ClearOnStart = true;

    static GameLogger &Get(); // the shared one
    static std::string LogDir();
    static void OnOff(bool logToConsole, bool logToTextFile);
    template <class Value>
    static void Log(const Value &msg) { Get().WriteLog(toText(msg)); }

    explicit GameLogger(std::string_view tag);
    void WriteLog(std::string_view msg);
    const std::string &CurFile(); // that the next line goes to

private:
    static std::mutex &lock();
    std::string BaseFileName_, CurFile_;
    int FileIndex_ = 0;
};
