#include "foundation/core/string_extension.h"

#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <locale.h>
#include <openssl/evp.h>
#include <stdlib.h>
#include <unordered_set>

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

template <class Integer>
std::optional<Integer> readInteger(std::string_view text) {
    text = trimmed(text);
    if (text.size() > 1 && text[0] == '+' && isDigit(text[1]))
        text.remove_prefix(1);
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || value < std::numeric_limits<Integer>::min() ||
        value > std::numeric_limits<Integer>::max())
        return std::nullopt;
    return static_cast<Integer>(value);
}

// The number without its digit groups, as the C library reads it; none when it is not in the accepted form.
std::optional<std::string> plainNumber(std::string_view text) {
    std::string plain;
    std::size_t i = 0;
    const auto takeSign = [&] {
        if (i < text.size() && (text[i] == '+' || text[i] == '-'))
            plain += text[i++];
    };
    const auto takeDigits = [&](bool groups) {
        std::size_t digits = 0;
        for (; i < text.size() && (isDigit(text[i]) || (groups && digits > 0 && text[i] == ',')); i++)
            if (text[i] != ',')
                plain += text[i], digits++;
        return digits;
    };
    takeSign();
    std::size_t digits = takeDigits(true);
    if (i < text.size() && text[i] == '.') {
        plain += text[i++];
        digits += takeDigits(false);
    }
    if (digits > 0 && i < text.size() && (text[i] == 'e' || text[i] == 'E')) {
        plain += text[i++];
        takeSign();
        digits = takeDigits(false);
    }
    if (digits == 0 || i < text.size())
        return std::nullopt;
    return plain;
}

template <class Real, class Read>
Real readReal(std::string_view text, Real defaultValue, Read read) {
    using Limits = std::numeric_limits<Real>;
    text = trimmed(text);
    if (text == "NaN")
        return Limits::quiet_NaN();
    if (text == "Infinity" || text == "-Infinity")
        return text[0] == '-' ? -Limits::infinity() : Limits::infinity();
    static const locale_t plainLocale = newlocale(LC_ALL_MASK, "C", nullptr);
    const auto plain = plainNumber(text);
    const Real value = plain ? read(plain->c_str(), nullptr, plainLocale) : Limits::infinity();
    return std::isinf(value) ? defaultValue : value;
}

template <std::size_t N>
std::array<float, N> readVector(std::string_view text, std::string_view brackets) {
    const std::vector<std::string> pieces = StringExtension::split(trimmed(text, brackets), ",");
    std::array<float, N> vector{};
    if (pieces.size() >= N)
        for (std::size_t i = 0; i < N; i++)
            vector[i] = StringExtension::ToFloat(pieces[i], 0);
    return vector;
}

std::optional<unsigned char> readHexByte(std::string_view digits) {
    unsigned value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    if (error != std::errc() || end != digits.data() + digits.size() || value > 255)
        return std::nullopt;
    return static_cast<unsigned char>(value);
}

} // namespace

int StringExtension::ToInt32(std::string_view text, int defaultValue) {
    return readInteger<int>(text).value_or(defaultValue);
}

std::int16_t StringExtension::ToInt16(std::string_view text, std::int16_t defaultValue) {
    return readInteger<std::int16_t>(text).value_or(defaultValue);
}

std::int64_t StringExtension::ToInt64(std::string_view text, std::int64_t defaultValue) {
    return readInteger<std::int64_t>(text).value_or(defaultValue);
}

std::uint8_t StringExtension::ToByte(std::string_view text, std::uint8_t defaultValue) {
    return readInteger<std::uint8_t>(text).value_or(defaultValue);
}

float StringExtension::ToFloat(std::string_view text, float defaultValue) {
    return readReal(text, defaultValue, strtof_l);
}

double StringExtension::ToDouble(std::string_view text, double defaultValue) {
    return readReal(text, defaultValue, strtod_l);
}

bool StringExtension::ToBool(std::string_view text, bool defaultValue) {
    const std::string word = upperCase(trimmed(text));
    return word == "TRUE" ? true : word == "FALSE" ? false : defaultValue;
}

char16_t StringExtension::ToChar(std::string_view text, char16_t defaultValue) {
    const char32_t character = text.empty() ? 0x10000 : nextCharacter(text);
    return text.empty() && character < 0x10000 ? static_cast<char16_t>(character) : defaultValue;
}

DateTime StringExtension::ToDateTime(std::string_view text) {
    return DateTime::read(text).value_or(DateTime());
}

std::vector<int> StringExtension::ToIntList(std::string_view text, const std::vector<std::string> &separators,
                                            int defaultValue, SplitOptions options) {
    std::vector<int> numbers;
    for (const std::string &piece : split(text, separators, options))
        numbers.push_back(ToInt32(piece, defaultValue));
    return numbers;
}

