// StringExtension: converts texts to values, or returns a default value for invalid texts. It also encodes and decodes Base64 and the
// hexadecimal UTF-8 of the server's records, computes MD5 digests, and replaces and splits texts. All functions are thread-safe.
#pragma once

#include "base/enum_names.h"
#include "foundation/core/date_time.h"
#include "foundation/core/to_text.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class SplitOptions { None, RemoveEmptyEntries };

struct DynamicValue;
struct TypeDescriptor;

class StringExtension {
public:
    // Accept decimal digits with an optional sign, and white space around them.
    static int ToInt32(std::string_view text, int defaultValue);
    static std::int16_t ToInt16(std::string_view text, std::int16_t defaultValue);
    static std::int64_t ToInt64(std::string_view text, std::int64_t defaultValue);
    static std::uint8_t ToByte(std::string_view text, std::uint8_t defaultValue);
    // Also accept digit groups ("1,000"), a decimal point, an exponent, "NaN", "Infinity" and "-Infinity".
    static float ToFloat(std::string_view text, float defaultValue);
    static double ToDouble(std::string_view text, double defaultValue);
    static bool ToBool(std::string_view text, bool defaultValue);         // "True" or "False" in any letter case
    static char16_t ToChar(std::string_view text, char16_t defaultValue); // the text must be exactly one character
    static DateTime ToDateTime(std::string_view text);                    // the year 1 if the text is no date

    // Splits the text at any of the separators and converts each part.
    static std::vector<int> ToIntList(std::string_view text, const std::vector<std::string> &separators,
                                      int defaultValue, SplitOptions options);
    static std::vector<int> ToIntArray(std::string_view text, const std::vector<std::string> &separators,
                                       int defaultValue, SplitOptions options) {
        return ToIntList(text, separators, defaultValue, options);
    }
    // Accepts ranges and removes duplicates: "1,3-5,3" gives 1, 3, 4, 5.
    static std::vector<int> ToIntList(std::string_view text);

    // Accepts a member's name, several names with "," between them (which are combined as flags), or a number. Returns 0 for other
    // texts.
    template <class Enum>
    static Enum ToEnum(std::string_view text) {
        return static_cast<Enum>(enumValue(text, enumMembers(Enum{})).value_or(0));
    }
    static std::optional<std::int64_t> enumValue(std::string_view text, std::span<const EnumMember> members);

    // For developer tools: returns a value of the type that is described (dynamic_value.h), or an empty text if there is no text,
    // the type is unknown, or the enumeration has no such member.
    static DynamicValue StringToSpecificType(const std::optional<std::string> &text, const TypeDescriptor &type);
    static DynamicValue ToEnum(std::string_view text, const TypeDescriptor &type);

    // Accept texts like "(1.5, 2, 0)" or "RGBA(1, 0.5, 0, 1)". Return zeros if there are too few numbers.
    static std::array<float, 2> ToVector2(std::string_view text);
    static std::array<float, 3> ToVector3(std::string_view text);
    static std::array<float, 4> ToVector4(std::string_view text);

    static std::string Base64Encode(std::string_view text);
    static std::optional<std::string> Base64Decode(std::string_view text);
    static std::string MD5(std::string_view text); // 32 lower-case hexadecimal digits

    // Convert between text and the hexadecimal values of its UTF-8 bytes, such as "E4-B8-AD".
    static std::string UTF8Encode(std::string_view text);
    static std::string UTF8Decode(std::string_view text) { return TryUTF8Decode(text, ""); }
    static std::string TryUTF8Decode(std::string_view text, std::string_view fallback);
    // Overloads for optional texts: std::nullopt gives std::nullopt.
    template <std::same_as<std::optional<std::string>> Text>
    static Text UTF8Encode(const Text &text) { return text ? Text(UTF8Encode(*text)) : text; }
    template <std::same_as<std::optional<std::string>> Text>
    static Text UTF8Decode(const Text &text) { return text ? Text(UTF8Decode(*text)) : text; }
    template <std::same_as<std::optional<std::string>> Text>
    static Text TryUTF8Decode(const Text &text, std::string_view fallback) {
        return text ? Text(TryUTF8Decode(*text, fallback)) : text;
    }

    // Replaces "{0}", "{1}" and so on with the values, one after the other. If a value contains a later placeholder, that is replaced,
    // too.
    template <class... Values>
    static std::string Interpolate(std::string text, const Values &...values) {
        int index = 0;
        ((text = replaced(text, "{" + std::to_string(index++) + "}", toText(values))), ...);
        return text;
    }
    static std::string ReplaceAny(std::string text, const std::vector<std::string> &oldValues,
                                  std::string_view newValue);
    static bool ContainsAny(std::string_view text, const std::vector<std::string> &values);

    static std::string replaced(std::string_view text, std::string_view oldValue, std::string_view newValue);
    static std::vector<std::string> split(std::string_view text, const std::vector<std::string> &separators,
                                          SplitOptions options = SplitOptions::None);
    static std::vector<std::string> split(std::string_view text, std::string_view separator,
                                          SplitOptions options = SplitOptions::None);
};

// UTF8Encode and UTF8Decode for the fields of server records: std::nullopt gives an empty text.
class UTF8Converter {
public:
    static std::string StringToUTF8(const std::optional<std::string> &text) {
        return StringExtension::UTF8Encode(text.value_or(""));
    }
    static std::string UTF8ToString(const std::optional<std::string> &text) {
        return StringExtension::UTF8Decode(text.value_or(""));
    }
};
