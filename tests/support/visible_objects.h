// What the player sees of the running game.
#pragma once

#include "engine/scene/world.h"
#include "foundation/ui/loading_box.h"
#include "foundation/ui/loading_root.h"

// Returns the first visible object with this name, or nullptr.
inline SceneObject *findVisible(std::string_view name) { return World::current().findObject(name); }

inline bool isLoadingBoxOpen() { return UI_LoadingBox::Share && UI_LoadingBox::Share->IsOpen(); }

// Returns whether the player has to wait for a reply of the server or for another scene.
inline bool isLoading() { return isLoadingBoxOpen() || (LoadingRoot::Share && LoadingRoot::Share->ISLoading()); }
