// ObjectGraph: the parsed form of serialized objects (object_format.h), from which ObjectReader creates the objects of our
// classes. The bytes can come from other players' devices, so the parser checks every length, count and reference, and limits
// the nesting depth and the memory.
#pragma once

#include "foundation/core/object_format.h"
#include "foundation/core/result.h"

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

struct GraphValue {
    enum class Kind : std::uint8_t { Null, Primitive, Node };

    Kind kind = Kind::Null;
    PrimitiveType type = PrimitiveType::None;
    std::uint64_t bits = 0; // of the primitive value; for a node, its index in ObjectGraph::nodes
};

struct GraphNode {
    enum class Kind : std::uint8_t { Object, Array, PrimitiveArray, Text };

    Kind kind = Kind::Object;
    PrimitiveType type = PrimitiveType::None; // of a primitive array
    std::size_t classIndex = 0;               // of an object
    std::vector<GraphValue> values;           // an object's members, an array's elements
    std::string_view bytes;                   // a text, or a primitive array's elements

    std::size_t count() const { return kind == Kind::PrimitiveArray ? bytes.size() / sizeOf(type) : values.size(); }
    std::uint64_t bitsAt(std::size_t index) const; // of a primitive array
};

struct GraphClass {
    std::string_view name;
    std::vector<std::string_view> members;
};

struct ObjectGraph {
    std::vector<GraphClass> classes;
    std::vector<GraphNode> nodes;
    GraphValue root;
    std::size_t size = 0; // of the serialized bytes

    // The graph refers to the bytes, so they have to outlive it.
    static Result<ObjectGraph> parse(std::string_view bytes);
};
