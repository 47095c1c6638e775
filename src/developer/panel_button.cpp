#include "developer/panel_button.h"

#include "engine/scene/world.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"

// Sets what a button of the developers' panel does. `onClick` receives its caption, or nullptr if it has none.
void bindPanelButton(const char *name, std::function<void(Label *caption)> onClick) {
    for (const SceneObject *object : World::current().findObjects(name)) { // also finds inactive objects, because the panel is hidden at first
        Button *button = object->component<Button>();
        if (!button)
            continue;
        const auto labels = object->componentsBelow<Label>(/* includeInactive */ true);
        button->clicked = Callback([onClick, caption = Ref<Label>(labels.empty() ? nullptr : labels.front())] { onClick(caption.get()); });
        return;
    }
}
