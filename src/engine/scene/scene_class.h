// SceneClass: the registered name and fields of a component class. Scene files and copies of templates use them to create
// and fill components. Each class lists its fields once, in its source file:
//
//     SCENE_FIELDS(UI_Single_Mode, J_Mode_Button, BackButton, ActionButton, speed)   // required references, values
//     SCENE_OPTIONAL(UI_Single_Mode, badge)                                          // references that may be missing
//     SCENE_NAMED(UI_Single_Mode, list_, "ScrollView")                               // refers to an object of another name
//     SCENE_PROPERTY(Label, text, &Label::text, &Label::setText)                     // has a getter and a setter
//     SCENE_CLASS(UI_Empty)                                                          // has no fields
//
// A Ref to an object or component is bound to the object that has the name of the field, below the component's own object. An
// array or vector of Refs is bound to numbered names (`ActionButton0`, `ActionButton1` …). All other fields are values that
// scene files set by attributes. When a template is copied, exactly these fields are copied.
#pragma once

#include "base/enum_names.h"
#include "base/for_each.h"
#include "engine/scene/math.h"
#include "engine/scene/scene_object.h"

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

// Finds the objects that the reference fields of one component refer to, and collects error messages.
class FieldBinder {
public:
    virtual ~FieldBinder() = default;
    // Returns nullptr, without an error message, if there is no object with this name.
    virtual SceneObject *find(std::string_view name) = 0;
    virtual void addError(const std::string &message) = 0;
};

// Maps each object and component of a template to its copy.
class CopyMap {
public:
    void add(const void *original, Referable *copy) { copies_[original] = copy; }
    // Returns the original itself if it does not belong to the template.
    template <class T>
    Ref<T> copyOf(const Ref<T> &original) const {
        const auto found = copies_.find(static_cast<const void *>(static_cast<const Referable *>(original.get())));
        return found == copies_.end() ? original : Ref<T>(dynamic_cast<T *>(found->second));
    }

private:
    std::unordered_map<const void *, Referable *> copies_;
};

// Finds a member by its name with a small first letter: "easeOut" for EaseOut. Returns nullptr if there is none.
const EnumMember *findEnumMember(std::string_view text, std::span<const EnumMember> members);

// Whether the address lies in a block of memory with this start and size.
inline bool isAddressWithin(const void *address, const void *start, std::size_t size) {
    const void *end = static_cast<const char *>(start) + size;
    return std::less_equal()(start, address) && std::less()(address, end);
}

// Converts the text of an attribute to a field's type. Returns false if the text is not valid. Specialise it for more types.
template <class T>
struct FieldParser;

template <>
struct FieldParser<std::string> {
    static bool parse(std::string_view text, std::string &value) { return value = text, true; }
};
template <>
struct FieldParser<bool> {
    static bool parse(std::string_view text, bool &value);
};
template <>
struct FieldParser<int> {
    static bool parse(std::string_view text, int &value);
};
template <>
struct FieldParser<float> {
    static bool parse(std::string_view text, float &value);
};
template <>
struct FieldParser<Vec2> {
    static bool parse(std::string_view text, Vec2 &value); // a single number sets both
};
template <>
struct FieldParser<Vec3> {
    static bool parse(std::string_view text, Vec3 &value); // the third number may be missing and is then 0
};
// Several texts, separated by "|".
template <>
struct FieldParser<std::vector<std::string>> {
    static bool parse(std::string_view text, std::vector<std::string> &value);
};
// For enumerations with ENUM_NAMES; see findEnumMember.
template <class T>
    requires std::is_enum_v<T>
struct FieldParser<T> {
    static bool parse(std::string_view text, T &value) {
        const EnumMember *member = findEnumMember(text, enumMembers(T()));
        if (member)
            value = static_cast<T>(member->value);
        return member != nullptr;
    }
};

// How fields of this type are parsed, copied and bound. The general version is for values, which need no binding.
template <class T>
struct FieldTraits {
    static constexpr bool kIsReference = false;
    static bool parse(std::string_view text, T &value) { return FieldParser<T>::parse(text, value); }
    static void copy(const T &from, T &to, const CopyMap &) { to = from; }
    static void bind(T &, const std::string &, bool, FieldBinder &) {}
};

