// Finds what a player can press with a finger or the mouse.
#pragma once

#include "engine/widgets/button.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/widget_system.h"

#include <vector>

// Returns the middle of the area in which the object can be touched, on the canvas.
inline Vec2 touchCentre(const SceneObject &object) {
    const Rect area = object.component<BoxCollider>()->onCanvas();
    return (area.low + area.high) / 2.f;
}

// Returns the visible buttons and text fields that nothing covers at their middle.
inline std::vector<SceneObject *> findTouchableObjects(WidgetSystem &widgets) {
    std::vector<SceneObject *> objects;
    const auto addIfTouchable = [&](SceneObject &object) {
        const BoxCollider *collider = object.component<BoxCollider>();
        if (collider && collider->enabled() && widgets.objectAt(touchCentre(object)) == &object)
            objects.push_back(&object);
    };
    for (const Button *button : World::current().findAll<Button>())
        addIfTouchable(button->object());
    for (const TextInput *field : World::current().findAll<TextInput>())
        addIfTouchable(field->object());
    return objects;
}
