#include "developer/samples/json_samples.h"

#include "engine/scene/scene_class.h"
#include "foundation/core/alt_debug.h"

SCENE_FIELDS(JsonReflector, TA)
SCENE_FIELDS(Quillet_ParseExample, Json_)

using AltDebug::Debug;

namespace {

// Returns nullopt if the text is not a valid JSON object.
std::optional<nlohmann::json> parseObject(const std::string &text) {
    nlohmann::json json = nlohmann::json::parse(text, nullptr, false);
    return json.is_object() ? std::optional(std::move(json)) : std::nullopt;
}

} // namespace

void JsonReflector::Test() {
    RootObject_ = {};
    if (const auto map = parseObject(TA))
        Reflect(RootObject_, *map);
    Debug::Log(RootObject_.BoolType);
    Debug::Log(RootObject_.FloatType);
    Debug::Log(RootObject_.IntType);
    Debug::Log(RootObject_.NullType ? RootObject_.NullType->NullField : "null");
}

std::optional<nlohmann::json> Quillet_ParseExample::GetDict() const {
    return parseObject(Json_);
}

std::optional<GenericRootObject> Quillet_ParseExample::ReflectNodeToRootObject(const std::optional<nlohmann::json> &map) {
    if (!map)
        return std::nullopt;
    GenericRootObject root;
    Reflect(root, *map, JsonLists::Read);
    return root;
}

// Logs the elements of the two lists of lists: records with two fields, and numbers.
void Quillet_ParseExample::Print2D() const {
    if (!GenericRootObject_)
        return;
    for (const auto &list : GenericRootObject_->ArrayOfArrayOfClass)
        for (const auto &record : list)
            Debug::Log("BClass_Float: ", record.BClass_Float, " BClass_Bool: ", record.BClass_Bool);
    for (const auto &list : GenericRootObject_->ArrayOfArrayOfStringConvertible)
        for (const int number : list)
            Debug::Log("ArrayOfArrayOfStringConvertible: ", number);
}
