// CustomExtension: walks, searches and small changes of the scene's tree that many screens need.
#pragma once

#include "engine/platform/audio.h"
#include "engine/scene/scene_object.h"

#include <cmath>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CustomExtension {
public:
    // Called with an object, its depth and its place among its siblings.
    using Visitor = std::function<void(SceneObject &, int depth, int index)>;

    // --- Everything below an object, level by level; the object itself is left alone.
    static void BreathFirstSearch(SceneObject &root, const Visitor &visitor);
    static void DepthFirstSearch(SceneObject *node, const Visitor &visitor, int depth, int index); // the node first
    static void SetDescendantCollider(SceneObject &root, bool enable);
    static void SetDescendantRenderer(SceneObject &root, bool enable);
    static void PlayDescendantParticle(SceneObject &root);
    static void PauseDescendantParticle(SceneObject &root);
    static void PlayDescendantAnimation(SceneObject &root);
    static void StopDescendantAnimation(SceneObject &root);
    static void PauseDescendantAnimation(SceneObject &root);
    static void ResumeDescendantAnimation(SceneObject &root);
    static Component *GetFrontMostCollider(SceneObject &root); // the nearest one
    template <class T>
    static std::vector<T *> GetComponentsFromTree(SceneObject &root) {
        std::vector<T *> found;
        BreathFirstSearch(root, [&](SceneObject &object, int, int) {
            if (T *component = object.component<T>())
                found.push_back(component);
        });
        return found;
    }
    template <class T>
    static T *GetComponentFromTree(SceneObject &root) { // the last one
        const auto all = GetComponentsFromTree<T>(root);
        return all.empty() ? nullptr : all.back();
    }

    // --- Names.
    static SceneObject *FindDescendant(SceneObject *node, const std::vector<std::string> &names); // one level a name
    template <class T>
    static T *FindComponent(SceneObject *node, const std::vector<std::string> &names) {
        const SceneObject *found = FindDescendant(node, names);
        return found ? found->component<T>() : nullptr;
    }
    static SceneObject *FindObject_FullPath(std::string_view path);
    static std::optional<std::string> RelativePath(const SceneObject &node, const SceneObject &ancestor);
    static std::string FullName(const SceneObject &object);
    static SceneObject *FindAncestor(const SceneObject *node, std::string_view name);
    static SceneObject *GetAncestor(SceneObject &node, int depth); // below 0: the topmost
    // Behind what the list holds already: the parent first, the topmost object last.
    static std::vector<SceneObject *> GetAncestors(const SceneObject &node, std::vector<SceneObject *> list = {});

    // --- Places.
    static void Set_X(SceneObject &object, float value) { set(object, 0, value); }
    static void Set_Y(SceneObject &object, float value) { set(object, 1, value); }
    static void Set_Z(SceneObject &object, float value) { set(object, 2, value); }
    static void SetLocal_X(SceneObject &object, float value) { setLocal(object, 0, value); }
    static void SetLocal_Y(SceneObject &object, float value) { setLocal(object, 1, value); }
    static void SetLocal_Z(SceneObject &object, float value) { setLocal(object, 2, value); }
    static void Shift_X(SceneObject &object, float offset) { set(object, 0, object.position().x + offset); }
    static void Shift_Y(SceneObject &object, float offset) { set(object, 1, object.position().y + offset); }
    static void Shift_Z(SceneObject &object, float offset) { set(object, 2, object.position().z + offset); }
    static void ShiftLocal_X(SceneObject &object, float offset) { setLocal(object, 0, object.localPosition().x + offset); }
    static void ShiftLocal_Y(SceneObject &object, float offset) { setLocal(object, 1, object.localPosition().y + offset); }
    static void ShiftLocal_Z(SceneObject &object, float offset) { setLocal(object, 2, object.localPosition().z + offset); }
    // False, and nothing changed, when the parent has no size on an axis that wants none.
    static bool SetLossyScale(SceneObject &object, Vec3 scale);
    static bool SetLossyScale(SceneObject &object, float s) { return SetLossyScale(object, Vec3(s)); }

    // --- Copies and components.
    static SceneObject &Instantiate(const SceneObject &templateObject) { return Instantiate(templateObject, templateObject.position()); }
    static SceneObject &Instantiate(const SceneObject &templateObject, Vec3 position);
    static void DestroyDelay(Component *owner, SceneObject *object, float seconds);
    static Task DestroyDelay_Co(Ref<SceneObject> object, float seconds);
    static Running SetAudioCallback(Component &owner, AudioSource &source, std::function<void()> callback);
    static Task WaitForAudioFinish(Ref<AudioSource> source, std::function<void()> callback);
    template <class T>
    static T &EnsureCompo(SceneObject &object) {
        T *found = object.component<T>();
        return found ? *found : object.add<T>();
    }
    template <class T>
    static T &EnsureCompo(const Component &neighbour) { return EnsureCompo<T>(neighbour.object()); }
    template <class T>
    static bool KillCompo(SceneObject &object) {
        T *found = object.component<T>();
        if (found)
            found->destroy();
        return found != nullptr;
    }
    template <class T>
    static std::vector<T *> GetInterfaceComponents(const SceneObject &object) { return object.components<T>(); }
    template <class T>
    static T *GetInterfaceComponent(const SceneObject &object) { // the last one
        const auto all = object.components<T>();
        return all.empty() ? nullptr : all.back();
    }

    // "UI_Shop::OnBuy" for GetMethodName<&UI_Shop::OnBuy>(), several with nothing between them. The methods are named
    // where a callback is made: the callback itself no longer knows.
    template <auto... methods>
    static std::string GetMethodName() { return (std::string() + ... + methodName<methods>()); }

    // --- Whole numbers: a member's, or the nearest one, halves to the even. None outside the range of an int.
    template <class T>
        requires std::is_enum_v<T>
    static int EnumToInt(T member) { return static_cast<int>(member); }
    static std::optional<int> EnumToInt(double value) {
        const double whole = std::nearbyint(value);
        return whole >= -2147483648.0 && whole <= 2147483647.0 ? std::optional(static_cast<int>(whole)) : std::nullopt;
    }
    static int BoolToInt(bool b) { return b; }
    static bool IntToBool(int i) { return i != 0; }

private:
    // The compiler writes the argument into the function's own name: "... [with auto method = &UI_Shop::OnBuy; ...".
    template <auto method>
    static std::string methodName() {
        std::string_view name = __PRETTY_FUNCTION__;
        name.remove_prefix(name.find_first_not_of("&(", name.find("= ") + 2));
        return std::string(name.substr(0, name.find_first_of(";])")));
    }
    static void set(SceneObject &object, int axis, float value);
    static void setLocal(SceneObject &object, int axis, float value);
};
