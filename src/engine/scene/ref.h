// Ref<T> refers to a scene object or component without owning it. Once that is destroyed the reference
// reads as none, however long it is kept. It is as cheap to copy as a pointer. Following one that reads as none ends the
// program with its name: such a field was forgotten in its class's SCENE_FIELDS, or its object is gone.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

// What a Ref can point to. Each one holds a slot in a table of lives; ending a life frees the slot for another.
class Referable {
public:
    Referable(const Referable &) = delete;
    Referable &operator=(const Referable &) = delete;

    bool alive() const { return slot_ != 0; }

    struct ReferenceId {
        std::uint32_t slot = 0;
        std::uint32_t number = 0;
        bool operator==(const ReferenceId &) const = default;
    };
    ReferenceId referenceId() const;
    static bool isAlive(ReferenceId life);

protected:
    Referable();
    virtual ~Referable() { invalidateReferences(); }
    // From here on all references read as none, though the memory stays for a while.
    void invalidateReferences();

private:
    std::uint32_t slot_;
};

// Says which reference it was; `function` holds the kind that it refers to.
[[noreturn]] void abortOnNullReference(const void *reference, std::string_view function);

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T *target) : target_(target), life_(target ? lifeOf(target) : Referable::ReferenceId{}) {}
    template <class U>
        requires std::convertible_to<U *, T *>
    Ref(const Ref<U> &other) : target_(other.target_), life_(other.life_) {}

    T *get() const { return Referable::isAlive(life_) ? target_ : nullptr; }
    T *operator->() const { return &**this; }
    T &operator*() const {
        if (T *target = get()) [[likely]]
            return *target;
        abortOnNullReference(this, __PRETTY_FUNCTION__); // which clang-tidy reads, too
    }
    explicit operator bool() const { return get() != nullptr; }
    operator T *() const { return get(); }

    // Tells two targets apart even after both are gone.
    Referable::ReferenceId referenceId() const { return life_; }

private:
    template <class U>
    friend class Ref;

    static Referable::ReferenceId lifeOf(const T *target) { return target->Referable::referenceId(); }

    T *target_ = nullptr;
    Referable::ReferenceId life_;
};
