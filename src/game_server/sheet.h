// The files that an operator writes: tables with a named column for each thing and tabs between the cells, and settings,
// "name = value". "#" begins a remark, "\n" in a text is a line break.
//
//     id   variant   games   zh-TW   zh-CN   en-US   ja
//     1    CANTON    8       ...
//
// A list of columns says what each cell may hold. Whatever does not fit is a slip: it is told with file, line and what was
// expected, and no server begins before all of them are mended.
#pragma once

#include "foundation/core/date_time.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

using Slips = std::vector<std::string>;

constexpr std::int32_t kMostAmount = 1'000'000'000;

// What a cell may hold: in words for the operator, and as a reader that gives the text as the server keeps it.
struct Cell {
    std::string expected;
    std::function<std::optional<std::string>(const std::string &text)> read; // none: it does not fit
    bool mayBeEmpty = false;

    Cell orElse(const std::string &word) const; // this one fits, too
    Cell orNothing() const;

    static Cell number(std::int32_t least, std::int32_t most = kMostAmount);
    static Cell date(); // the year first: "2026/1/31 18:00"
    static Cell matching(const std::string &pattern, const std::string &expected); // a regular expression
    static Cell word(const std::string &word);
    static Cell text(); // any; travels in the hexadecimal form
};

struct Column {
    std::string name;
    Cell cell;
    bool isKey = false; // no two lines are the same in all columns of the key
};
using Columns = std::vector<Column>;

class Sheet {
public:
    class Line {
    public:
        Line(Sheet &sheet, int number, std::vector<std::string> cells)
            : sheet_(&sheet), number_(number), cells_(std::move(cells)) {}
        std::string text(std::string_view column) const; // empty for an empty or missing cell
        std::int32_t number(std::string_view column, std::int32_t fallback = 0) const;
        DateTime date(std::string_view column) const;
        // In the order of the languages' numbers. Where one has no text, another one's stands in.
        std::array<std::string, 4> languages() const;
        // What its cells must be to each other. A line that has a slip already is asked nothing more.
        void demand(bool isMet, const std::string &expected) const;

    private:
        friend class Sheet;
        Sheet *sheet_;
        int number_;
        std::vector<std::string> cells_;
        mutable bool isSound_ = true;
    };

    static constexpr std::string_view kLanguages[] = {"zh-TW", "zh-CN", "en-US", "ja"}; // columns that every table may have

    Sheet(const std::string &path, const Columns &columns, Slips &slips);
    Sheet(const Sheet &) = delete;
    Sheet &operator=(const Sheet &) = delete;

    auto begin() const { return lines_.begin(); }
    auto end() const { return lines_.end(); }

private:
    void readHead(int number, const std::vector<std::string> &names, const Columns &columns);
    void readLine(int number, std::vector<std::string> cells, const Columns &columns);
    void tell(int line, const std::string &slip);

    std::string path_;
    Slips &slips_;
    std::map<std::string, std::size_t, std::less<>> places_; // of the columns
    std::size_t width_ = 0;
    std::set<std::string> keys_;
    std::vector<Line> lines_;
};

// The settings that have a value.
std::map<std::string, std::string, std::less<>> readSettings(const std::string &path, const Columns &known, Slips &slips);
