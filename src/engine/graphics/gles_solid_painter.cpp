#include "engine/graphics/gles_solid_painter.h"

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/gtc/matrix_access.hpp>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cstddef>

namespace {

constexpr int kShadowSize = 1024;

const char *const kValues = R"(
layout(std140) uniform Values {
    mat4 viewProjection, shadowMatrix;
    vec4 eye, lightDirection, lightColor, ambient; // the light's fourth part is the strength of its shadows
};)";

const char *const kVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in mat4 world;
layout(location = 7) in vec4 color;
layout(location = 8) in vec4 uvPart;
out vec2 uvAt; flat out vec4 colorAt; out vec3 normalAt; out vec3 halfwayAt; out vec3 shadowAt;
void main() {
    vec4 place = world * vec4(position, 1.0);
    gl_Position = viewProjection * place;
    uvAt = uvPart.xy + uv * uvPart.zw;
    colorAt = color;
    normalAt = mat3(world) * normal;
    halfwayAt = normalize(eye.xyz - place.xyz) - lightDirection.xyz;
    shadowAt = (shadowMatrix * place).xyz;
})";

// A solid material shows its texture like a print on its own colour; a transparent one is the texture, tinted.
const char *const kFragment = R"(
uniform sampler2D picture;
uniform sampler2DShadow shadows;
uniform vec4 material;
uniform float shine;
in vec2 uvAt; flat in vec4 colorAt; in vec3 normalAt; in vec3 halfwayAt; in vec3 shadowAt;
out vec4 pixel;
float lightAt() {
#ifdef SHADOWS
    if (any(lessThan(shadowAt, vec3(0.0))) || any(greaterThan(shadowAt, vec3(1.0))))
        return 1.0;
    const float far = 1.9 / 1024.0, near = 0.7 / 1024.0;
    float sum = texture(shadows, shadowAt + vec3(-far, -near, 0.0)) + texture(shadows, shadowAt + vec3(near, -far, 0.0))
              + texture(shadows, shadowAt + vec3(-near, far, 0.0)) + texture(shadows, shadowAt + vec3(far, near, 0.0));
    return mix(1.0, sum * 0.25, lightColor.a);
#else
    return 1.0;
#endif
}
void main() {
    vec4 texel = texture(picture, uvAt);
#ifdef TRANSPARENT
    vec4 base = texel * vec4(material.rgb * material.a * colorAt.rgb * colorAt.a, material.a * colorAt.a);
#else
    vec4 base = vec4((material.rgb * (1.0 - texel.a) + texel.rgb) * colorAt.rgb, 1.0);
#endif
#ifdef LIT
    vec3 normal = normalize(normalAt);
    float light = lightAt();
    // The room's light comes a little more from above.
    vec3 room = ambient.rgb * (0.85 + 0.15 * normal.y);
    base.rgb *= room + lightColor.rgb * (max(dot(normal, -lightDirection.xyz), 0.0) * light);
#ifdef SHINE
    base.rgb += lightColor.rgb * (shine * pow(max(dot(normal, normalize(halfwayAt)), 0.0), 48.0) * light * base.a);
#endif
#endif
    pixel = base;
})";

const char *const kShadowVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 3) in mat4 world;
uniform mat4 viewProjection;
void main() { gl_Position = viewProjection * world * vec4(position, 1.0); })";

Picture onePixel(std::uint8_t value) {
    Picture pixel(1, 1);
    pixel.pixels.assign(4, value);
    return pixel;
}

// The space that a camera or a light sees: each plane's normal points inwards.
class Frustum {
public:
    explicit Frustum(const Mat4 &viewProjection) {
        const Vec4 last = glm::row(viewProjection, 3);
        for (int axis = 0; axis < 3; ++axis)
            for (int side = 0; side < 2; ++side) {
                const Vec4 plane = last + glm::row(viewProjection, axis) * (side ? -1.0f : 1.0f);
                planes_[static_cast<std::size_t>(axis * 2 + side)] = plane / glm::length(Vec3(plane));
            }
    }
    bool sees(Vec3 centre, float radius) const {
        return std::all_of(planes_.begin(), planes_.end(), [&](const Vec4 &plane) { return glm::dot(plane, Vec4(centre, 1)) > -radius; });
    }

private:
    std::array<Vec4, 6> planes_;
};

