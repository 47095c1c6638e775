#include "foundation/ui/custom_extension.h"

std::string CustomExtension::FullName(const SceneObject &object) {
    std::string path = object.name();
    for (const SceneObject *ancestor = object.parent(); ancestor; ancestor = ancestor->parent())
        path = ancestor->name() + "/" + path;
    return path;
}
