// XmlSerialization: stores reflected records (see ReflectionTool) in XML files, with an element for each field:
//
//     <PlayerSave><INT>3</INT><SubClasss><SubClass><Float>1.5</Float></SubClass></SubClasss></PlayerSave>
#pragma once

#include "base/files.h"
#include "spare/reflection_tool.h"

#include <pugixml.hpp>

#include <sstream>

class XmlSerialization {
public:
    // Returns false if the file cannot be written.
    template <Reflected Record>
    static bool Serialize(const Record &record, const std::string &path) {
        pugi::xml_document document;
        write(document, reflectedName(record), record);
        std::ostringstream text;
        document.save(text, "  ");
        return Files::current().write(path, text.str());
    }
    // Returns nothing if there is no such file or it contains another record. Fields that are missing in the file keep their defaults.
    template <Reflected Record>
    static std::optional<Record> Deserialize(const std::string &path) {
        pugi::xml_document document;
        Record record;
        const auto text = Files::current().read(path);
        if (!text || !document.load_string(text->c_str()) || !document.child(reflectedName(record)))
            return std::nullopt;
        read(document.child(reflectedName(record)), record);
        return record;
    }

private:
    template <class Value>
    static void write(pugi::xml_node parent, const char *name, const Value &value) {
        pugi::xml_node node = parent.append_child(name);
        if constexpr (Reflected<Value>) {
            eachField(value, [&node](const char *field, const auto &fieldValue) { write(node, field, fieldValue); });
        } else if constexpr (ReflectionTool::IsList<Value>) {
            for (const auto &element : value)
                write(node, elementName(element), element);
        } else {
            node.text().set(ReflectionTool::FieldValueToString_Conversion(value).c_str());
        }
    }
    template <class Value>
    static void read(pugi::xml_node node, Value &value) {
        if constexpr (Reflected<Value>) {
            eachField(value, [&node](const char *field, auto &fieldValue) {
                if (const pugi::xml_node child = node.child(field))
                    read(child, fieldValue);
            });
        } else if constexpr (ReflectionTool::IsList<Value>) {
            for (const pugi::xml_node child : node)
                read(child, value.emplace_back());
        } else {
            value = ReflectionTool::StringToFieldValue_Conversion<Value>(node.text().get()).value_or(Value());
        }
    }
    template <class Element>
    static const char *elementName(const Element &element) {
        if constexpr (Reflected<Element>)
            return reflectedName(element);
        else
            return "value";
    }
};
