// Reads values out of text without ever failing: whatever is not in the accepted form gives the caller's
// default. Also the texts of server records (hexadecimal UTF-8), Base64, MD5 and small edits.
// Stateless; called from every thread. An absent text is read like an empty one; where the two differ in
// the result, a std::optional stands for the text.
#pragma once

#include "base/enum_names.h"
#include "foundation/core/date_time.h"
#include "foundation/core/text_form.h"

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
    // Decimal digits with one optional sign, white space around: no digit groups, no point.
    static int ToInt32(std::string_view text, int defaultValue);
    static std::int16_t ToInt16(std::string_view text, std::int16_t defaultValue);
    static std::int64_t ToInt64(std::string_view text, std::int64_t defaultValue);
    static std::uint8_t ToByte(std::string_view text, std::uint8_t defaultValue);
    // Also digit groups, a decimal point, an exponent, "NaN", "Infinity" and "-Infinity".
    static float ToFloat(std::string_view text, float defaultValue);
    static double ToDouble(std::string_view text, double defaultValue);
    static bool ToBool(std::string_view text, bool defaultValue);            // "True" or "False" in any case
    static char16_t ToChar(std::string_view text, char16_t defaultValue);    // exactly one character
    static DateTime ToDateTime(std::string_view text);                       // the smallest date when it fails

    // One number for each piece between any of the separators.
    static std::vector<int> ToIntList(std::string_view text, const std::vector<std::string> &separators,
                                      int defaultValue, SplitOptions options);
    static std::vector<int> ToIntArray(std::string_view text, const std::vector<std::string> &separators,
                                       int defaultValue, SplitOptions options) {
        return ToIntList(text, separators, defaultValue, options);
    }
    // "1,3-5,3" is 1, 3, 4, 5: ranges, and each number once.
    static std::vector<int> ToIntList(std::string_view text);

    // A member's name, several joined by ",", or a number; the member of value 0 for anything else.
    template <class Enum>
    static Enum ToEnum(std::string_view text) {
        return static_cast<Enum>(enumValue(text, enumMembers(Enum{})).value_or(0));
    }
    static std::optional<std::int64_t> enumValue(std::string_view text, std::span<const EnumMember> members);

    // A value of the type that a descriptor names (dynamic_value.h), for developer tools. An absent text, an
    // unknown type and a text that is no member of an enumeration give the empty text.
    static DynamicValue StringToSpecificType(const std::optional<std::string> &text, const TypeDescriptor &type);
    static DynamicValue ToEnum(std::string_view text, const TypeDescriptor &type);

    // "(1.5, 2, 0)", "RGBA(1, 0.5, 0, 1)"; zeros when there are too few numbers.
    static std::array<float, 2> ToVector2(std::string_view text);
    static std::array<float, 3> ToVector3(std::string_view text);
    static std::array<float, 4> ToVector4(std::string_view text);

    static std::string Base64Encode(std::string_view text);
    static std::optional<std::string> Base64Decode(std::string_view text); // none: not Base64
    static std::string MD5(std::string_view text);                         // 32 lower-case digits

    // "E4-B8-AD": each byte of the UTF-8 text. Reading a malformed text gives the fallback.
    static std::string UTF8Encode(std::string_view text);
    static std::string UTF8Decode(std::string_view text) { return TryUTF8Decode(text, ""); }
    static std::string TryUTF8Decode(std::string_view text, std::string_view fallback);
    // An absent text stays absent.
    template <std::same_as<std::optional<std::string>> Text>
    static Text UTF8Encode(const Text &text) { return text ? Text(UTF8Encode(*text)) : text; }
    template <std::same_as<std::optional<std::string>> Text>
    static Text UTF8Decode(const Text &text) { return text ? Text(UTF8Decode(*text)) : text; }
    template <std::same_as<std::optional<std::string>> Text>
    static Text TryUTF8Decode(const Text &text, std::string_view fallback) {
        return text ? Text(TryUTF8Decode(*text, fallback)) : text;
    }

    // Fills "{0}", "{1}" ... in ascending order, each in the text that the one before left.
    template <class... Values>
    static std::string Interpolate(std::string text, const Values &...values) {
        int index = 0;
        ((text = replaced(text, "{" + std::to_string(index++) + "}", textForm(values))), ...);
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

// The server records' reader and writer of the same hexadecimal form: an absent text is an empty one.
class UTF8Converter {
public:
    static std::string StringToUTF8(const std::optional<std::string> &text) {
        return StringExtension::UTF8Encode(text.value_or(""));
    }
    static std::string UTF8ToString(const std::optional<std::string> &text) {
        return StringExtension::UTF8Decode(text.value_or(""));
    }
};
