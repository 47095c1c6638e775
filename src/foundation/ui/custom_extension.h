// CustomExtension: what many screens need of the scene's tree.
#pragma once

#include "engine/scene/scene_object.h"

#include <string>

namespace CustomExtension {

std::string FullName(const SceneObject &object); // "Menu/Shop/BackButton"

} // namespace CustomExtension
