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

// Parses the names or indices of layers, separated by spaces. Each layer is one bit of the mask.
bool FieldParser<LayerMask>::parse(std::string_view text, LayerMask &mask) {
    mask.bits = 0;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        const std::optional<int> layer = findOrAddLayer(text.substr(0, end));
        if (!layer)
            return false;
        mask.bits |= 1u << *layer;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return true;
}

float Camera::aspect() const {
    const Input &input = Input::current();
    const Vec2 targetSize = target ? Vec2(target->width(), target->height()) : Vec2(input.screenWidth(), input.screenHeight());
    return targetSize.x * viewport.z / std::max(targetSize.y * viewport.w, 1.0f);
}

Mat4 Camera::viewMatrix() const {
    const Vec3 eye = object().position();
    const Quat rotation = object().rotation();
    return glm::lookAtLH(eye, eye + rotation * Vec3(0, 0, 1), rotation * Vec3(0, 1, 0));
}

// If the screen is narrower than `minimumAspect`, the camera sees more above and below, so that the visible width stays the
// same.
Mat4 Camera::projectionMatrix() const {
    const float ratio = aspect();
    const float enlargement = minimumAspect > ratio ? minimumAspect / ratio : 1;
    if (orthographic) {
        const float halfHeight = orthographicSize * enlargement, halfWidth = halfHeight * ratio;
        return glm::orthoLH_NO(-halfWidth, halfWidth, -halfHeight, halfHeight, nearPlane, farPlane);
    }
    const float verticalAngle = 2 * std::atan(std::tan(glm::radians(fieldOfView) / 2) * enlargement);
    return glm::perspectiveLH_NO(verticalAngle, ratio, nearPlane, farPlane);
}

// Returns a position in pixels from the bottom left of the screen, and as z the distance in front of the camera. `viewport` is
// the part of the screen on which the camera draws, in fractions: left, bottom, width and height.
Vec3 Camera::worldToScreen(Vec3 position) const {
    const Vec4 viewPosition = viewMatrix() * Vec4(position, 1), clipPosition = projectionMatrix() * viewPosition;
    const Vec2 viewportFraction = (Vec2(clipPosition) / clipPosition.w + 1.0f) / 2.0f;
    const Input &input = Input::current();
    return {(viewport.x + viewportFraction.x * viewport.z) * static_cast<float>(input.screenWidth()),
            (viewport.y + viewportFraction.y * viewport.w) * static_cast<float>(input.screenHeight()), viewPosition.z};
}

Vec3 Camera::screenToWorld(Vec3 position) const {
    const Ray line = ray(Vec2(position));
    const Vec3 forward = object().rotation() * Vec3(0, 0, 1);
    const float originDepth = glm::dot(line.origin - object().position(), forward);
    const float depthPerUnit = glm::dot(line.direction, forward);
    return line.origin + line.direction * ((position.z - originDepth) / depthPerUnit);
}

// Returns the ray from the camera through a position on the screen, which is in pixels from the bottom left. `viewport` is the
// part of the screen that shows the camera's picture: left, bottom, width and height as fractions.
Ray Camera::ray(Vec2 screenPosition) const {
    const Input &input = Input::current();
    const Vec2 viewportFraction((screenPosition.x / static_cast<float>(input.screenWidth()) - viewport.x) / viewport.z,
                                (screenPosition.y / static_cast<float>(input.screenHeight()) - viewport.y) / viewport.w);
    const Mat4 clipToWorld = glm::inverse(projectionMatrix() * viewMatrix());
    const auto pointAtDepth = [&](float depth) {
        const Vec4 point = clipToWorld * Vec4(viewportFraction * 2.0f - 1.0f, depth, 1);
        return Vec3(point) / point.w;
    };
    const Vec3 nearPoint = pointAtDepth(-1), farPoint = pointAtDepth(1); // the depths of the near and the far plane
    return {nearPoint, glm::normalize(farPoint - nearPoint)};
}
