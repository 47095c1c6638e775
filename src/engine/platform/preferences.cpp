#include "engine/platform/preferences.h"

#include "base/files.h"

#include <charconv>

namespace {

// One line a value: key, tab, value; line ends, tabs and backslashes inside are written as escapes.
std::string escaped(std::string_view text) {
    std::string result;
    for (const char c : text) {
        const char *const escape = c == '\n' ? "\\n" : c == '\t' ? "\\t" : c == '\\' ? "\\\\" : nullptr;
        escape ? result += escape : result += c;
    }
    return result;
}

std::string plain(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size())
            result += text[i];
        else if (const char next = text[++i]; next == 'n' || next == 't')
            result += next == 'n' ? '\n' : '\t';
        else
            result += next;
    }
    return result;
}

template <class Number>
Number parsed(const std::string &text, Number otherwise) {
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

} // namespace

int Preferences::read(const std::string &text, int otherwise) {
    return parsed(text, otherwise);
}

float Preferences::read(const std::string &text, float otherwise) {
    return parsed(text, otherwise);
}

std::string Preferences::written(int value) {
    return std::to_string(value);
}

std::string Preferences::written(float value) {
    char buffer[32];
    return std::string(buffer, std::to_chars(buffer, buffer + sizeof(buffer), value).ptr);
}

Preferences::Preferences(std::string path) : path_(std::move(path)) {
    readAnew();
}

void Preferences::readAnew() {
    values_.clear();
    unwritten_ = false;
    const std::string content = Files::current().read(path_).value_or("");
    std::string_view lines = content;
    while (!lines.empty()) {
        const std::size_t end = lines.find('\n');
        const std::string_view line = lines.substr(0, end);
        if (const std::size_t tab = line.find('\t'); tab != line.npos)
            values_[plain(line.substr(0, tab))] = plain(line.substr(tab + 1));
        lines.remove_prefix(end == lines.npos ? lines.size() : end + 1);
    }
}

int Preferences::number(std::string_view key, int otherwise) const {
    const auto found = values_.find(key);
    return found == values_.end() ? otherwise : read(found->second, otherwise);
}

float Preferences::fraction(std::string_view key, float otherwise) const {
    const auto found = values_.find(key);
    return found == values_.end() ? otherwise : read(found->second, otherwise);
}

std::string Preferences::text(std::string_view key, std::string_view otherwise) const {
    const auto found = values_.find(key);
    return found == values_.end() ? std::string(otherwise) : found->second;
}

void Preferences::set(std::string_view key, int value) {
    store(key, written(value));
}

void Preferences::set(std::string_view key, float value) {
    store(key, written(value));
}

void Preferences::set(std::string_view key, std::string_view value) {
    store(key, std::string(value));
}

void Preferences::store(std::string_view key, std::string value) {
    const auto [stored, isNew] = values_.try_emplace(std::string(key));
    if (!isNew && !unwritten_ && stored->second == value)
        return; // spares the device's storage
    stored->second = std::move(value);
    unwritten_ = !write();
}

void Preferences::remove(std::string_view key) {
    if (const auto found = values_.find(key); found != values_.end()) {
        values_.erase(found);
        unwritten_ = !write();
    }
}

bool Preferences::write() const {
    if (path_.empty())
        return true;
    std::string content;
    for (const auto &[key, value] : values_)
        content += escaped(key) + '\t' + escaped(value) + '\n';
    return Files::current().writeOften(path_, content);
}
