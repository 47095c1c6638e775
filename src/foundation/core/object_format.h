// The codes of the binary format for serialized objects (MS-NRBF, which is published), and the C++ types that correspond to its
// primitive types. In this format, a "record" is one element of the byte stream, such as an object, an array or a reference.
#pragma once

#include "foundation/core/date_time.h"

#include <bit>
#include <cstdint>
#include <string>
#include <type_traits>

enum class RecordType : std::uint8_t {
    Header = 0,
    ClassWithId = 1,
    SystemClassWithMembers = 2,
    ClassWithMembers = 3,
    SystemClassWithMembersAndTypes = 4,
    ClassWithMembersAndTypes = 5,
    BinaryObjectString = 6,
    BinaryArray = 7,
    MemberPrimitiveTyped = 8,
    MemberReference = 9,
    ObjectNull = 10,
    MessageEnd = 11,
    BinaryLibrary = 12,
    ObjectNullMultiple256 = 13,
    ObjectNullMultiple = 14,
    ArraySinglePrimitive = 15,
    ArraySingleObject = 16,
    ArraySingleString = 17,
};

enum class MemberKind : std::uint8_t {
    Primitive, String, Object, SystemClass, Class, ObjectArray, StringArray, PrimitiveArray
};

enum class PrimitiveType : std::uint8_t {
    None = 0, Boolean = 1, Byte = 2, Char = 3, Decimal = 5, Double = 6, Int16 = 7, Int32 = 8, Int64 = 9, SByte = 10,
    Single = 11, TimeSpan = 12, DateTime = 13, UInt16 = 14, UInt32 = 15, UInt64 = 16,
};

// The type of a class's member: its kind, and the primitive type or the class name if the kind needs one.
struct MemberType {
    MemberKind kind = MemberKind::Object;
    PrimitiveType primitive = PrimitiveType::None;
    std::string className;
};

// The size of a primitive value in bytes, or 0 if it varies.
constexpr std::size_t sizeOf(PrimitiveType type) {
    switch (type) {
    case PrimitiveType::Boolean: case PrimitiveType::Byte: case PrimitiveType::SByte: return 1;
    case PrimitiveType::Int16: case PrimitiveType::UInt16: return 2;
    case PrimitiveType::Int32: case PrimitiveType::UInt32: case PrimitiveType::Single: return 4;
    case PrimitiveType::Double: case PrimitiveType::Int64: case PrimitiveType::UInt64:
    case PrimitiveType::TimeSpan: case PrimitiveType::DateTime: return 8;
    default: return 0;
    }
}

// The primitive type that corresponds to a C++ type, or None.
template <class T> inline constexpr PrimitiveType kPrimitive = PrimitiveType::None;
template <> inline constexpr PrimitiveType kPrimitive<bool> = PrimitiveType::Boolean;
template <> inline constexpr PrimitiveType kPrimitive<std::uint8_t> = PrimitiveType::Byte;
template <> inline constexpr PrimitiveType kPrimitive<std::int32_t> = PrimitiveType::Int32;
template <> inline constexpr PrimitiveType kPrimitive<std::int64_t> = PrimitiveType::Int64;
template <> inline constexpr PrimitiveType kPrimitive<float> = PrimitiveType::Single;
template <> inline constexpr PrimitiveType kPrimitive<double> = PrimitiveType::Double;
template <> inline constexpr PrimitiveType kPrimitive<DateTime> = PrimitiveType::DateTime;

template <class T>
concept PrimitiveValue = kPrimitive<T> != PrimitiveType::None;

// Convert a primitive value to the number that its little-endian bytes represent, and back.
template <PrimitiveValue T>
constexpr std::uint64_t toBits(T value) {
    if constexpr (std::is_same_v<T, DateTime>)
        return static_cast<std::uint64_t>(value.ticks());
    else if constexpr (std::is_same_v<T, float>)
        return std::bit_cast<std::uint32_t>(value);
    else if constexpr (std::is_same_v<T, double>)
        return std::bit_cast<std::uint64_t>(value);
    else
        return static_cast<std::uint64_t>(value);
}

template <PrimitiveValue T>
constexpr T fromBits(std::uint64_t bits) {
    if constexpr (std::is_same_v<T, DateTime>)
        return DateTime(static_cast<std::int64_t>(bits & 0x3fffffffffffffff)); // the two highest bits hold the kind of time zone
    else if constexpr (std::is_same_v<T, float>)
        return std::bit_cast<float>(static_cast<std::uint32_t>(bits));
    else if constexpr (std::is_same_v<T, double>)
        return std::bit_cast<double>(bits);
    else if constexpr (std::is_same_v<T, bool>)
        return bits != 0;
    else
        return static_cast<T>(bits);
}
