#include "developer/panel_button.h"

#include "engine/scene/world.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"

void bindPanelButton(const char *object, std::function<void(Label *caption)> click) {
    for (const SceneObject *found : World::current().findObjects(object)) { // the panel is hidden as a whole
        Button *button = found->component<Button>();
        if (!button)
            continue;
        const auto labels = found->componentsBelow<Label>(true);
        button->clicked = Callback([click, label = Ref<Label>(labels.empty() ? nullptr : labels.front())] { click(label.get()); });
        return;
    }
}
