// A content file of the operator's: a table with a named column for each thing, cells between tabs, "#" before remarks.
//
//     id   variant   games   zh-TW   zh-CN   en-US   ja
//     1    CANTON    8       ...
//
// "\n" in a cell is a line break. What does not fit (an unknown column, a number that is none) is told with file and line.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class Sheet {
public:
    class Line {
    public:
        std::string text(std::string_view column) const; // empty for an empty or missing cell
        std::int32_t number(std::string_view column, std::int32_t fallback = 0) const;
        // In the order of the languages' numbers.
        std::array<std::string, 4> languages() const;
        std::string place() const; // "missions.tsv:12"

    private:
        friend class Sheet;
        const Sheet *sheet_ = nullptr;
        int line_ = 0;
        std::vector<std::string> cells_;
    };

    static constexpr std::string_view kLanguages[] = {"zh-TW", "zh-CN", "en-US", "ja"};

    explicit Sheet(const std::string &path);
    Sheet(std::string name, std::string_view text);
    Sheet(const Sheet &) = delete;
    Sheet &operator=(const Sheet &) = delete;

    auto begin() const { return lines_.begin(); }
    auto end() const { return lines_.end(); }

private:
    void read(std::string_view text);

    std::string name_;
    std::map<std::string, std::size_t, std::less<>> columns_;
    std::vector<Line> lines_;
};
