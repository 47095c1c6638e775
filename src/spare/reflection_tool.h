// ReflectionTool: what tools ask of a type that they do not know: whether it can be read from text, how one is made, and its
// members by name. A record whose fields may be read and written by name lists them once:
//
//     struct SubClass { float Float = 0; };
//     REFLECTED(SubClass, Float)
#pragma once

#include "base/for_each.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/to_text.h"
#include "spare/type_info.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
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
    template <template <class...> class T, class First, class... Others>
    struct Generic<T<First, Others...>> : std::true_type {
        using Inner = First;
    };
    template <class T, template <class...> class Definition>
    struct MadeOf : std::false_type {};
    template <class... Arguments, template <class...> class Definition>
    struct MadeOf<Definition<Arguments...>, Definition> : std::true_type {};
    // Stands for any argument of a constructor but a copy of what it makes.
    template <class Made, std::size_t>
    struct Absent {
        template <class T>
            requires(!std::is_same_v<std::remove_cvref_t<T>, Made>)
        operator T() const { return T(); }
    };

public:
    template <class T>
    static constexpr bool IsConvertibleFromString = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;
    template <class T>
    static constexpr bool IsList = MadeOf<T, std::vector>::value;
    template <class T>
    static constexpr bool IsDictionary = MadeOf<T, std::map>::value;
    template <class T>
    static constexpr bool IsNullable = MadeOf<T, std::optional>::value;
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
            return toText(value);
        else
            return {};
    }

    // --- Making one.

    template <template <class...> class Definition, class Inner, class... Arguments>
    static Definition<Inner> CreateGenericType(Arguments &&...arguments) { return Definition<Inner>(std::forward<Arguments>(arguments)...); }
    template <class Container>
    using GetInnerType = typename Generic<Container>::Inner;
    template <class Container>
    static auto InnerConstructor() { return ConstructObject<GetInnerType<Container>>(); }
    // By the constructor with the fewest parameters, which are all absent.
    template <class T, std::size_t Length = 0>
    static T ConstructObject() {
        constexpr std::size_t kMost = 8;
        static_assert(Length <= kMost, "it has no constructor that is content with nothing");
        if constexpr (isMadeOf<T>(std::make_index_sequence<Length>()))
            return GetConstructorByParameterLength<T, Length>()();
        else
            return ConstructObject<T, Length + 1>();
    }
    template <class T, std::size_t Length> // none: nullptr
    static constexpr auto GetConstructorByParameterLength() { return constructor<T>(std::make_index_sequence<Length>()); }

    // --- Types that tell of themselves.

    using Members = std::vector<const MemberInfo *>;
    static bool IsStatic(const TypeInfo &type) { return type.isAbstract && type.isSealed; }
    static bool IsAnonymous(const TypeInfo &type) { return type.isGenerated && type.name.find("AnonymousType") != std::string::npos; }
    static bool CheckInheritance(const TypeInfo *descendant, const TypeInfo *ancestor);
    template <class Descendant, class Ancestor>
    static constexpr bool CheckInheritance() { return std::is_base_of_v<Ancestor, Descendant> && !std::is_same_v<Ancestor, Descendant>; }
    // Of a kind; the static ones first, and of either the public ones.
    static Members CollectMemberInfo(const TypeInfo &type, MemberInfo::Kind kind, bool includeStatic, bool includeInstance, bool includePublic, bool includePrivate);
    static const MemberInfo *GetMemberInfo(const TypeInfo &type, MemberInfo::Kind kind, std::string_view name, bool includeStatic, bool includeInstance);
    static std::vector<const TypeInfo *> GetAllSubClasses(std::span<const TypeInfo *const> module, const TypeInfo &ancestor); // itself, too
    template <class Attribute>
    static bool HasAttribute(const MemberInfo &member) { return std::ranges::count(member.attributes, std::type_index(typeid(Attribute))) > 0; }

    // A property's value lies in a hidden field: "<Level>k__BackingField".
    static bool IsBackingField(const MemberInfo &field);
    static std::string GetPropertyNameFromBackingField(std::string_view name);
    static std::string GetBackingFieldNameFromProperty(std::string_view property);

private:
    template <class T, std::size_t... Places>
    static constexpr bool isMadeOf(std::index_sequence<Places...>) { return std::is_constructible_v<T, Absent<T, Places>...>; }
    template <class T, std::size_t... Places>
    static constexpr T (*constructor(std::index_sequence<Places...>))() {
        if constexpr (isMadeOf<T>(std::index_sequence<Places...>()))
            return [] { return T(Absent<T, Places>()...); };
        else
            return nullptr;
    }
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
