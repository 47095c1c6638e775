#include "engine/graphics/gles_shadows.h"

#include <glm/gtc/type_ptr.hpp>

namespace {

const char *const kMapVertexShader = R"(
layout(location = 0) in vec3 position;
layout(location = 3) in mat4 world;
uniform mat4 viewProjection;
void main() { gl_Position = viewProjection * world * vec4(position, 1.0); })";

const char *const kContactVertexShader = R"(
layout(location = 3) in mat4 world;
uniform mat4 viewProjection;
uniform vec3 low, high; // the mesh's bounding box
uniform vec2 ground; // its height, and the strength of the shadow
out vec2 offset; // from the centre of the rectangle, along its sides
flat out vec2 halfSize; // of the box on the ground
flat out float softness, darkness;
// Computes one corner of a contact shadow, the soft dark area on the ground around an object. It is a rectangle below the object's
// bounding box, larger than the box by `softness` on each side. The higher the object floats, the softer and paler it is.
void main() {
    float groundHeight = ground.x, strength = ground.y;
    vec3 halfBox = (high - low) * 0.5, centre = (world * vec4((low + high) * 0.5, 1.0)).xyz;
    vec3 a = world[0].xyz * halfBox.x, b = world[1].xyz * halfBox.y, c = world[2].xyz * halfBox.z;
    // The steepest edge of the box is its height, and the other two span the rectangle.
    vec3 rise = abs(vec3(a.y, b.y, c.y));
    vec3 u = rise.x > max(rise.y, rise.z) ? b : a;
    vec3 v = rise.z >= max(rise.x, rise.y) ? b : c;
    float halfHeight = rise.x + rise.y + rise.z, centreHeight = centre.y - groundHeight;
    float heightAboveGround = max(centreHeight - halfHeight, 0.0);
    float visiblePart = clamp(0.5 + 0.5 * centreHeight / halfHeight, 0.0, 1.0); // the rest is below the ground
    softness = halfHeight * 0.5 + heightAboveGround;
    darkness = strength * visiblePart * halfHeight / (halfHeight + heightAboveGround * 3.0);
    halfSize = vec2(length(u.xz), length(v.xz));
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    offset = corner * (halfSize + softness);
    vec2 position = centre.xz + u.xz / max(halfSize.x, 1e-6) * offset.x + v.xz / max(halfSize.y, 1e-6) * offset.y;
    gl_Position = viewProjection * vec4(position.x, groundHeight + 0.0004, position.y, 1.0); // slightly above, or the ground would hide it
})";

const char *const kContactFragmentShader = R"(
in vec2 offset; flat in vec2 halfSize; flat in float softness, darkness;
out vec4 pixel;
void main() {
    // Falls linearly, so that the overlapping shadows of objects in a row add up to an even one.
    vec2 shade = clamp((halfSize + softness - abs(offset)) / (2.0 * softness), vec2(0.0), min(halfSize / softness, 1.0));
    pixel = vec4(0.0, 0.0, 0.0, darkness * shade.x * shade.y);
})";

} // namespace

// Creates a texture that stores for each pixel how far the light reaches. When a shader reads it, the graphics card compares
// this distance with that of the point to be lit.
GlesShadowMap::GlesShadowMap() {
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, kSize, kSize);
    static constexpr std::pair<GLenum, GLint> kParameters[] = {
        {GL_TEXTURE_MIN_FILTER, GL_LINEAR}, {GL_TEXTURE_MAG_FILTER, GL_LINEAR}, {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
        {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE}, {GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE}, {GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL}};
    for (const auto &[parameter, value] : kParameters)
        glTexParameteri(GL_TEXTURE_2D, parameter, value);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
}

GlesShadowMap::~GlesShadowMap() {
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &framebuffer);
}

GlesShadows::GlesShadows()
    : mapProgram_("", kMapVertexShader, "void main() {}"), contactProgram_("", kContactVertexShader, kContactFragmentShader),
      mapViewProjection_(mapProgram_.uniform("viewProjection")), contactViewProjection_(contactProgram_.uniform("viewProjection")),
      contactLow_(contactProgram_.uniform("low")), contactHigh_(contactProgram_.uniform("high")), contactGround_(contactProgram_.uniform("ground")) {
    glGenVertexArrays(1, &contactVertexArray_);
}

GlesShadows::~GlesShadows() {
    glDeleteVertexArrays(1, &contactVertexArray_);
}

// Redraws a rectangle of the shadow map, as seen from the light. The polygon offset moves all surfaces a little away from the
// light; otherwise they would be in their own shadow.
void GlesShadows::drawMap(const GlesShadowMap &map, const PixelRect &rect, const GlesInstances &instances,
                          const std::vector<GlesInstances::BatchRange> &ranges, const Mat4 &lightView) const {
    glBindFramebuffer(GL_FRAMEBUFFER, map.framebuffer);
    glViewport(0, 0, GlesShadowMap::kSize, GlesShadowMap::kSize);
    const GlScissor scissor(rect);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    glUseProgram(mapProgram_.id);
    glUniformMatrix4fv(mapViewProjection_, 1, GL_FALSE, glm::value_ptr(lightView));
    for (const GlesInstances::BatchRange &range : ranges)
        if (range.castsShadow())
            instances.draw(range, range.shadow()); // a mesh can have simpler triangles for its shadow
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// Draws the soft dark areas on the ground around all objects. Each is a rectangle, whose four corners the vertex shader
// computes from the object's bounding box.
void GlesShadows::drawContactShadows(const GlesInstances &instances, const std::vector<GlesInstances::BatchRange> &ranges, const Mat4 &viewProjection,
                                     const Light &light) const {
    glUseProgram(contactProgram_.id);
    glUniformMatrix4fv(contactViewProjection_, 1, GL_FALSE, glm::value_ptr(viewProjection));
    const float groundHeight = light.shadowCentre.y; // the centre of the shadows is always on the ground
    glUniform2f(contactGround_, groundHeight, light.contactShadowStrength);
    glBindVertexArray(contactVertexArray_);
    glDisable(GL_CULL_FACE);
    for (const GlesInstances::BatchRange &range : ranges) {
        if (!range.castsShadow())
            continue;
        glUniform3fv(contactLow_, 1, glm::value_ptr(range.batch->low));
        glUniform3fv(contactHigh_, 1, glm::value_ptr(range.batch->high));
        instances.bind(range);
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(range.instanceCount));
    }
    glEnable(GL_CULL_FACE);
}
