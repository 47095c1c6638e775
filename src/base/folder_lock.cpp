#include "base/folder_lock.h"

#include "base/log.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

std::string withOneSlash(std::string folder) {
    while (folder.ends_with('/'))
        folder.pop_back();
    return folder + "/";
}

// Removes the temporary files that a killed program has left in the folder and in its direct subfolders.
void removeTemporaryFiles(const std::string &folder) {
    std::error_code error;
    std::vector<fs::path> found;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        if (entry.depth() > 0)
            entry.disable_recursion_pending();
        if (entry->path().extension() == Files::kTemporaryExtension)
            found.push_back(entry->path());
    }
    for (const fs::path &file : found)
        fs::remove(file, error);
}

} // namespace

// Reserves the player's folder by locking a file in it. If another copy of the game has the lock, `readOnlyFiles_` replaces the
// object through which this copy accesses files, and rejects all changes in the folder.
FolderLock::FolderLock(const std::string &folder) : folder_(withOneSlash(folder)), readOnlyFiles_(folder_) {
    current_ = this;
    if (!Files::current().createFolder(folder))
        return;
    lockFile_ = ::open((folder_ + ".in_use").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    tryLock();
    if (isTakenByOther_) {
        Log::warning("another copy of the game uses " + folder + ", so this copy does not save anything there");
        previousFiles_ = Files::setCurrent(&readOnlyFiles_);
    }
}

// The system releases the lock when the process ends, even after a crash. Errors other than EWOULDBLOCK count as a success,
// because some file systems do not support locks.
void FolderLock::tryLock() {
    isTakenByOther_ = lockFile_ >= 0 && ::flock(lockFile_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (!isTakenByOther_)
        removeTemporaryFiles(folder_);
}

bool FolderLock::tryAcquire() {
    if (!isTakenByOther_)
        return true;
    tryLock();
    if (!isTakenByOther_)
        Files::setCurrent(previousFiles_);
    return !isTakenByOther_;
}

FolderLock::~FolderLock() {
    if (current_ == this)
        current_ = nullptr;
    if (isTakenByOther_)
        Files::setCurrent(previousFiles_);
    if (lockFile_ >= 0)
        ::close(lockFile_);
}
