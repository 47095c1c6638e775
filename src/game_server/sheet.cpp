#include "game_server/sheet.h"

#include "base/files.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <charconv>
#include <regex>

namespace {

std::string placed(const std::string &path, int line, const std::string &slip) {
    return path + ":" + std::to_string(line) + ": " + slip;
}

constexpr const char *kHead = "expected the columns' names", *kSetting = "expected name = value";

struct TextLine {
    int number = 0;
    std::string text;
};

// Without remarks and empty lines. Nobody writes a file of nothing else: its first line has been lost.
std::vector<TextLine> linesOf(const std::string &path, const std::string &first, Slips &slips) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    const auto text = Files::current().read(path);
    if (!text) {
        slips.push_back(path + " cannot be read");
        return {};
    }
    std::vector<TextLine> lines;
    const std::size_t toldBefore = slips.size();
    int number = 0;
    for (std::string &line : StringExtension::split(*text, {"\r\n", "\n", "\r"})) {
        if (++number == 1 && line.starts_with(kByteOrderMark))
            line.erase(0, kByteOrderMark.size());
        if (validUtf8(line) != line)
            slips.push_back(placed(path, number, "this is no text in UTF-8"));
        else if (!line.starts_with('#') && !trimmed(line).empty())
            lines.push_back({number, std::move(line)});
    }
    if (lines.empty() && slips.size() == toldBefore)
        slips.push_back(placed(path, number, "there is nothing, " + first));
    return lines;
}

const Column *columnNamed(const Columns &columns, std::string_view name) {
    const auto found = std::find_if(columns.begin(), columns.end(), [=](const Column &column) { return column.name == name; });
    return found == columns.end() ? nullptr : &*found;
}

// Puts the cell into the form that the server keeps. Returns the slip; none.
std::string readCell(const Column &column, std::string &cell) {
    if (cell.empty())
        return column.cell.mayBeEmpty ? "" : column.name + " is empty, expected " + column.cell.expected;
    const auto kept = column.cell.read(cell);
    if (!kept)
        return column.name + " is \"" + cell + "\", expected " + column.cell.expected;
    cell = *kept;
    return {};
}

} // namespace

Cell Cell::orElse(const std::string &other) const {
    Cell wider = *this;
    wider.expected += " or " + other;
    wider.read = [read = read, other](const std::string &text) { return text == other ? std::optional(text) : read(text); };
    return wider;
}

Cell Cell::orNothing() const {
    Cell wider = *this;
    wider.expected += " or nothing";
    wider.mayBeEmpty = true;
    return wider;
}

Cell Cell::number(std::int32_t least, std::int32_t most) {
    return {"a whole number from " + std::to_string(least) + " to " + std::to_string(most),
            [=](const std::string &text) -> std::optional<std::string> {
                std::int32_t number = 0;
                const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
                const bool fits = error == std::errc() && end == text.data() + text.size() && number >= least && number <= most;
                return fits ? std::optional(text) : std::nullopt;
            }};
}

Cell Cell::date() {
    return {"a date like 2026/01/31 18:00:00", [](const std::string &text) -> std::optional<std::string> {
                constexpr std::size_t kYear = 4; // 04/05/2026 is two different days
                const auto date = DateTime::read(text);
                return date && text.find_first_not_of("0123456789") == kYear ? std::optional(date->ToString()) : std::nullopt;
            }};
}

Cell Cell::matching(const std::string &pattern, const std::string &expected) {
    return {expected, [form = std::regex(pattern)](const std::string &text) {
                return std::regex_match(text, form) ? std::optional(text) : std::nullopt;
            }};
}

Cell Cell::word(const std::string &word) {
    return {word, [word](const std::string &text) { return text == word ? std::optional(text) : std::nullopt; }};
}

Cell Cell::text() {
    return {"a text", [](const std::string &text) { return std::optional(StringExtension::UTF8Encode(text)); }};
}

