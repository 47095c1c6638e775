#include "developer/samples/inspector_samples.h"

#include "engine/scene/scene_class.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/string_extension.h"

namespace GenericInspectorSampleCode {

SCENE_CLASS(Class_Public)
SCENE_CLASS(Class_Private)
SCENE_CLASS(Class_Static)
SCENE_FIELDS(DummyMono, InstanceFloat)

using AltDebug::Debug;

namespace {

// Returns the description of a class whose members are those of EveryKind. Class_Static::Fields() is an object of that type, from which
// eachField takes the names.
TypeInfo describeType(const char *name, bool isStatic, bool isPublic) {
    TypeInfo type{.name = name, .base = &Class_Base::type()};
    eachField(Class_Static::Fields(), [&](const std::string &field, const auto &) {
        const bool isProperty = field == "Property";
        if (isProperty)
            type.members.push_back({MemberInfo::Property, field, isStatic, isPublic});
        type.members.push_back({MemberInfo::Field, isProperty ? ReflectionTool::GetBackingFieldNameFromProperty(field) : field, isStatic, isPublic && !isProperty});
    });
    for (const char *method : {"SetDateTimeToNow", "Dequeue", "Enqueue", "SetColor"})
        type.members.push_back({MemberInfo::Method, method, isStatic, true, {typeid(GenericInspectorAttribute)}});
    return type;
}

} // namespace

void EveryKind::SetDateTimeToNow() {
    Debug::Log("Char");
    Date = DateTimeWithZoneHK::Now();
}

int EveryKind::Dequeue() {
    if (Queue.empty())
        return -1;
    const int next = Queue.front();
    Queue.pop_front();
    return next;
}

void EveryKind::SetColor(float r, float g, float b, float a) {
    Color = {r, g, b, a};
    Color32 = ColorExtension::HexToColor32(ColorExtension::ToHex(Color));
    Color32[3] = static_cast<std::uint8_t>(Color.packed() >> 24);
}

const TypeInfo &Class_Base::type() {
    static const TypeInfo type{.name = "Class_Base", .members = {{MemberInfo::Method, "PrintAllAutomaticProp"}}, .isAbstract = true};
    return type;
}
const TypeInfo &Class_Public::GetType() const {
    static const TypeInfo type = describeType("Class_Public", false, true);
    return type;
}
const TypeInfo &Class_Private::GetType() const {
    static const TypeInfo type = describeType("Class_Private", false, false);
    return type;
}
const TypeInfo &Class_Static::GetType() const {
    static const TypeInfo type = describeType("Class_Static", true, true);
    return type;
}

void Class_Base::PrintAllAutomaticProp() const {
    for (const MemberInfo *field : ReflectionTool::CollectMemberInfo(GetType(), MemberInfo::Field, true, true, true, true))
        if (ReflectionTool::IsBackingField(*field))
            Debug::Log(ReflectionTool::GetPropertyNameFromBackingField(field->name));
}

void Class_Public::SetColor(float r, float g, float b, float a) {
    Fields.SetColor(r, g, b, a);
    Fields.NullableColor = Fields.Color;
}

std::string Class_Public::Test() const {
    const TypeDescriptor floatType{.name = "Single"}, nullableType{.name = "Nullable", .wrapped = &floatType};
    const std::string text = Fields.NullableFloat ? toText(*Fields.NullableFloat) : "null";
    const DynamicValue value = StringExtension::StringToSpecificType(text, nullableType);
    const float *number = std::get_if<float>(&value);
    return number ? toText(*number) : "";
}

EveryKind &Class_Static::Fields() {
    static EveryKind fields;
    return fields;
}

void DummyMono::Print_StaticInt() const {
    Debug::Log("Print_StaticInt = ", StaticInt);
}

} // namespace GenericInspectorSampleCode
