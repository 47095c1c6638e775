// CustomExtension: a helper for the scene's tree that many screens use.
#pragma once

#include "engine/scene/scene_object.h"

#include <string>

namespace CustomExtension {

std::string FullName(const SceneObject &object); // the path from the root: "Menu/Shop/BackButton"

} // namespace CustomExtension
