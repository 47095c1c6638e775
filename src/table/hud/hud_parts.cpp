#include "table/hud/hud_parts.h"

#include "base/log.h"
#include "engine/platform/input.h"
#include "engine/scene/scene_loader.h"
#include "engine/widgets/widget_system.h"

namespace HudParts {

SceneObject *createFromTemplate(const char *templateName, SceneObject &parent) {
    auto result = World::current().system<SceneLoader>()->files().createFromTemplate(templateName);
    for (const std::string &error : result.errors)
        Log::error(error);
    return result.objects.empty() ? nullptr : &parent.addChild(std::move(result.objects.front()));
}

void removeChildren(SceneObject &parent) {
    while (parent.childCount() > 0)
        parent.child(std::size_t{0})->destroy();
}

// Lets the widget show what the camera renders, in the resolution of the screen. The camera stays disabled until it is needed.
void showCameraPicture(Camera &camera, TextureWidget &picture) {
    const Vec2 pixels = picture.size() * static_cast<float>(Input::current().screenHeight()) / WidgetSystem::current()->canvasSize().y;
    camera.target = Renderer::current().createTarget(static_cast<int>(pixels.x), static_cast<int>(pixels.y));
    camera.setEnabled(false);
    picture.setTexture(camera.target);
}

} // namespace HudParts