Mat4 lightProjection(const Light &light) {
    const Vec3 up = std::abs(light.direction.y) > 0.9f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const float r = light.shadowRadius;
    return glm::orthoLH_NO(-r, r, -r, r, 0.0f, 4 * r) * glm::lookAtLH(light.shadowCentre - light.direction * 2.0f * r, light.shadowCentre, up);
}

} // namespace

struct GlesSolidPainter::SceneValues {
    Mat4 viewProjection, shadowMatrix;
    Vec4 eye, lightDirection, lightColor, ambient;
};

struct GlesSolidPainter::Program : GlProgram {
    explicit Program(const std::string &features)
        : GlProgram(features + kValues, kVertex, kFragment), material(place("material")), shine(place("shine")) {
        glUseProgram(name);
        glUniform1i(place("picture"), 0);
        glUniform1i(place("shadows"), 1);
        glUniformBlockBinding(name, glGetUniformBlockIndex(name, "Values"), 0);
    }
    GLint material, shine;
};

GlesSolidPainter::GlesSolidPainter()
    : shadowProgram_("", kShadowVertex, "void main() {}"), shadowPlace_(shadowProgram_.place("viewProjection")), white_(onePixel(255), {}),
      nothing_(onePixel(0), {}) {
    glGenBuffers(1, &values_);
    glBindBuffer(GL_UNIFORM_BUFFER, values_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(SceneValues), nullptr, GL_STREAM_DRAW);

    glGenTextures(1, &shadowTexture_);
    glBindTexture(GL_TEXTURE_2D, shadowTexture_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize);
    static constexpr std::pair<GLenum, GLint> kParameters[] = {
        {GL_TEXTURE_MIN_FILTER, GL_LINEAR}, {GL_TEXTURE_MAG_FILTER, GL_LINEAR}, {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
        {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE}, {GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE}, {GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL}};
    for (const auto &[parameter, value] : kParameters)
        glTexParameteri(GL_TEXTURE_2D, parameter, value);
    glGenFramebuffers(1, &shadowFrame_);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowTexture_, 0);
}

GlesSolidPainter::~GlesSolidPainter() {
    glDeleteBuffers(1, &values_);
    glDeleteTextures(1, &shadowTexture_);
    glDeleteFramebuffers(1, &shadowFrame_);
}

// One program for each mixture of features: on a renderer without a graphics card every step costs.
const GlesSolidPainter::Program &GlesSolidPainter::programFor(const Material &material, const View &view) {
    const std::pair<const char *, bool> features[] = {{"#define TRANSPARENT\n", material.transparent},
                                                      {"#define LIT\n", material.lit},
                                                      {"#define SHADOWS\n", material.lit && view.light.shadows},
                                                      {"#define SHINE\n", material.lit && material.shine > 0}};
    std::size_t index = 0;
    std::string text;
    for (const auto &[define, wanted] : features)
        index = index * 2 + wanted;
    std::unique_ptr<Program> &program = programs_[index];
    if (!program) {
        for (const auto &[define, wanted] : features)
            text += wanted ? define : "";
        program = std::make_unique<Program>(text);
    }
    return *program;
}

template <class Wanted>
void GlesSolidPainter::gather(const SolidScene &scene, const SolidScene::Shown &shown, const Mat4 &viewProjection, std::vector<Run> &runs,
                              Wanted wanted) {
    const Frustum frustum(viewProjection);
    runs.clear();
    for (const SolidScene::Batch &batch : scene.batches(shown)) {
        if (!wanted(batch))
            continue;
        const Vec4 centre((batch.low + batch.high) / 2.0f, 1);
        const float radius = glm::length(batch.high - batch.low) / 2;
        const std::size_t first = seen_.size();
        for (const Instance &instance : scene.instances(batch)) {
            const float scale = std::max({glm::length(instance.world[0]), glm::length(instance.world[1]), glm::length(instance.world[2])});
            if (frustum.sees(Vec3(instance.world * centre), radius * scale))
                seen_.push_back(instance);
        }
        if (seen_.size() > first)
            runs.push_back({&batch, first, seen_.size() - first});
    }
}

