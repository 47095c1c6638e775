#include "spare/file_extension.h"

namespace fs = std::filesystem;

namespace {

std::string absoluteName(const fs::path &path) {
    const std::string name = fs::weakly_canonical(fs::absolute(path)).string();
    return name.ends_with('/') ? name.substr(0, name.size() - 1) : name;
}

// Copies a folder with its subfolders. `predicate` selects the files to copy; without it, all files are copied.
void copyFolder(const fs::path &source, const fs::path &target, const FileExtension::Predicate &predicate) {
    fs::create_directories(target);
    for (const fs::directory_entry &entry : fs::directory_iterator(source)) {
        const fs::path copy = target / entry.path().filename();
        if (entry.is_symlink())
            continue;
        if (entry.is_directory())
            copyFolder(entry.path(), copy, predicate);
        else if (entry.is_regular_file() && (!predicate || predicate(entry.path())))
            fs::copy_file(entry.path(), copy, fs::copy_options::overwrite_existing);
    }
}

} // namespace

void FileExtension::RemoveAllEmptySubDirectories(const Path &path) {
    std::vector<Path> folders;
    for (const fs::directory_entry &entry : fs::directory_iterator(path))
        if (entry.is_directory() && !entry.is_symlink())
            folders.push_back(entry.path());
    for (const Path &folder : folders) {
        RemoveAllEmptySubDirectories(folder);
        if (fs::is_empty(folder))
            fs::remove(folder);
    }
}

bool FileExtension::CopyAll(const Path &source, const Path &target, const Predicate &predicate) {
    if (RelativePath(target, source))
        return false;
    copyFolder(source, target, predicate);
    return true;
}

std::vector<FileExtension::Path> FileExtension::GetAllFiles(const Path &source, const Predicate &predicate) {
    std::vector<Path> files;
    for (const fs::directory_entry &entry : fs::recursive_directory_iterator(source))
        if (entry.is_regular_file() && !entry.is_symlink() && (!predicate || predicate(entry.path())))
            files.push_back(entry.path());
    return files;
}

std::optional<std::string> FileExtension::RelativePath(const Path &path, const Path &parent) {
    const std::string name = absoluteName(path), start = absoluteName(parent);
    if (name != start && !name.starts_with(start + "/"))
        return std::nullopt;
    return name.substr(start.size());
}
