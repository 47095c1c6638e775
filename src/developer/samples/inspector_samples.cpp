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

void Class_Base::PrintAllAutomaticProp() const {
    Debug::Log("Property");
}

void Class_Public::SetColor(float r, float g, float b, float a) {
    Fields.SetColor(r, g, b, a);
    Fields.NullableColor = Fields.Color;
}

std::string Class_Public::Test() const {
    const TypeDescriptor single{.name = "Single"}, absentOrNot{.name = "Nullable", .wrapped = &single};
    const std::string text = Fields.NullableFloat ? textForm(*Fields.NullableFloat) : "null";
    const DynamicValue value = StringExtension::StringToSpecificType(text, absentOrNot);
    const float *number = std::get_if<float>(&value);
    return number ? textForm(*number) : "";
}

EveryKind &Class_Static::Fields() {
    static EveryKind fields;
    return fields;
}

void DummyMono::Print_StaticInt() const {
    Debug::Log("Print_StaticInt = ", StaticInt);
}

} // namespace GenericInspectorSampleCode
