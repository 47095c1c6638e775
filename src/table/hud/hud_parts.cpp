#include "table/hud/hud_parts.h"

#include "base/log.h"
#include "engine/platform/input.h"
#include "engine/scene/scenes.h"
#include "engine/widgets/widget_system.h"

namespace HudParts {

SceneObject *copyOf(const char *templateName, SceneObject &parent) {
    auto made = World::current().system<Scenes>()->files().instance(templateName);
    for (const std::string &error : made.errors)
        Log::error(error);
    return made.objects.empty() ? nullptr : &parent.addChild(std::move(made.objects.front()));
}

void clear(SceneObject &parent) {
    while (parent.childCount() > 0)
        parent.child(std::size_t{0})->destroy();
}

void film(Camera &camera, TextureWidget &picture) {
    const Vec2 pixels = picture.size() * static_cast<float>(Input::current().screenHeight()) / WidgetSystem::current()->canvasSize().y;
    camera.target = Renderer::current().createTarget(static_cast<int>(pixels.x), static_cast<int>(pixels.y));
    camera.setEnabled(false);
    picture.setTexture(camera.target);
}

} // namespace HudParts