void GlesSolidPainter::draw(const SolidScene &scene, const SolidScene::Shown &shown, const Frame &frame) {
    const View &view = shown.view;
    const Mat4 viewProjection = view.projection * view.view, fromLight = lightProjection(view.light);
    seen_.clear();
    casting_.clear();
    if (view.light.shadows)
        gather(scene, shown, fromLight, casting_, [](const auto &batch) {
            const auto &shadows = static_cast<const GlMesh &>(*batch.mesh).shadows;
            return batch.material.castsShadow && !batch.material.transparent && shadows[static_cast<std::size_t>(batch.part)].indexCount > 0;
        });
    gather(scene, shown, viewProjection, solid_, [](const auto &batch) { return !batch.material.transparent; });
    gather(scene, shown, viewProjection, transparent_, [](const auto &batch) { return batch.material.transparent; });
    instances_.begin(seen_.size() * sizeof(Instance));
    instances_.put(0, seen_.data(), seen_.size() * sizeof(Instance));

    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    if (view.light.shadows)
        drawShadows(fromLight);

    glBindFramebuffer(GL_FRAMEBUFFER, frame.name);
    const Vec4 area = view.viewport * Vec4(frame.width, frame.height, frame.width, frame.height);
    glViewport(static_cast<GLint>(area.x), static_cast<GLint>(area.y), static_cast<GLsizei>(area.z), static_cast<GLsizei>(area.w));
    glScissor(static_cast<GLint>(area.x), static_cast<GLint>(area.y), static_cast<GLsizei>(area.z), static_cast<GLsizei>(area.w));
    glEnable(GL_SCISSOR_TEST);
    glClearColor(view.background.r, view.background.g, view.background.b, view.background.a);
    glClear((view.clearColor ? GL_COLOR_BUFFER_BIT : 0u) | (view.clearDepth ? GL_DEPTH_BUFFER_BIT : 0u));
    glDisable(GL_SCISSOR_TEST);

    const Mat4 toUnit = glm::scale(glm::translate(Mat4(1), Vec3(0.5f)), Vec3(0.5f));
    const Mat4 flip = glm::scale(Mat4(1), Vec3(1, frame.upsideDown ? -1 : 1, 1));
    const SceneValues values{flip * viewProjection, toUnit * fromLight, Vec4(view.eye, 1), Vec4(glm::normalize(view.light.direction), 0),
                             {view.light.color.r, view.light.color.g, view.light.color.b, view.light.shadowStrength},
                             {view.light.ambient.r, view.light.ambient.g, view.light.ambient.b, 1}};
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, values_);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, sizeof(values), &values);
    glFrontFace(frame.upsideDown ? GL_CCW : GL_CW);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, shadowTexture_);
    glActiveTexture(GL_TEXTURE0);
    drawRuns(solid_, view);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(GL_FALSE);
    drawRuns(transparent_, view);
    glDepthMask(GL_TRUE);
}

void GlesSolidPainter::drawShadows(const Mat4 &viewProjection) {
    glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame_);
    glViewport(0, 0, kShadowSize, kShadowSize);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    glUseProgram(shadowProgram_.name);
    glUniformMatrix4fv(shadowPlace_, 1, GL_FALSE, glm::value_ptr(viewProjection));
    for (const Run &run : casting_)
        drawRun(run, static_cast<const GlMesh &>(*run.batch->mesh).shadows[static_cast<std::size_t>(run.batch->part)]);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void GlesSolidPainter::drawRuns(const std::vector<Run> &runs, const View &view) {
    for (const Run &run : runs) {
        const Material &material = run.batch->material;
        const Program &program = programFor(material, view);
        glUseProgram(program.name);
        glUniform4f(program.material, material.color.r, material.color.g, material.color.b, material.color.a);
        glUniform1f(program.shine, material.shine);
        const GlTexture &none = material.transparent ? white_ : nothing_;
        glBindTexture(GL_TEXTURE_2D, (material.texture ? static_cast<const GlTexture &>(*material.texture) : none).name);
        drawRun(run, static_cast<const GlMesh &>(*run.batch->mesh).parts[static_cast<std::size_t>(run.batch->part)]);
    }
}

void GlesSolidPainter::drawRun(const Run &run, const MeshData::Part &part) {
    glBindVertexArray(static_cast<const GlMesh &>(*run.batch->mesh).array);
    instances_.bind();
    const auto column = [&](GLuint index, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, 4, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<void *>(run.first * sizeof(Instance) + offset));
        glVertexAttribDivisor(index, 1);
    };
    for (GLuint i = 0; i < 4; ++i)
        column(3 + i, offsetof(Instance, world) + i * sizeof(Vec4));
    column(7, offsetof(Instance, color));
    column(8, offsetof(Instance, uv));
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                            reinterpret_cast<void *>(static_cast<std::size_t>(part.firstIndex) * 4), static_cast<GLsizei>(run.count));
}
