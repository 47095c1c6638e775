// Ref<T> refers to a scene object or component without owning it. When the target is destroyed, the reference becomes
// null, however long it is kept. It is as cheap to copy as a pointer. Dereferencing a null reference logs which field it
// was and aborts the program: either the field is missing in its class's SCENE_FIELDS, or its target was destroyed.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

// Base class of everything that a Ref can point to. Each object occupies a slot in a global table, which tells the
// references whether their target still exists. Later objects reuse the slots of destroyed ones.
class Referable {
public:
    Referable(const Referable &) = delete;
    Referable &operator=(const Referable &) = delete;

    bool alive() const { return slot_ != 0; }

    // Identifies one object for ever: the generation distinguishes it from others that used the same slot.
    struct ReferenceId {
        std::uint32_t slot = 0;
        std::uint32_t generation = 0;
        bool operator==(const ReferenceId &) const = default;
    };
    ReferenceId referenceId() const;
    static bool isAlive(ReferenceId id);

protected:
    Referable();
    virtual ~Referable() { invalidateReferences(); }
    // Makes all references to this object null, although its memory may be freed later.
    void invalidateReferences();

private:
    std::uint32_t slot_;
};

// Logs which field the reference is and aborts the program. `function` is the signature of the calling member function of
// Ref, which contains the type of the target.
[[noreturn]] void abortOnNullReference(const void *reference, std::string_view function);

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T *target) : target_(target), id_(target ? idOf(target) : Referable::ReferenceId{}) {}
    template <class U>
        requires std::convertible_to<U *, T *>
    Ref(const Ref<U> &other) : target_(other.target_), id_(other.id_) {}

    T *get() const { return Referable::isAlive(id_) ? target_ : nullptr; }
    T *operator->() const { return &**this; }
    T &operator*() const {
        if (T *target = get()) [[likely]]
            return *target;
        abortOnNullReference(this, __PRETTY_FUNCTION__);
    }
    explicit operator bool() const { return get() != nullptr; }
    operator T *() const { return get(); }

    // Stays the same after the target was destroyed, so it can still tell two targets apart.
    Referable::ReferenceId referenceId() const { return id_; }

private:
    template <class U>
    friend class Ref;

    static Referable::ReferenceId idOf(const T *target) { return target->Referable::referenceId(); }

    T *target_ = nullptr;
    Referable::ReferenceId id_;
};
