#include "engine/scene/scene_class.h"

#include "engine/scene/world.h"

#include "base/log.h"

#include <cctype>
#include <charconv>
#include <cstdlib>
#include <map>

namespace {

struct Registry {
    std::unordered_map<std::type_index, std::unique_ptr<SceneClass>> byType;
    std::map<std::string, const SceneClass *, std::less<>> byName;
    std::unordered_map<std::type_index, std::vector<const SceneField *>> fields;
};

Registry &registry() {
    static Registry classes;
    return classes;
}

// Parses numbers that are separated by spaces or commas, and returns how many there are. Returns -1 if there are more than
// `maxCount`, or if the text contains anything else.
int parseNumbers(std::string_view text, float *values, int maxCount) {
    const char *position = text.data(), *const end = position + text.size();
    int count = 0;
    while (true) {
        while (position < end && (*position == ' ' || *position == ','))
            ++position;
        if (position == end)
            return count;
        if (count == maxCount)
            return -1;
        const auto [next, error] = std::from_chars(position, end, values[count]);
        if (error != std::errc())
            return -1;
        position = next;
        ++count;
    }
}

// Copies a tree of objects. The fields of the components are copied afterwards, when all copies exist.
struct TreeCopy {
    CopyMap copies;
    std::vector<std::pair<const Component *, Component *>> components; // originals and their copies

    // Copies an object with its components and children, and notes which copy belongs to which original. The fields of the
    // components still have their initial values.
    std::unique_ptr<SceneObject> copy(const SceneObject &original) {
        auto object = SceneObject::createDetached(original.name());
        object->setLocalPosition(original.localPosition());
        object->setLocalRotation(original.localRotation());
        object->setLocalScale(original.localScale());
        object->setLayer(original.layer());
        object->setActive(original.activeSelf());
        copies.add(static_cast<const Referable *>(&original), object.get());
        for (const auto &component : original.allComponents()) {
            const SceneClass *sceneClass = SceneClass::find(*component);
            Component *added = sceneClass ? sceneClass->addTo(*object) : nullptr;
            if (!added) {
                Log::error("a component of " + original.name() + " cannot be copied: its class is not registered");
                continue;
            }
            added->setEnabled(component->enabled());
            copies.add(static_cast<const Referable *>(component.get()), added);
            components.emplace_back(component.get(), added);
        }
        for (const auto &child : original.children())
            object->addChild(copy(*child));
        return object;
    }
};

} // namespace

bool FieldParser<bool>::parse(std::string_view text, bool &value) {
    value = text == "true";
    return value || text == "false";
}

bool FieldParser<int>::parse(std::string_view text, int &value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size();
}

bool FieldParser<float>::parse(std::string_view text, float &value) {
    return parseNumbers(text, &value, 1) == 1;
}

bool FieldParser<Vec2>::parse(std::string_view text, Vec2 &value) {
    const int count = parseNumbers(text, &value.x, 2);
    if (count == 1)
        value.y = value.x;
    return count >= 1;
}

bool FieldParser<Vec3>::parse(std::string_view text, Vec3 &value) {
    value.z = 0;
    return parseNumbers(text, &value.x, 3) >= 2;
}

// Splits the text at each `|`.
bool FieldParser<std::vector<std::string>>::parse(std::string_view text, std::vector<std::string> &value) {
    value.clear();
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('|'), text.size());
        value.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return true;
}

// Finds an enumerator by its name in scene files, where it starts with a small letter: "easeOut" for EaseOut.
const EnumMember *findEnumMember(std::string_view text, std::span<const EnumMember> members) {
    for (const EnumMember &member : members)
        if (!text.empty() && text[0] == std::tolower(member.name[0]) && text.substr(1) == member.name.substr(1))
            return &member;
    return nullptr;
}

SceneClass &SceneClass::findOrCreate(std::type_index type, const char *name) {
    auto &entry = registry().byType[type];
    if (!entry) {
        entry.reset(new SceneClass(name));
        registry().byName[name] = entry.get();
    }
    return *entry;
}

const SceneClass *SceneClass::find(std::string_view name) {
    const auto found = registry().byName.find(name);
    return found == registry().byName.end() ? nullptr : found->second;
}

const SceneClass *SceneClass::find(const Component &component) {
    const auto found = registry().byType.find(typeid(component));
    return found == registry().byType.end() ? nullptr : found->second.get();
}

// Returns the fields of the component's class and its base classes. They are collected once for each class.
std::span<const SceneField *const> SceneClass::fieldsOf(const Component &component) {
    const auto [entry, isNew] = registry().fields.try_emplace(typeid(component));
    if (isNew)
        for (const auto &[name, sceneClass] : registry().byName)
            if (sceneClass->isInstance_(component))
                for (const auto &field : sceneClass->fields_)
                    entry->second.push_back(field.get());
    return entry->second;
}

bool SceneClass::containsAddress(const void *address, const Component &component) const {
    return isAddressWithin(address, dynamic_cast<const void *>(&component), size_);
}

namespace {

// Returns the object, class and field that a reference belongs to: "Shop: UI_Shop::BackButton".
std::string describeReference(const void *reference) {
    if (!World::exists())
        return "a reference";
    for (const Component *component : World::current().findAll<Component>(/* includeInactive */ true)) {
        const SceneClass *sceneClass = SceneClass::find(*component);
        if (!sceneClass || !sceneClass->containsAddress(reference, *component))
            continue;
        const std::string owner = component->name() + ": " + sceneClass->name();
        for (const SceneField *field : SceneClass::fieldsOf(*component))
            if (field->containsAddress(reference, *component))
                return owner + "::" + field->name();
        return owner + ": a field that is not in its SCENE_FIELDS";
    }
    return "a reference outside the scene's components";
}

} // namespace

// Ends the program after somebody has used a reference to an object that does not exist, and logs which reference it was.
void abortOnNullReference(const void *reference, std::string_view function) {
    // The signature of Ref's member function ends in "[with T = SceneObject]" or "[T = SceneObject]".
    std::string_view type = function.substr(std::min(function.find("T = "), function.size()));
    type.remove_prefix(std::min<std::size_t>(4, type.size()));
    type = type.substr(0, type.find_first_of(";]"));
    Log::error(describeReference(reference) + " refers to no " + std::string(type));
    std::abort();
}

// Copies a template with its descendants. References within the template become references within the copy, for which all
// copies have to exist before any field is copied.
SceneObject &SceneObject::createCopy(const SceneObject &templateObject, SceneObject *parent) {
    TreeCopy tree;
    auto copy = tree.copy(templateObject);
    for (const auto &[original, component] : tree.components)
        for (const SceneField *field : SceneClass::fieldsOf(*original))
            field->copy(*original, *component, tree.copies);
    return parent ? parent->addChild(std::move(copy)) : World::current().add(std::move(copy));
}
