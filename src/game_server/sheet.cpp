#include "game_server/sheet.h"

#include "base/files.h"
#include "base/log.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

Sheet::Sheet(const std::string &path) : name_(path.substr(path.rfind('/') + 1)) {
    if (const auto text = Files::current().read(path))
        read(*text);
    else
        Log::error("the server's content lacks " + path);
}

Sheet::Sheet(std::string name, std::string_view text) : name_(std::move(name)) { read(text); }

void Sheet::read(std::string_view text) {
    int number = 0;
    for (const std::string &line : StringExtension::split(text, "\n")) {
        ++number;
        if (line.starts_with('#') || trimmed(line).empty())
            continue;
        std::vector<std::string> cells = StringExtension::split(line, "\t");
        for (std::string &cell : cells)
            cell = StringExtension::replaced(trimmed(cell), "\\n", "\n");
        if (columns_.empty()) {
            for (std::size_t i = 0; i < cells.size(); ++i)
                columns_[cells[i]] = i;
            continue;
        }
        Line &row = lines_.emplace_back();
        row.sheet_ = this;
        row.line_ = number;
        row.cells_ = std::move(cells);
        if (row.cells_.size() > columns_.size())
            Log::warning(row.place() + " has more cells than the table has columns");
    }
}

std::string Sheet::Line::place() const { return sheet_->name_ + ":" + std::to_string(line_); }

std::string Sheet::Line::text(std::string_view column) const {
    const auto found = sheet_->columns_.find(column);
    if (found == sheet_->columns_.end())
        Log::warning(sheet_->name_ + " has no column \"" + std::string(column) + "\"");
    return found != sheet_->columns_.end() && found->second < cells_.size() ? cells_[found->second] : std::string();
}

std::int32_t Sheet::Line::number(std::string_view column, std::int32_t fallback) const {
    const std::string cell = text(column);
    if (cell.empty())
        return fallback;
    constexpr std::int32_t kNone = -2'000'000'000;
    const std::int32_t value = StringExtension::ToInt32(cell, kNone);
    if (value != kNone)
        return value;
    Log::warning(place() + ": \"" + cell + "\" is no number");
    return fallback;
}

std::array<std::string, 4> Sheet::Line::languages() const {
    std::array<std::string, 4> texts;
    for (std::size_t i = 0; i < texts.size(); ++i)
        texts[i] = text(kLanguages[i]);
    return texts;
}
