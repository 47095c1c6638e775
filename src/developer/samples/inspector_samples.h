// Test data for an inspector, a tool that shows and changes the members of objects: components with a field of each supported type.
#pragma once

#include "base/enum_names.h"
#include "engine/scene/component.h"
#include "foundation/core/dynamic_value.h"
#include "spare/reflection_tool.h"
#include "spare/value_extensions.h"

#include <any>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct GenericInspectorAttribute {}; // marks methods for which an inspector shows a button

namespace GenericInspectorSampleCode {

enum class DummyEnum { Enum0, Enum1, Enum2, Enum3 };
ENUM_NAMES(DummyEnum, Enum0, Enum1, Enum2, Enum3)
enum class DummyEnumFlags { EnumFlag1 = 1, EnumFlag2 = 2, EnumFlag3 = 4 };
ENUM_NAMES(DummyEnumFlags, EnumFlag1, EnumFlag2, EnumFlag3)

// One field of each type that an inspector can show and change.
struct EveryKind {
    bool Bool = false;
    char16_t Char = 0;
    std::int16_t Short = 0;
    std::uint8_t Byte = 0;
    int Int = 0;
    std::int64_t Long = 0;
    float Float = 0;
    double Double = 0;
    std::string String;
    DateTime Date;
    SVector2 Vector2;
    SVector3 Vector3;
    SVector4 Vector4;
    Ref<SceneObject> Object3D;
    DummyEnumFlags Flags{};
    DummyEnum Enum{};
    std::any Object;
    int Property = 0;
    std::map<int, int> Dict{{1, 1}, {2, 2}};
    std::deque<int> Queue{1, 2};
    std::vector<std::any> List{3, 5};
    std::optional<float> NullableFloat = 1.0f;
    ::Color Color;
    ::Color32 Color32{};
    std::optional<::Color> NullableColor;
    std::optional<DummyEnumFlags> NullableFlags;
    std::optional<DummyEnum> NullableEnum;

    void SetDateTimeToNow();
    int Dequeue(); // returns -1 if the queue is empty
    void Enqueue(int i) { Queue.push_back(i); }
    void SetColor(float r, float g, float b, float a);
};
REFLECTED(EveryKind, Bool, Char, Short, Byte, Int, Long, Float, Double, String, Date, Vector2, Vector3, Vector4, Object3D, Flags, Enum, Object, Property,
          Dict, Queue, List, NullableFloat, Color, Color32, NullableColor, NullableFlags, NullableEnum)

class Class_Base : public Component {
public:
    static const TypeInfo &type();
    virtual const TypeInfo &GetType() const { return type(); }
    void PrintAllAutomaticProp() const; // logs the names of the properties that have a backing field
};

class Class_Public : public Class_Base {
public:
    EveryKind Fields;
    const TypeInfo &GetType() const override;
    void SetColor(float r, float g, float b, float a);
    std::string Test() const; // converts NullableFloat to a text and back
};

class Class_Private : public Class_Base {
public:
    EveryKind &operator()() { return fields_; }
    const TypeInfo &GetType() const override;

private:
    EveryKind fields_;
};

class Class_Static : public Class_Base {
public:
    static EveryKind &Fields();
    const TypeInfo &GetType() const override;
};

class DummyMono : public Component {
public:
    static inline int StaticInt = 0;
    float InstanceFloat = 0;
    std::map<int, std::string> InstanceDict;

    DummyMono() { SetDict(); }
    void Print_StaticInt() const;
    void SetDict() { InstanceDict = {{0, "0"}, {1, "1"}}; }
};

} // namespace GenericInspectorSampleCode
