#include "spare/game_logger.h"

#include "base/files.h"
#include "foundation/core/date_time.h"
#include "foundation/core/project_path.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

std::mutex &GameLogger::lock() {
    static std::mutex mutex;
    return mutex;
}

GameLogger &GameLogger::Get() {
    static GameLogger shared = [] {
        for (const std::string &old : ClearOnStart ? Files::current().list(LogDir()) : std::vector<std::string>())
            Files::current().remove(LogDir() + "/" + old);
        return GameLogger("Log");
    }();
    return shared;
}

std::string GameLogger::LogDir() {
    const std::string folder = ProjectPath::GetPersistentDataPath("Log");
    Files::current().createFolder(folder);
    return folder;
}

void GameLogger::OnOff(bool logToConsole, bool logToTextFile) {
    const std::lock_guard guard(lock());
    LogToConsole = logToConsole;
    LogToTextFile = logToTextFile;
}

GameLogger::GameLogger(std::string_view tag) : BaseFileName_(std::string(tag) + "_" + DateTimeWithZoneHK::Now().toText("yyyyMMdd_HHmmss")) {}

const std::string &GameLogger::CurFile() {
    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(CurFile_, missing);
    if (!missing && size > FileSizeLimit)
        ++FileIndex_;
    return CurFile_ = LogDir() + "/" + BaseFileName_ + "_" + std::to_string(FileIndex_) + ".txt";
}

void GameLogger::WriteLog(std::string_view msg) {
    const std::lock_guard guard(lock());
    const std::string line = (InsertTimestamp ? DateTimeWithZoneHK::Now().toText("yyyy/MM/dd HH:mm:ss fff --- ") : "") + std::string(msg) + "\n";
    if (LogToConsole)
        std::fputs(line.c_str(), stdout);
    if (LogToTextFile && !(std::ofstream(CurFile(), std::ios::app | std::ios::binary) << line).flush())
        std::puts(("cannot write " + CurFile_).c_str());
}