template <class T>
struct FieldTraits<Ref<T>> {
    static constexpr bool kIsReference = true;
    static bool parse(std::string_view, Ref<T> &) { return false; }
    static void copy(const Ref<T> &from, Ref<T> &to, const CopyMap &copies) { to = copies.copyOf(from); }
    // Makes the field refer to the object with this name or, if T is a component class, to the object's component.
    static void bind(Ref<T> &field, const std::string &name, bool optional, FieldBinder &binder) {
        SceneObject *object = binder.find(name);
        if (!object) {
            if (!optional)
                binder.addError("no object \"" + name + "\"");
            return;
        }
        if constexpr (std::is_same_v<T, SceneObject>)
            field = object;
        else if (!(field = object->component<T>()))
            binder.addError("the object \"" + name + "\" has no component of the field's type");
    }
};

template <class T, std::size_t N>
struct FieldTraits<std::array<Ref<T>, N>> {
    using Field = std::array<Ref<T>, N>;
    static constexpr bool kIsReference = true;
    static bool parse(std::string_view, Field &) { return false; }
    static void copy(const Field &from, Field &to, const CopyMap &copies) {
        for (std::size_t i = 0; i < N; ++i)
            to[i] = copies.copyOf(from[i]);
    }
    static void bind(Field &field, const std::string &name, bool optional, FieldBinder &binder) {
        for (std::size_t i = 0; i < N; ++i)
            FieldTraits<Ref<T>>::bind(field[i], name + std::to_string(i), optional, binder);
    }
};

// Refers to all objects with this name and a number, starting from 0. Without SCENE_OPTIONAL, there has to be at least one.
template <class T>
struct FieldTraits<std::vector<Ref<T>>> {
    using Field = std::vector<Ref<T>>;
    static constexpr bool kIsReference = true;
    static bool parse(std::string_view, Field &) { return false; }
    static void copy(const Field &from, Field &to, const CopyMap &copies) {
        to.clear();
        for (const Ref<T> &reference : from)
            to.push_back(copies.copyOf(reference));
    }
    // Binds the list to the objects NAME0, NAME1 … as far as they exist.
    static void bind(Field &field, const std::string &name, bool optional, FieldBinder &binder) {
        field.clear();
        while (binder.find(name + std::to_string(field.size()))) {
            Ref<T> reference;
            FieldTraits<Ref<T>>::bind(reference, name + std::to_string(field.size()), false, binder);
            field.push_back(reference);
        }
        if (field.empty() && !optional)
            binder.addError("no object \"" + name + "0\"");
    }
};

class SceneField {
public:
    SceneField(std::string name, bool isReference) : name_(std::move(name)), isReference_(isReference) {}
    virtual ~SceneField() = default;
    const std::string &name() const { return name_; }
    bool isReference() const { return isReference_; }
    // Sets the field's value. Returns false if the text is not valid for its type.
    virtual bool setFromText(Component &component, std::string_view text) const = 0;
    virtual void copy(const Component &from, Component &to, const CopyMap &copies) const = 0;
    virtual void bind(Component &component, FieldBinder &binder) const = 0;
    virtual bool containsAddress(const void *address, const Component &component) const = 0;

private:
    std::string name_;
    bool isReference_;
};

class SceneClass {
public:
    template <class T>
    static SceneClass &of(const char *name);

    const std::string &name() const { return name_; }
    // Whether the address lies within the component, which has to be of this class.
    bool containsAddress(const void *address, const Component &component) const;
    // Adds a component of this class. Returns nullptr for abstract classes, which are registered only for their fields.
    Component *addTo(SceneObject &object) const { return add_ ? add_(object) : nullptr; }

    template <class T, class Owner, class Member>
    SceneClass &field(const char *name, Member Owner::*member, bool optional = false);
    template <class T, class Value, class Get, class Set>
    SceneClass &property(const char *name, Get get, Set set);

    // Both return nullptr if the class is not registered.
    static const SceneClass *find(std::string_view name);
    static const SceneClass *find(const Component &component);
    // The fields of the component's class and its base classes.
    static std::span<const SceneField *const> fieldsOf(const Component &component);

private:
    explicit SceneClass(std::string name) : name_(std::move(name)) {}
    static SceneClass &findOrCreate(std::type_index type, const char *name);

    std::string name_;
    std::size_t size_ = 0; // of one component
    Component *(*add_)(SceneObject &) = nullptr;
    bool (*isInstance_)(const Component &) = nullptr;
    std::vector<std::unique_ptr<SceneField>> fields_;
};

