// What several parts of the table's controls are made with.
#pragma once

#include "engine/stage/camera.h"
#include "engine/widgets/sprite.h"

#include <string>

namespace HudParts {

SceneObject *copyOf(const char *templateName, SceneObject &parent);
void clear(SceneObject &parent);
// What the camera sees is shown by the widget, as sharp as the screen. The camera is off until it is needed.
void film(Camera &camera, TextureWidget &picture);

} // namespace HudParts
