#include "engine/stage/solid_shape.h"

#include "engine/platform/resources.h"
#include "engine/scene/scene_files.h"

SCENE_FIELDS(SolidShape, kind, size3, rounding, repeats, shine, lit, transparent, shadow)
SCENE_PROPERTY(SolidShape, texture, &SolidShape::texture, &SolidShape::setTexture)
SCENE_PROPERTY(SolidShape, color, &SolidShape::color, &SolidShape::setColor)
SCENE_ELEMENT("shape", "SolidShape")

void SolidShape::setTexture(const std::string &path) {
    texture_ = path;
    if (renderer_)
        updateMaterial();
}

void SolidShape::setColor(Color color) {
    color_ = color;
    if (renderer_)
        renderer_->setColor(color);
}

// Creates the mesh that the attributes in the scene file describe, and the component that shows it.
void SolidShape::onCreate() {
    renderer_ = component<MeshRenderer>(); // exists already if this object is a copy
    if (!renderer_)
        renderer_ = &object().add<MeshRenderer>();
    MeshData mesh;
    switch (kind) {
    case Kind::Box:
        mesh = Mesh::box(size3, rounding);
        break;
    case Kind::Ground:
        mesh = Mesh::ground({size3.x, size3.z}, repeats);
        break;
    }
    renderer_->setMesh(std::make_shared<Mesh>(mesh));
    renderer_->setColor(color_);
    updateMaterial();
}

void SolidShape::updateMaterial() {
    const bool isRepeated = repeats != Vec2(1);
    const TextureRef texture = texture_.empty() ? nullptr : Resources::current().texture(texture_, isRepeated);
    const auto material = std::make_shared<Material>(Material{texture, {}, shine, lit, transparent, shadow});
    for (int part = 0; part < renderer_->mesh()->partCount() && part < MeshRenderer::kMaxParts; ++part)
        renderer_->setMaterial(part, material);
}