std::vector<int> StringExtension::ToIntList(std::string_view text) {
    constexpr std::int64_t kLongestRange = 100'000; // a slip of the keyboard must not fill the memory
    std::vector<int> numbers;
    std::unordered_set<int> known;
    for (const std::string &piece : split(text, ",", SplitOptions::RemoveEmptyEntries)) {
        const auto ends = split(piece, "-", SplitOptions::RemoveEmptyEntries);
        const bool range = piece.find('-') != piece.npos;
        const auto first = ends.empty() ? std::nullopt : readInteger<int>(ends[0]);
        const auto last = !range ? first : ends.size() < 2 ? std::nullopt : readInteger<int>(ends[1]);
        if (!first || !last)
            continue;
        for (std::int64_t n = *first; n <= *last && n - *first < kLongestRange; n++)
            if (known.insert(static_cast<int>(n)).second)
                numbers.push_back(static_cast<int>(n));
    }
    return numbers;
}

std::optional<std::int64_t> StringExtension::enumValue(std::string_view text, std::span<const EnumMember> members) {
    if (const auto number = readInteger<std::int32_t>(text))
        return *number;
    std::int64_t value = 0;
    for (const std::string &piece : split(text, ",")) {
        const std::string_view name = trimmed(piece);
        const auto member = std::find_if(members.begin(), members.end(), [&](auto &m) { return m.name == name; });
        if (member == members.end())
            return std::nullopt;
        value |= member->value;
    }
    return value;
}

std::array<float, 2> StringExtension::ToVector2(std::string_view text) {
    return readVector<2>(text, " ()");
}

std::array<float, 3> StringExtension::ToVector3(std::string_view text) {
    return readVector<3>(text, " ()");
}

std::array<float, 4> StringExtension::ToVector4(std::string_view text) {
    return readVector<4>(text, " ()RGBA");
}

std::string StringExtension::Base64Encode(std::string_view text) {
    return base64Encode(text);
}

std::optional<std::string> StringExtension::Base64Decode(std::string_view text) {
    const auto bytes = base64Decode(text);
    return bytes ? std::optional(validUtf8(*bytes)) : std::nullopt;
}

std::string StringExtension::MD5(std::string_view text) {
    static constexpr char kDigits[] = "0123456789abcdef";
    std::array<unsigned char, 16> digest{};
    EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_md5(), nullptr);
    std::string digits;
    for (const unsigned char byte : digest) {
        digits += kDigits[byte >> 4];
        digits += kDigits[byte & 15];
    }
    return digits;
}

std::string StringExtension::UTF8Encode(std::string_view text) {
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string encoded;
    encoded.reserve(text.size() * 3);
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (!encoded.empty())
            encoded += '-';
        encoded += kDigits[byte >> 4];
        encoded += kDigits[byte & 15];
    }
    return encoded;
}

std::string StringExtension::TryUTF8Decode(std::string_view text, std::string_view fallback) {
    std::string bytes;
    for (bool more = !text.empty(); more;) {
        const std::size_t end = text.find('-');
        const auto byte = readHexByte(text.substr(0, end));
        if (!byte)
            return std::string(fallback);
        bytes += static_cast<char>(*byte);
        more = end != text.npos;
        text.remove_prefix(more ? end + 1 : text.size());
    }
    return validUtf8(bytes);
}

std::string StringExtension::ReplaceAny(std::string text, const std::vector<std::string> &oldValues,
                                        std::string_view newValue) {
    for (const std::string &oldValue : oldValues)
        text = replaced(text, oldValue, newValue);
    return text;
}

bool StringExtension::ContainsAny(std::string_view text, const std::vector<std::string> &values) {
    return std::any_of(values.begin(), values.end(), [&](auto &value) { return text.find(value) != text.npos; });
}

std::string StringExtension::replaced(std::string_view text, std::string_view oldValue, std::string_view newValue) {
    std::string result;
    for (std::size_t at = oldValue.empty() ? text.npos : text.find(oldValue); at != text.npos; at = text.find(oldValue)) {
        result.append(text.substr(0, at)).append(newValue);
        text.remove_prefix(at + oldValue.size());
    }
    return result.append(text);
}

std::vector<std::string> StringExtension::split(std::string_view text, const std::vector<std::string> &separators,
                                                SplitOptions options) {
    std::vector<std::string> pieces;
    std::size_t start = 0;
    const auto take = [&](std::size_t end) {
        if (end > start || options == SplitOptions::None)
            pieces.emplace_back(text.substr(start, end - start));
    };
    for (std::size_t i = 0; i < text.size();) {
        const auto separator = std::find_if(separators.begin(), separators.end(), [&](const std::string &s) {
            return !s.empty() && text.substr(i, s.size()) == s;
        });
        if (separator == separators.end()) {
            i++;
            continue;
        }
        take(i);
        start = i += separator->size();
    }
    take(text.size());
    return pieces;
}

std::vector<std::string> StringExtension::split(std::string_view text, std::string_view separator,
                                                SplitOptions options) {
    return split(text, std::vector{std::string(separator)}, options);
}
