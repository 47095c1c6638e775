#include "base/files.h"

#include "base/log.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

bool fail(const char *action, const std::string &path, const std::string &reason) {
    Log::error(std::string("cannot ") + action + " " + path + ": " + reason);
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

// Creates a temporary file with a unique name, so that several writers of one file do not disturb each other. Returns its
// descriptor, or -1.
int createTemporaryFile(const fs::path &folder, std::string &temporaryPath) {
    temporaryPath = (folder / "XXXXXX").string().append(Files::kTemporaryExtension);
    return ::mkostemps(temporaryPath.data(), static_cast<int>(Files::kTemporaryExtension.size()), O_CLOEXEC);
}

// Writes a folder's entries to the disk: otherwise a power failure could undo the renaming of a file.
void flushFolder(const fs::path &folder) {
    const int handle = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0)
        return;
    ::fsync(handle);
    ::close(handle);
}

constexpr mode_t kPrivateFile = 0600, kPrivateFolder = 0700;

bool createFolders(const fs::path &path) {
    std::error_code error;
    if (path.empty() || fs::is_directory(path, error))
        return true;
    if (path.has_relative_path() && !createFolders(path.parent_path()))
        return false;
    return ::mkdir(path.c_str(), kPrivateFolder) == 0 || (errno == EEXIST && fs::is_directory(path, error));
}

} // namespace

std::optional<std::string> Files::read(const std::string &path) const {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(path, error);
    if (error || !fs::is_regular_file(path, error))
        return std::nullopt;
    std::ifstream in(path, std::ios::binary);
    if (!in)
        return std::nullopt;
    std::string content;
    content.reserve(size);
    for (std::array<char, 16'384> block; in;) {
        in.read(block.data(), block.size());
        content.append(block.data(), static_cast<std::size_t>(in.gcount()));
    }
    return in.bad() ? std::nullopt : std::optional(std::move(content));
}

bool Files::write(const std::string &path, std::string_view content) {
    return replaceFile(path, content, true);
}

bool Files::writeWithoutSync(const std::string &path, std::string_view content) {
    return replaceFile(path, content, false);
}

// Writes a temporary file and renames it over the old one, so that the file never has only a part of its new content. errno is
// copied after each error, because closing or deleting the temporary file can change it.
bool Files::replaceFile(const std::string &path, std::string_view content, bool waitForDisk) {
    const fs::path folder = fs::path(path).parent_path();
    if (!folder.empty() && !createFolder(folder.string()))
        return false;
    std::string temporaryPath;
    const int file = createTemporaryFile(folder, temporaryPath);
    if (file < 0)
        return fail("write", path, std::strerror(errno));
    const bool isWritten = writeAll(file, content) && (!waitForDisk || ::fsync(file) == 0);
    const int writeError = errno;
    const bool isClosed = ::close(file) == 0;
    if (!isWritten || !isClosed) {
        const int error = isWritten ? errno : writeError;
        ::unlink(temporaryPath.c_str());
        return fail("write", path, std::strerror(error));
    }
    if (::rename(temporaryPath.c_str(), path.c_str()) != 0) {
        const int renameError = errno;
        ::unlink(temporaryPath.c_str());
        return fail("replace", path, std::strerror(renameError));
    }
    if (waitForDisk)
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
    return createFolders(path) || fail("create the folder", path, std::strerror(errno));
}

bool Files::isWritable(const std::string &folder) const {
    return ::access(folder.c_str(), W_OK) == 0;
}

std::uint64_t Files::availableBytes(const std::string &path) const {
    std::error_code error;
    return fs::space(path, error).available; // the highest number if the call fails
}

bool Files::restrictToOwner(const std::string &path) {
    const int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, kPrivateFile);
    if (file >= 0)
        ::close(file);
    return file >= 0 || ::chmod(path.c_str(), kPrivateFile) == 0 || fail("restrict access to", path, std::strerror(errno));
}

std::vector<std::string> Files::list(const std::string &folder) const {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (std::error_code ignored; entry->is_regular_file(ignored) && entry->path().extension() != kTemporaryExtension)
            names.push_back(entry->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

std::string safeFileName(std::string name) {
    std::replace(name.begin(), name.end(), '/', '_');
    return name;
}
