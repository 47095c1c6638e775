// Fills the fields of a reflected record (see ReflectionTool) from the values of the same names in a JSON object. A value of the
// wrong type makes the field empty.
#pragma once

#include "spare/reflection_tool.h"

#include <nlohmann/json.hpp>

enum class JsonLists { Skipped, Read };

template <Reflected Record>
void Reflect(Record &record, const nlohmann::json &map, JsonLists lists = JsonLists::Skipped);

template <class Field>
void reflectValue(Field &field, const nlohmann::json &value, JsonLists lists) {
    if constexpr (ReflectionTool::IsList<Field>) {
        if (lists == JsonLists::Skipped || !value.is_array())
            return;
        for (const nlohmann::json &item : value) {
            if (Reflected<typename Field::value_type> && !item.is_object())
                continue; // only an object can fill a record
            typename Field::value_type element{};
            reflectValue(element, item, lists);
            field.push_back(std::move(element));
        }
    } else if constexpr (Reflected<Field>) { // a record
        if (value.is_object())
            Reflect(field, value, lists);
    } else if constexpr (requires { field.emplace(); }) { // std::optional
        if (value.is_object())
            reflectValue(field.emplace(), value, lists);
    } else if (value.is_primitive() && !value.is_null()) {
        const std::string text = value.is_string() ? value.template get<std::string>() : value.dump();
        field = ReflectionTool::StringToFieldValue_Conversion<Field>(text).value_or(Field());
    }
}

template <Reflected Record>
void Reflect(Record &record, const nlohmann::json &map, JsonLists lists) {
    eachField(record, [&map, lists](const char *name, auto &field) {
        const auto value = map.find(name);
        if (value == map.end())
            return;
        field = {};
        reflectValue(field, *value, lists);
    });
}
