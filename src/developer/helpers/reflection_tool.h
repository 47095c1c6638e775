// ReflectionTool: what tools ask of a type that they do not know: whether it can be read from text, and its fields by name.
// A record whose fields may be asked for lists them once:
//
//     struct SubClass { float Float = 0; };
//     REFLECTED(SubClass, Float)
#pragma once

#include "base/for_each.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_form.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#define REFLECTED_FIELD(object, field) visit(#field, object.field);
#define REFLECTED(Class, ...) \
    constexpr const char *reflectedName(const Class &) { return #Class; } \
    template <class Object, class Visit> \
        requires std::is_same_v<std::remove_const_t<Object>, Class> \
    void eachField(Object &object, const Visit &visit) { FOR_EACH(REFLECTED_FIELD, object, __VA_ARGS__) }

template <class T>
concept Reflected = requires(const T &object) { reflectedName(object); };

enum class FieldTypeClassification {
    None, Unknown, ConvertibleFromString, Struct, Class, List_ConvertibleFromString, List_Struct, List_Class
};

class ReflectionTool {
    template <class T>
    struct Generic : std::false_type {};
    template <template <class...> class T, class... Arguments>
    struct Generic<T<Arguments...>> : std::true_type {};
    template <class T>
    struct List : std::false_type {};
    template <class T>
    struct List<std::vector<T>> : std::true_type {};

public:
    template <class T>
    static constexpr bool IsConvertibleFromString = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;
    template <class T>
    static constexpr bool IsList = List<T>::value;
    template <class T> // a plain value: copied as memory
    static constexpr bool IsStruct = std::is_class_v<T> && std::is_trivially_copyable_v<T> && !Generic<T>::value;
    template <class T>
    static constexpr bool IsClass = std::is_class_v<T> && !std::is_trivially_copyable_v<T> && !Generic<T>::value;

    template <class T>
    static constexpr FieldTypeClassification GetFieldTypeClassification() {
        using enum FieldTypeClassification;
        if constexpr (IsConvertibleFromString<T>)
            return ConvertibleFromString;
        else if constexpr (IsStruct<T>)
            return Struct;
        else if constexpr (IsClass<T>)
            return Class;
        else if constexpr (IsList<T>)
            return listOf(GetFieldTypeClassification<typename T::value_type>());
        else
            return Unknown;
    }

    // None: the text is no value of the type, or nobody reads such types from text.
    template <class T>
    static std::optional<T> StringToFieldValue_Conversion(std::string_view text) {
        if constexpr (std::is_same_v<T, std::string>)
            return std::string(text);
        else if constexpr (std::is_same_v<T, bool>)
            return isTrue(text);
        else if constexpr (NamedEnum<T>)
            return memberOf<T>(text);
        else if constexpr (std::is_same_v<T, std::int16_t>)
            return number(text, StringExtension::ToInt16);
        else if constexpr (std::is_same_v<T, std::int32_t>)
            return number(text, StringExtension::ToInt32);
        else if constexpr (std::is_same_v<T, std::int64_t>)
            return number(text, StringExtension::ToInt64);
        else if constexpr (std::is_same_v<T, float>)
            return number(text, StringExtension::ToFloat);
        else if constexpr (std::is_same_v<T, double>)
            return number(text, StringExtension::ToDouble);
        else
            return std::nullopt;
    }
    template <class T>
    static std::string FieldValueToString_Conversion(const T &value) {
        if constexpr (IsConvertibleFromString<T>)
            return textForm(value);
        else
            return {};
    }

private:
    static constexpr FieldTypeClassification listOf(FieldTypeClassification inner) {
        using enum FieldTypeClassification;
        return inner == ConvertibleFromString ? List_ConvertibleFromString : inner == Struct ? List_Struct : inner == Class ? List_Class : Unknown;
    }
    // A reader tells a failure only by its default: two of them cannot both be the value.
    template <class T>
    static std::optional<T> number(std::string_view text, T (*read)(std::string_view, T)) {
        const T value = read(text, T(0));
        return value != T(0) || read(text, T(1)) == T(0) ? std::optional(value) : std::nullopt;
    }
    static std::optional<bool> isTrue(std::string_view text) {
        if (StringExtension::ToBool(text, false) == StringExtension::ToBool(text, true))
            return StringExtension::ToBool(text, false);
        const auto value = number(text, StringExtension::ToInt32);
        return value ? std::optional(*value != 0) : std::nullopt;
    }
    template <class T>
    static std::optional<T> memberOf(std::string_view text) {
        const auto same = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
        for (const EnumMember &member : enumMembers(T{}))
            if (std::ranges::equal(member.name, text, same))
                return static_cast<T>(member.value);
        return std::nullopt;
    }
};
