#include "engine/graphics/gles_mesh_painter.h"

#include <string>

namespace {

const char *const kUniformBlock = R"(
layout(std140) uniform Uniforms {
    mat4 viewProjection, shadowMatrix;
    vec4 eye;
    vec4 lightDirection; // w: the size of two pixels of the shadow map in the world
    vec4 lightColor; // a: the strength of the shadows
    vec4 ambient;
};)";

const char *const kMeshVertexShader = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in mat4 world;
layout(location = 7) in vec4 color;
layout(location = 8) in vec4 uvRect;
out vec2 fragmentUv; flat out vec4 fragmentColor; out vec3 fragmentNormal; out vec3 halfway; out vec3 shadowPosition;
// Places a corner of a triangle on the screen and in the shadow map. `halfway` points between the camera and the light: a
// surface that faces this way shines.
void main() {
    vec4 worldPosition = world * vec4(position, 1.0);
    gl_Position = viewProjection * worldPosition;
    fragmentUv = uvRect.xy + uv * uvRect.zw;
    fragmentColor = color;
    fragmentNormal = mat3(world) * normal;
    halfway = normalize(eye.xyz - worldPosition.xyz) - lightDirection.xyz;
    // Slightly above the surface, so that the surface is not in its own shadow.
    shadowPosition = (shadowMatrix * (worldPosition + vec4(fragmentNormal * lightDirection.w, 0.0))).xyz;
})";

// An opaque material shows its texture like a print on its own colour. A transparent material consists only of the texture,
// tinted with the material's colour.
const char *const kMeshFragmentShader = R"(
uniform sampler2D image;
uniform sampler2DShadow shadowMap;
uniform vec4 material;
uniform float shine;
in vec2 fragmentUv; flat in vec4 fragmentColor; in vec3 fragmentNormal; in vec3 halfway; in vec3 shadowPosition;
out vec4 pixel;
// Returns how much of the light reaches this point, from 0 to 1. Looks at four places around it, so that shadows have soft edges.
float unshadowedLight() {
#ifdef SHADOWS
    // Positions in the shadow map are from 0 to 1. There are no shadows outside of it.
    if (any(lessThan(shadowPosition, vec3(0.0))) || any(greaterThan(shadowPosition, vec3(1.0))))
        return 1.0;
    const float longStep = 1.9 / 1024.0, shortStep = 0.7 / 1024.0; // the map is 1024 pixels wide
    float sum = texture(shadowMap, shadowPosition + vec3(-longStep, -shortStep, 0.0)) + texture(shadowMap, shadowPosition + vec3(shortStep, -longStep, 0.0))
              + texture(shadowMap, shadowPosition + vec3(-shortStep, longStep, 0.0)) + texture(shadowMap, shadowPosition + vec3(longStep, shortStep, 0.0));
    float shadowStrength = lightColor.a;
    return mix(1.0, sum * 0.25, shadowStrength);
#else
    return 1.0;
#endif
}
// Computes the colour of one pixel: the texture and the colours of the material, and then the light on them.
void main() {
    // The colours of a texture are already multiplied by their opacity. -0.5 makes it slightly sharper than usual, because players
    // have to read small tiles.
    vec4 texel = texture(image, fragmentUv, -0.5);
#ifdef TRANSPARENT
    vec4 base = texel * vec4(material.rgb * material.a * fragmentColor.rgb * fragmentColor.a, material.a * fragmentColor.a);
#else
    vec4 base = vec4((material.rgb * (1.0 - texel.a) + texel.rgb) * fragmentColor.rgb, 1.0);
#endif
#ifdef LIT
    vec3 normal = normalize(fragmentNormal);
    float facing = max(dot(normal, -lightDirection.xyz), 0.0), light = unshadowedLight();
    // Surfaces that face up get a little more of the ambient light.
    vec3 ambientLight = ambient.rgb * (0.85 + 0.15 * normal.y);
    base.rgb *= ambientLight + lightColor.rgb * (facing * light);
#ifdef SHINE
    // The reflection of the light. It fades out in shadows, and where the surface turns away from the light.
    base.rgb += lightColor.rgb * (shine * pow(max(dot(normal, normalize(halfway)), 0.0), 48.0) * min(facing * 8.0, light) * base.a);
#endif
    // Compress bright colours, so that they do not become white.
    vec3 excess = max(base.rgb - 0.75, 0.0);
    base.rgb = min(base.rgb, 0.75) + excess / (1.0 + 1.6 * excess);
#endif
    pixel = base;
})";

Picture onePixel(std::uint8_t value) {
    Picture pixel(1, 1);
    pixel.pixels.assign(4, value);
    return pixel;
}

} // namespace

// Must have the same layout as kUniformBlock.
struct GlesMeshPainter::Uniforms {
    Mat4 viewProjection, shadowMatrix;
    Vec4 eye, lightDirection, lightColor, ambient;
};

struct GlesMeshPainter::Program : GlProgram {
    explicit Program(const std::string &features)
        : GlProgram(features + kUniformBlock, kMeshVertexShader, kMeshFragmentShader), material(uniform("material")), shine(uniform("shine")) {
        glUseProgram(id);
        glUniform1i(uniform("image"), 0);
        glUniform1i(uniform("shadowMap"), 1);
        glUniformBlockBinding(id, glGetUniformBlockIndex(id, "Uniforms"), 0);
    }
    GLint material, shine;
};

GlesMeshPainter::GlesMeshPainter() : white_(onePixel(255), {}), transparent_(onePixel(0), {}) {
    glGenBuffers(1, &uniformBuffer_);
    glBindBuffer(GL_UNIFORM_BUFFER, uniformBuffer_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(Uniforms), nullptr, GL_STREAM_DRAW);
}

