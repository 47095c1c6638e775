#include "foundation/ui/custom_extension.h"

std::string CustomExtension::FullName(const SceneObject &object) {
    std::string path = object.name();
    for (const SceneObject *above = object.parent(); above; above = above->parent())
        path = above->name() + "/" + path;
    return path;
}
