#include "data/records/record_codec.h"

#include "foundation/core/date_time.h"
#include "foundation/core/string_extension.h"

#include <charconv>
#include <cmath>

namespace {

// Replaces NaN and infinity by 0, because they would make sums and sort orders useless.
template <class Real>
Real finiteOrZero(Real number) {
    return std::isfinite(number) ? number : 0;
}

// Appends the shortest text from which the same number can be parsed.
template <class Real>
void appendReal(std::string &line, Real value) {
    char digits[32];
    line.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

} // namespace

std::optional<std::string_view> TextSplitter::next() {
    const auto text = rest_;
    if (!text)
        return text;
    const std::size_t end = text->find(separator_);
    rest_ = end == text->npos ? std::nullopt : std::optional(text->substr(end + separator_.size()));
    return text->substr(0, end);
}

std::optional<DateTime> parseExactDate(std::string_view text) {
    const auto date = DateTime::parse(text);
    return date && date->ToString() == text ? date : std::nullopt;
}

LineFields LineFields::withFallback(std::int32_t fallback) && {
    for (LineField &field : *this)
        field.fallback = fallback;
    return std::move(*this);
}

LineFields LineFields::asScores() && {
    for (LineField &field : *this)
        field.isScore = true;
    return std::move(*this);
}

LineFields LineFields::operator+(const LineFields &more) const {
    LineFields all = *this;
    all.insert(all.end(), more.begin(), more.end());
    return all;
}

LineFields ignoredField() {
    return {{"", [](std::string_view, const LineField &, void *) {}, [](std::string &, const void *) {}}};
}

void parseField(std::string_view text, const LineField &field, std::int32_t &value) {
    value = field.isScore && text == kNoScoreText ? kNoScore : StringExtension::ToInt32(text, field.fallback);
}

void parseField(std::string_view text, const LineField &field, float &value) {
    value = finiteOrZero(StringExtension::ToFloat(text, static_cast<float>(field.fallback)));
}

void parseField(std::string_view text, const LineField &field, double &value) {
    value = field.isScore && text == kNoScoreText ? kNoScore : finiteOrZero(StringExtension::ToDouble(text, field.fallback));
}

void parseField(std::string_view text, const LineField &, std::string &value) {
    value = text;
}

void parseField(std::string_view text, const LineField &field, std::vector<std::int32_t> &value) {
    value = StringExtension::ToIntList(text, {","}, field.fallback, SplitOptions::None);
}

void appendField(std::string &line, std::int32_t value) { line += std::to_string(value); }
void appendField(std::string &line, double value) { appendReal(line, value); }
void appendField(std::string &line, float value) { appendReal(line, value); }
void appendField(std::string &line, const std::string &value) { line += value; }
void appendField(std::string &line, const std::vector<std::int32_t> &value) { line += ListExtension::ToCSV(value, ","); }

// Sets the members of the record from a line such as "7;Anna;250". Returns false if the line has too few fields, but sets those that it has.
bool LineFormat::parse(std::string_view line, void *record) const {
    TextSplitter texts(line, separator_);
    for (const LineField &field : fields_) {
        const auto text = texts.next();
        if (!text)
            return false;
        field.parse(*text, field, record);
    }
    return true;
}

// Returns the members of the record as a line such as "7;Anna;250".
std::string LineFormat::toText(const void *record) const {
    std::string line;
    for (const LineField &field : fields_) {
        if (&field != fields_.data())
            line += separator_;
        field.append(line, record);
    }
    return line;
}
