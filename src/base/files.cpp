#include "base/files.h"

#include "base/log.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

bool fail(const char *what, const std::string &path, const std::string &reason) {
    Log::error(std::string("cannot ") + what + " " + path + ": " + reason);
    return false;
}

bool writeAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        content.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

// A new file that nobody else writes, wherever a second writer of the same file may be. Its name replaces the path.
int openNew(std::string &path) {
    path = (fs::path(path).parent_path() / "XXXXXX").string().append(Files::kUnfinished);
    return ::mkostemps(path.data(), static_cast<int>(Files::kUnfinished.size()), O_CLOEXEC);
}

void flushFolder(const fs::path &folder) {
    const int handle = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0)
        return;
    ::fsync(handle);
    ::close(handle);
}

constexpr mode_t kOwnFile = 0600, kOwnFolder = 0700;

bool makeFolders(const fs::path &path) {
    std::error_code error;
    if (path.empty() || fs::is_directory(path, error))
        return true;
    if (path.has_relative_path() && !makeFolders(path.parent_path()))
        return false;
    return ::mkdir(path.c_str(), kOwnFolder) == 0 || (errno == EEXIST && fs::is_directory(path, error));
}

} // namespace

std::optional<std::string> Files::read(const std::string &path) const {
    std::error_code error;
    if (!fs::is_regular_file(path, error))
        return std::nullopt;
    std::ifstream in(path, std::ios::binary);
    if (!in)
        return std::nullopt;
    std::string content{std::istreambuf_iterator<char>(in), {}};
    if (in.bad())
        return std::nullopt;
    return content;
}

bool Files::write(const std::string &path, std::string_view content) {
    return replaceFile(path, content, true);
}

bool Files::writeOften(const std::string &path, std::string_view content) {
    return replaceFile(path, content, false);
}

bool Files::replaceFile(const std::string &path, std::string_view content, bool waits) {
    const fs::path folder = fs::path(path).parent_path();
    if (!folder.empty() && !createFolder(folder.string()))
        return false;
    std::string beside = path;
    const int file = openNew(beside);
    if (file < 0)
        return fail("write", path, std::strerror(errno));
    const bool written = writeAll(file, content) && (!waits || ::fsync(file) == 0);
    const int reason = errno;
    const bool closed = ::close(file) == 0;
    if (!written || !closed) {
        ::unlink(beside.c_str());
        return fail("write", path, std::strerror(written ? errno : reason));
    }
    if (::rename(beside.c_str(), path.c_str()) != 0) {
        const int renameReason = errno;
        ::unlink(beside.c_str());
        return fail("replace", path, std::strerror(renameReason));
    }
    if (waits)
        flushFolder(folder);
    return true;
}

bool Files::exists(const std::string &path) const {
    std::error_code error;
    return fs::is_regular_file(path, error);
}

bool Files::remove(const std::string &path) {
    std::error_code error;
    return fs::remove(path, error);
}

bool Files::move(const std::string &from, const std::string &to) {
    std::error_code error;
    fs::rename(from, to, error);
    return error ? fail("move", from, error.message()) : true;
}

bool Files::createFolder(const std::string &path) {
    return makeFolders(path) || fail("create the folder", path, std::strerror(errno));
}

bool Files::mayWrite(const std::string &folder) const {
    return ::access(folder.c_str(), W_OK) == 0;
}

std::uint64_t Files::bytesFree(const std::string &path) const {
    std::error_code error;
    return fs::space(path, error).available; // the highest number when it fails
}

bool Files::makePrivate(const std::string &path) {
    const int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, kOwnFile);
    if (file >= 0)
        ::close(file);
    return file >= 0 || ::chmod(path.c_str(), kOwnFile) == 0 || fail("keep to its owner", path, std::strerror(errno));
}

std::vector<std::string> Files::list(const std::string &folder) const {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (std::error_code kind; entry->is_regular_file(kind) && entry->path().extension() != kUnfinished)
            names.push_back(entry->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

std::string safeFileName(std::string name) {
    std::replace(name.begin(), name.end(), '/', '_');
    return name;
}
