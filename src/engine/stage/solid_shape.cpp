#include "engine/stage/solid_shape.h"

#include "engine/platform/resources.h"
#include "engine/scene/scene_files.h"

SCENE_FIELDS(SolidShape, kind, size3, rounding, repeats, shine, lit, transparent, shadow)
SCENE_PROPERTY(SolidShape, texture, &SolidShape::texture, &SolidShape::setTexture)
SCENE_PROPERTY(SolidShape, color, &SolidShape::color, &SolidShape::setColor)
SCENE_ELEMENT("shape", "SolidShape")

void SolidShape::setTexture(const std::string &path) {
    texture_ = path;
    if (shown_)
        fill();
}

void SolidShape::setColor(Color color) {
    color_ = color;
    if (shown_)
        shown_->setColor(color);
}

void SolidShape::onCreate() {
    shown_ = component<MeshRenderer>() ? component<MeshRenderer>() : &object().add<MeshRenderer>(); // a copy has one
    const MeshData data = kind == Kind::Box      ? Mesh::box(size3, rounding)
                          : kind == Kind::Ground ? Mesh::ground({size3.x, size3.z}, repeats)
                                                 : Mesh::quad(Vec2(size3));
    shown_->setMesh(std::make_shared<Mesh>(data));
    shown_->setColor(color_);
    fill();
}

void SolidShape::fill() {
    const TextureRef picture = texture_.empty() ? nullptr : Resources::current().texture(texture_, repeats != Vec2(1));
    const auto material = std::make_shared<Material>(Material{picture, {}, shine, lit, transparent, shadow});
    for (int part = 0; part < shown_->mesh()->partCount() && part < MeshRenderer::kParts; ++part)
        shown_->setMaterial(part, material);
}
