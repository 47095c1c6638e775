// ReflectionTool: helpers for generic code: classify a type, parse its values from text, create objects, and find members by name.
// A record whose fields can be read and written by name lists them once:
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
    struct InstanceOf : std::false_type {};
    template <class... Arguments, template <class...> class Definition>
    struct InstanceOf<Definition<Arguments...>, Definition> : std::true_type {};
    // Converts to a default value of any type, so that every constructor can be called. The created class itself is excluded, because
    // that would select the copy constructor.
    template <class Created, std::size_t>
    struct AnyArgument {
        template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, Created>)
        operator T() const { return T(); }
    };

public:
    template <class T>
    static constexpr bool IsConvertibleFromString = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;
    template <class T>
    static constexpr bool IsList = InstanceOf<T, std::vector>::value;
    template <class T>
    static constexpr bool IsDictionary = InstanceOf<T, std::map>::value;
    template <class T>
    static constexpr bool IsNullable = InstanceOf<T, std::optional>::value;
    template <class T> // a class that can be copied byte by byte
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

    // Returns nothing if the text is not a value of the type, or if the type cannot be parsed.
    template <class T>
    static std::optional<T> StringToFieldValue_Conversion(std::string_view text) {
        if constexpr (std::is_same_v<T, std::string>)
            return std::string(text);
        else if constexpr (std::is_same_v<T, bool>)
            return parseBool(text);
        else if constexpr (NamedEnum<T>)
            return parseEnum<T>(text);
        else if constexpr (std::is_same_v<T, std::int16_t>)
            return parseNumber(text, StringExtension::ToInt16);
        else if constexpr (std::is_same_v<T, std::int32_t>)
            return parseNumber(text, StringExtension::ToInt32);
        else if constexpr (std::is_same_v<T, std::int64_t>)
            return parseNumber(text, StringExtension::ToInt64);
        else if constexpr (std::is_same_v<T, float>)
            return parseNumber(text, StringExtension::ToFloat);
        else if constexpr (std::is_same_v<T, double>)
            return parseNumber(text, StringExtension::ToDouble);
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

    // --- Creating objects.

    template <template <class...> class Definition, class Inner, class... Arguments>
    static Definition<Inner> CreateGenericType(Arguments &&...arguments) { return Definition<Inner>(std::forward<Arguments>(arguments)...); }
    template <class Container>
    using GetInnerType = typename Generic<Container>::Inner;
    template <class Container>
    static auto InnerConstructor() { return ConstructObject<GetInnerType<Container>>(); }
    // Calls the constructor with the fewest parameters. All arguments are default values.
    template <class T, std::size_t Length = 0>
    static T ConstructObject() {
        constexpr std::size_t kMaxParameters = 8;
        static_assert(Length <= kMaxParameters, "no constructor accepts default values");
        if constexpr (isConstructibleWith<T>(std::make_index_sequence<Length>()))
            return GetConstructorByParameterLength<T, Length>()();
        else
            return ConstructObject<T, Length + 1>();
    }
    template <class T, std::size_t Length> // returns nullptr if there is no such constructor
    static constexpr auto GetConstructorByParameterLength() { return constructor<T>(std::make_index_sequence<Length>()); }

    // --- Types that are described by a TypeInfo.

    using Members = std::vector<const MemberInfo *>;
    static bool IsStatic(const TypeInfo &type) { return type.isAbstract && type.isSealed; }
    static bool IsAnonymous(const TypeInfo &type) { return type.isGenerated && type.name.find("AnonymousType") != std::string::npos; }
    static bool CheckInheritance(const TypeInfo *descendant, const TypeInfo *ancestor);
    template <class Descendant, class Ancestor>
    static constexpr bool CheckInheritance() { return std::is_base_of_v<Ancestor, Descendant> && !std::is_same_v<Ancestor, Descendant>; }
    // Returns the members of one kind: static members before the others, and in each of these groups, public members first.
    static Members CollectMemberInfo(const TypeInfo &type, MemberInfo::Kind kind, bool includeStatic, bool includeInstance, bool includePublic, bool includePrivate);
    static const MemberInfo *GetMemberInfo(const TypeInfo &type, MemberInfo::Kind kind, std::string_view name, bool includeStatic, bool includeInstance);
    static std::vector<const TypeInfo *> GetAllSubClasses(std::span<const TypeInfo *const> module, const TypeInfo &ancestor); // includes the ancestor itself
    template <class Attribute>
    static bool HasAttribute(const MemberInfo &member) { return std::ranges::count(member.attributes, std::type_index(typeid(Attribute))) > 0; }

    // The value of the property "Level" is stored in the field "<Level>k__BackingField".
    static bool IsBackingField(const MemberInfo &field);
    static std::string GetPropertyNameFromBackingField(std::string_view name);
    static std::string GetBackingFieldNameFromProperty(std::string_view property);

private:
    template <class T, std::size_t... Indices>
    static constexpr bool isConstructibleWith(std::index_sequence<Indices...>) { return std::is_constructible_v<T, AnyArgument<T, Indices>...>; }
    template <class T, std::size_t... Indices>
    static constexpr T (*constructor(std::index_sequence<Indices...>))() {
        if constexpr (isConstructibleWith<T>(std::index_sequence<Indices...>()))
            return [] { return T(AnyArgument<T, Indices>()...); };
        else
            return nullptr;
    }
    static constexpr FieldTypeClassification listOf(FieldTypeClassification inner) {
        using enum FieldTypeClassification;
        return inner == ConvertibleFromString ? List_ConvertibleFromString : inner == Struct ? List_Struct : inner == Class ? List_Class : Unknown;
    }
    // The read functions return the given default value after an error. A second call with another default distinguishes an error from
    // a number that equals the first default.
    template <class T>
    static std::optional<T> parseNumber(std::string_view text, T (*read)(std::string_view, T)) {
        const T value = read(text, T(0));
        return value != T(0) || read(text, T(1)) == T(0) ? std::optional(value) : std::nullopt;
    }
    static std::optional<bool> parseBool(std::string_view text) {
        if (StringExtension::ToBool(text, false) == StringExtension::ToBool(text, true))
            return StringExtension::ToBool(text, false);
        const auto value = parseNumber(text, StringExtension::ToInt32);
        return value ? std::optional(*value != 0) : std::nullopt;
    }
    template <class T>
    static std::optional<T> parseEnum(std::string_view text) {
        const auto same = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
        for (const EnumMember &member : enumMembers(T{}))
            if (std::ranges::equal(member.name, text, same))
                return static_cast<T>(member.value);
        return std::nullopt;
    }
};
