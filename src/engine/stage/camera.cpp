#include "engine/stage/camera.h"

#include "engine/platform/input.h"
#include "engine/scene/color_field.h"
#include "engine/scene/scene_files.h"

#include <glm/ext/matrix_clip_space.hpp>

#include <algorithm>
#include <cmath>

SCENE_FIELDS(Camera, orthographic, fieldOfView, orthographicSize, nearPlane, farPlane, layers, depth, clearsColor, clearsDepth, minimumAspect)
SCENE_PROPERTY(Camera, background, &Camera::backgroundColor, &Camera::setBackgroundColor)
SCENE_ELEMENT("camera", "Camera")

bool FieldParser<LayerMask>::parse(std::string_view text, LayerMask &mask) {
    mask.bits = 0;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        const std::optional<int> layer = findLayer(text.substr(0, end));
        if (!layer)
            return false;
        mask.bits |= 1u << *layer;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return true;
}

float Camera::aspect() const {
    const Input &input = Input::current();
    const Vec2 all = target ? Vec2(target->width(), target->height()) : Vec2(input.screenWidth(), input.screenHeight());
    return all.x * viewport.z / std::max(all.y * viewport.w, 1.0f);
}

Mat4 Camera::viewMatrix() const {
    const Vec3 eye = object().position();
    const Quat turn = object().rotation();
    return glm::lookAtLH(eye, eye + turn * Vec3(0, 0, 1), turn * Vec3(0, 1, 0));
}

Mat4 Camera::projectionMatrix() const {
    const float ratio = aspect(), widen = minimumAspect > ratio ? minimumAspect / ratio : 1;
    if (orthographic) {
        const float h = orthographicSize * widen, w = h * ratio;
        return glm::orthoLH_NO(-w, w, -h, h, nearPlane, farPlane);
    }
    const float field = 2 * std::atan(std::tan(glm::radians(fieldOfView) / 2) * widen);
    return glm::perspectiveLH_NO(field, ratio, nearPlane, farPlane);
}

Vec3 Camera::worldToScreen(Vec3 place) const {
    const Vec4 inView = viewMatrix() * Vec4(place, 1), clip = projectionMatrix() * inView;
    const Vec2 part = (Vec2(clip) / clip.w + 1.0f) / 2.0f;
    const Input &input = Input::current();
    return {(viewport.x + part.x * viewport.z) * static_cast<float>(input.screenWidth()),
            (viewport.y + part.y * viewport.w) * static_cast<float>(input.screenHeight()), inView.z};
}

Vec3 Camera::screenToWorld(Vec3 place) const {
    const Ray line = ray(Vec2(place));
    const Vec3 forward = object().rotation() * Vec3(0, 0, 1);
    const float along = glm::dot(line.direction, forward);
    return line.origin + line.direction * ((place.z - glm::dot(line.origin - object().position(), forward)) / along);
}

Ray Camera::ray(Vec2 place) const {
    const Input &input = Input::current();
    const Vec2 part((place.x / static_cast<float>(input.screenWidth()) - viewport.x) / viewport.z,
                    (place.y / static_cast<float>(input.screenHeight()) - viewport.y) / viewport.w);
    const Mat4 back = glm::inverse(projectionMatrix() * viewMatrix());
    const auto at = [&](float depth) {
        const Vec4 point = back * Vec4(part * 2.0f - 1.0f, depth, 1);
        return Vec3(point) / point.w;
    };
    const Vec3 near = at(-1);
    return {near, glm::normalize(at(1) - near)};
}