GlesMeshPainter::~GlesMeshPainter() {
    glDeleteBuffers(1, &uniformBuffer_);
}

// Returns the shaders for a material, which are compiled at their first use. They compute only what the material needs, because
// without a graphics card every step of a shader is expensive.
const GlesMeshPainter::Program &GlesMeshPainter::programFor(const Material &material, const View &view) {
    const std::pair<const char *, bool> features[] = {{"#define TRANSPARENT\n", material.transparent},
                                                      {"#define LIT\n", material.lit},
                                                      {"#define SHADOWS\n", material.lit && view.light.shadows},
                                                      {"#define SHINE\n", material.lit && material.shine > 0}};
    std::size_t index = 0; // one bit for each feature
    for (const auto &[define, isNeeded] : features)
        index = index * 2 + isNeeded;
    std::unique_ptr<Program> &program = programs_[index];
    if (!program) {
        std::string defines;
        for (const auto &[define, isNeeded] : features)
            defines += isNeeded ? define : "";
        program = std::make_unique<Program>(defines);
    }
    return *program;
}

// Passes the values that all objects share to the shaders: the light and the position of the camera, `eye`. Shaders read four
// numbers for each value. Where a colour or direction needs only three, the fourth carries another value.
void GlesMeshPainter::setUniforms(const Light &light, Vec3 eye, const Mat4 &viewProjection, const Mat4 &lightView) const {
    const Mat4 clipToTexture = glm::scale(glm::translate(Mat4(1), Vec3(0.5f)), Vec3(0.5f)); // from -1…1 to 0…1
    // Two pixels of the shadow map, measured in the world. The map shows an area that is 2 * shadowRadius wide. The shader
    // looks up shadows this far above a surface, so that the surface is not in its own shadow.
    const float twoShadowPixels = 4 * light.shadowRadius / GlesShadowMap::kSize;
    Uniforms uniforms;
    uniforms.viewProjection = viewProjection;
    uniforms.shadowMatrix = clipToTexture * lightView;
    uniforms.eye = Vec4(eye, 1);
    uniforms.lightDirection = Vec4(glm::normalize(light.direction), twoShadowPixels);
    uniforms.lightColor = {light.color.r, light.color.g, light.color.b, light.shadowStrength};
    uniforms.ambient = {light.ambient.r, light.ambient.g, light.ambient.b, 1};
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, uniformBuffer_);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, sizeof(uniforms), &uniforms);
}

void GlesMeshPainter::draw(const MeshScene &scene, const MeshScene::Pass &pass, const Framebuffer &framebuffer, const GlesShadowMap &map,
                           const DirtyParts &dirty) {
    const View &view = pass.view;
    const Mat4 viewProjection = view.projection * view.view, lightView = ViewBounds::lightView(view.light);
    const ViewBounds bounds(view, framebuffer.width, framebuffer.height);
    const PixelRect &viewport = bounds.viewport(), rect = viewport.intersection(dirty.screen);
    const bool redrawsShadowMap = view.light.shadows && !dirty.shadowMap.empty();
    if (rect.empty() && !redrawsShadowMap)
        return;
    instances_.clear();
    shadowCasters_.clear();
    visible_.clear();
    if (redrawsShadowMap)
        instances_.add(scene, pass, ViewBounds(view.light, GlesShadowMap::kSize), dirty.shadowMap, shadowCasters_);
    instances_.add(scene, pass, bounds, rect, visible_);
    instances_.upload();

    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    if (redrawsShadowMap)
        shadows_.drawMap(map, dirty.shadowMap, instances_, shadowCasters_, lightView);

    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.id);
    glViewport(viewport.left, viewport.bottom, viewport.width(), viewport.height());
    const GlScissor scissor(rect);
    glClearColor(view.background.r, view.background.g, view.background.b, view.background.a);
    glClear((view.clearColor ? GL_COLOR_BUFFER_BIT : 0u) | (view.clearDepth ? GL_DEPTH_BUFFER_BIT : 0u));
    const Mat4 flippedProjection = glm::scale(Mat4(1), Vec3(1, framebuffer.upsideDown ? -1 : 1, 1)) * viewProjection;
    glFrontFace(framebuffer.upsideDown ? GL_CCW : GL_CW);
    setUniforms(view.light, view.eye, flippedProjection, lightView);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, map.texture);
    glActiveTexture(GL_TEXTURE0);
    drawVisible(view, /* transparent */ false);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(GL_FALSE);
    if (view.light.contactShadowStrength > 0)
        shadows_.drawContactShadows(instances_, visible_, flippedProjection, view.light);
    drawVisible(view, /* transparent */ true);
    glDepthMask(GL_TRUE);
}

// Draws the visible objects whose material is transparent, or all others. A material without a texture gets one of a single
// pixel. For a transparent material the pixel is white and gets the material's colour. An opaque material shows its texture
// like a print on its own colour, so there the pixel is transparent.
void GlesMeshPainter::drawVisible(const View &view, bool transparent) {
    // Scenes list the ground first. Opaque objects are drawn in the opposite order, so that no time is spent on ground that they hide.
    for (std::size_t i = 0; i < visible_.size(); ++i) {
        const GlesInstances::BatchRange &range = visible_[transparent ? i : visible_.size() - 1 - i];
        const Material &material = range.batch->material;
        if (material.transparent != transparent)
            continue;
        const Program &program = programFor(material, view);
        glUseProgram(program.id);
        glUniform4f(program.material, material.color.r, material.color.g, material.color.b, material.color.a);
        glUniform1f(program.shine, material.shine);
        const GlTexture &defaultTexture = transparent ? white_ : transparent_;
        glBindTexture(GL_TEXTURE_2D, (material.texture ? static_cast<const GlTexture &>(*material.texture) : defaultTexture).id);
        instances_.draw(range, range.part());
    }
}