// Registers a component class under its name, so that scene files can create its components. The macros below call this.
template <class T>
SceneClass &SceneClass::of(const char *name) {
    SceneClass &entry = findOrCreate(typeid(T), name);
    if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
        entry.add_ = [](SceneObject &object) -> Component * { return &object.add<T>(); };
    entry.size_ = sizeof(T);
    entry.isInstance_ = [](const Component &component) { return dynamic_cast<const T *>(&component) != nullptr; };
    return entry;
}

// Registers a member variable as a field that scene files can set.
template <class T, class Owner, class Member>
SceneClass &SceneClass::field(const char *name, Member Owner::*member, bool optional) {
    // Reads, copies and binds this member of any component of class T. `Owner` is the class that declares it: T or a base class.
    struct MemberField : SceneField {
        Member Owner::*member;
        bool optional;
        MemberField(const char *name, Member Owner::*m, bool o)
            : SceneField(name, FieldTraits<Member>::kIsReference), member(m), optional(o) {}
        // Casts to T first, because Owner may be a base class that is not derived from Component.
        static Member &memberOf(Component &component, Member Owner::*m) { return dynamic_cast<T &>(component).*m; }
        bool setFromText(Component &component, std::string_view text) const override {
            return FieldTraits<Member>::parse(text, memberOf(component, member));
        }
        void copy(const Component &from, Component &to, const CopyMap &copies) const override {
            FieldTraits<Member>::copy(memberOf(const_cast<Component &>(from), member), memberOf(to, member), copies);
        }
        void bind(Component &component, FieldBinder &binder) const override {
            FieldTraits<Member>::bind(memberOf(component, member), name(), optional, binder);
        }
        bool containsAddress(const void *address, const Component &component) const override {
            return isAddressWithin(address, &memberOf(const_cast<Component &>(component), member), sizeof(Member));
        }
    };
    fields_.push_back(std::make_unique<MemberField>(name, member, optional));
    return *this;
}

// Registers a value that scene files can set through a setter.
template <class T, class Value, class Get, class Set>
SceneClass &SceneClass::property(const char *name, Get get, Set set) {
    // Scene files set the value of a component through `set`. `get` is only used when a component is copied.
    struct Property : SceneField {
        Get get;
        Set set;
        Property(const char *name, Get g, Set s) : SceneField(name, /* isReference */ false), get(g), set(s) {}
        bool setFromText(Component &component, std::string_view text) const override {
            Value value{};
            if (!FieldParser<Value>::parse(text, value))
                return false;
            std::invoke(set, dynamic_cast<T &>(component), value);
            return true;
        }
        void copy(const Component &from, Component &to, const CopyMap &) const override {
            std::invoke(set, dynamic_cast<T &>(to), std::invoke(get, dynamic_cast<const T &>(from)));
        }
        // Only fields that refer to other objects need these. They are bound by name, and found by address for error messages.
        void bind(Component &, FieldBinder &) const override {}
        bool containsAddress(const void *, const Component &) const override { return false; }
    };
    fields_.push_back(std::make_unique<Property>(name, get, set));
    return *this;
}

#define SCENE_JOIN_(a, b) a##b
#define SCENE_JOIN(a, b) SCENE_JOIN_(a, b)
#define SCENE_REGISTER(Class) \
    [[maybe_unused]] static const SceneClass &SCENE_JOIN(sceneClass, __COUNTER__) = SceneClass::of<Class>(#Class)

#define SCENE_REQUIRED_FIELD(Class, member) .template field<Class>(#member, &Class::member)
#define SCENE_OPTIONAL_FIELD(Class, member) .template field<Class>(#member, &Class::member, true)

#define SCENE_CLASS(Class) SCENE_REGISTER(Class);
#define SCENE_FIELDS(Class, ...) SCENE_REGISTER(Class) FOR_EACH(SCENE_REQUIRED_FIELD, Class, __VA_ARGS__);
#define SCENE_OPTIONAL(Class, ...) SCENE_REGISTER(Class) FOR_EACH(SCENE_OPTIONAL_FIELD, Class, __VA_ARGS__);
#define SCENE_NAMED(Class, member, objectName) SCENE_REGISTER(Class).template field<Class>(objectName, &Class::member);
#define SCENE_PROPERTY(Class, name, getter, setter) \
    SCENE_REGISTER(Class) \
        .template property<Class, std::remove_cvref_t<decltype(std::invoke(getter, std::declval<const Class &>()))>>( \
            #name, getter, setter);