Sheet::Sheet(const std::string &path, const Columns &columns, Slips &slips) : path_(path), slips_(slips) {
    for (const TextLine &line : linesOf(path, kHead, slips)) {
        std::vector<std::string> cells = StringExtension::split(line.text, "\t");
        for (std::string &cell : cells)
            cell = trimmed(cell);
        const bool isHead = places_.empty();
        if (cells[0].find(' ') != cells[0].npos) // no first column has any
            tell(line.number, "there are blanks in the first cell, expected tabs between cells");
        else if (isHead)
            readHead(line.number, cells, columns);
        else
            readLine(line.number, std::move(cells), columns);
        if (isHead && places_.empty())
            return; // nobody knows what the other lines say
    }
}

void Sheet::tell(int line, const std::string &slip) { slips_.push_back(placed(path_, line, slip)); }

void Sheet::readHead(int number, const std::vector<std::string> &names, const Columns &columns) {
    if (std::ranges::none_of(names, [&](const std::string &name) { return columnNamed(columns, name); }))
        return tell(number, kHead);
    for (std::size_t place = 0; place < names.size(); ++place) {
        const std::string &name = names[place];
        if (!columnNamed(columns, name) && std::ranges::find(kLanguages, name) == std::end(kLanguages))
            tell(number, "there is no column \"" + name + "\"");
        else if (!places_.emplace(name, place).second)
            tell(number, "there are two columns " + name);
    }
    for (const Column &column : columns)
        if (!column.cell.mayBeEmpty && !places_.contains(column.name))
            tell(number, "the column " + column.name + " is missing");
    width_ = names.size();
}

void Sheet::readLine(int number, std::vector<std::string> cells, const Columns &columns) {
    Line &line = lines_.emplace_back(*this, number, std::move(cells));
    line.demand(line.cells_.size() <= width_, "no more cells than columns");
    line.cells_.resize(width_);
    std::string key;
    for (const Column &column : columns) {
        const auto place = places_.find(column.name);
        if (place == places_.end())
            continue;
        std::string &cell = line.cells_[place->second];
        if (const std::string slip = readCell(column, cell); !slip.empty()) {
            tell(number, slip);
            line.isSound_ = false;
            cell.clear();
        }
        if (column.isKey)
            key += " " + cell;
    }
    line.demand(key.empty() || keys_.insert(key).second, "no second line for" + key);
}

std::string Sheet::Line::text(std::string_view column) const {
    const auto place = sheet_->places_.find(column);
    return place == sheet_->places_.end() ? "" : cells_[place->second];
}

std::int32_t Sheet::Line::number(std::string_view column, std::int32_t fallback) const {
    return StringExtension::ToInt32(text(column), fallback);
}

DateTime Sheet::Line::date(std::string_view column) const { return DateTime::read(text(column)).value_or(DateTime()); }

std::array<std::string, 4> Sheet::Line::languages() const {
    std::array<std::string, 4> texts;
    // The nearest language first: the other Chinese one for a Chinese one.
    for (std::size_t language = 0; language < texts.size(); ++language)
        for (std::size_t distance = 0; distance < texts.size() && texts[language].empty(); ++distance)
            texts[language] = StringExtension::replaced(text(kLanguages[language ^ distance]), "\\n", "\n");
    return texts;
}

void Sheet::Line::demand(bool isMet, const std::string &expected) const {
    if (isSound_ && !isMet)
        sheet_->tell(number_, "expected " + expected);
    isSound_ = isSound_ && isMet;
}

std::map<std::string, std::string, std::less<>> readSettings(const std::string &path, const Columns &known, Slips &slips) {
    std::map<std::string, std::string, std::less<>> values;
    for (const TextLine &line : linesOf(path, kSetting, slips)) {
        const std::size_t equals = line.text.find('=');
        const std::string name(trimmed(std::string_view(line.text).substr(0, equals)));
        std::string value(equals == std::string::npos ? "" : trimmed(std::string_view(line.text).substr(equals + 1)));
        const Column *setting = columnNamed(known, name);
        std::string slip;
        if (equals == std::string::npos)
            slip = kSetting;
        else if (!setting)
            slip = "there is no setting \"" + name + "\"";
        else if (values.contains(name))
            slip = name + " has a value already";
        else if (!value.empty())
            slip = readCell(*setting, value);
        if (!slip.empty())
            slips.push_back(placed(path, line.number, slip));
        else if (!value.empty())
            values.emplace(name, std::move(value));
    }
    return values;
}
