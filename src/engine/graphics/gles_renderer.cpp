#include "engine/graphics/gles_renderer.h"

#include "base/log.h"

#include <GLES3/gl3.h>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/gtc/type_ptr.hpp>

#include <cstddef>
#include <stdexcept>

namespace {

constexpr int kShadowSize = 1024;

// Textures hold colours already multiplied by their opacity: edges blend without dark seams.
std::vector<std::uint8_t> multiplied(const std::uint8_t *pixels, std::size_t count) {
    std::vector<std::uint8_t> result(pixels, pixels + count * 4);
    for (std::size_t i = 0; i < count * 4; i += 4)
        for (std::size_t part = 0; part < 3; ++part)
            result[i + part] = static_cast<std::uint8_t>((result[i + part] * result[i + 3] + 127) / 255);
    return result;
}

class GlTexture : public Texture {
public:
    GlTexture(const Picture &picture, TextureOptions options) : Texture(picture.width, picture.height), options_(options) {
        glGenTextures(1, &name);
        glBindTexture(GL_TEXTURE_2D, name);
        const auto pixels = multiplied(picture.pixels.data(), picture.pixels.size() / 4);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width_, height_, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, options.mipMaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        const GLint wrap = options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        if (options.mipMaps)
            glGenerateMipmap(GL_TEXTURE_2D);
    }
    ~GlTexture() override {
        glDeleteTextures(1, &name);
        glDeleteFramebuffers(1, &frame);
        glDeleteRenderbuffers(1, &depth);
    }
    void update(int x, int y, int width, int height, const std::uint8_t *pixels) override {
        glBindTexture(GL_TEXTURE_2D, name);
        const auto part = multiplied(pixels, static_cast<std::size_t>(width) * height);
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, part.data());
        if (options_.mipMaps)
            glGenerateMipmap(GL_TEXTURE_2D);
    }
    void makeTarget() {
        glGenRenderbuffers(1, &depth);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width_, height_);
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    }

    GLuint name = 0, frame = 0, depth = 0;

private:
    TextureOptions options_;
};

class GlMesh : public MeshHandle {
public:
    explicit GlMesh(const MeshData &data) : parts(data.parts) {
        glGenVertexArrays(1, &array);
        glBindVertexArray(array);
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(data.vertices.size() * sizeof(MeshVertex)), data.vertices.data(),
                     GL_STATIC_DRAW);
        const auto attribute = [](GLuint index, GLint size, std::size_t offset) {
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, sizeof(MeshVertex), reinterpret_cast<void *>(offset));
        };
        attribute(0, 3, offsetof(MeshVertex, position));
        attribute(1, 3, offsetof(MeshVertex, normal));
        attribute(2, 2, offsetof(MeshVertex, uv));
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(data.indices.size() * 4), data.indices.data(), GL_STATIC_DRAW);
    }
    ~GlMesh() override {
        glDeleteBuffers(2, buffers);
        glDeleteVertexArrays(1, &array);
    }

    GLuint array = 0, buffers[2] = {};
    std::vector<MeshData::Part> parts;
};

GLuint compile(GLenum kind, const std::string &source) {
    const GLuint shader = glCreateShader(kind);
    const std::string whole = "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision mediump sampler2DShadow;\n" + source;
    const char *text = whole.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        char message[1024];
        glGetShaderInfoLog(shader, sizeof(message), nullptr, message);
        throw std::runtime_error(std::string("a shader does not compile: ") + message);
    }
    return shader;
}

GLuint linkProgram(const std::string &vertexSource, const std::string &fragmentSource) {
    const GLuint program = glCreateProgram();
    const GLuint shaders[] = {compile(GL_VERTEX_SHADER, vertexSource), compile(GL_FRAGMENT_SHADER, fragmentSource)};
    for (const GLuint shader : shaders)
        glAttachShader(program, shader);
    glLinkProgram(program);
    for (const GLuint shader : shaders)
        glDeleteShader(shader);
    GLint good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    if (!good)
        throw std::runtime_error("a shader program does not link");
    return program;
}

const char *const kFlatVertex = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uint slot;
uniform vec4 screen; // scale and offset from pixels to the target
out vec2 uvAt; out vec4 colorAt; flat out uint slotAt;
void main() {
    gl_Position = vec4(position * screen.xy + screen.zw, 0.0, 1.0);
    uvAt = uv; colorAt = vec4(color.rgb * color.a, color.a); slotAt = slot;
})";

const char *const kFlatFragment = R"(
uniform sampler2D pictures[8];
in vec2 uvAt; in vec4 colorAt; flat in uint slotAt;
out vec4 pixel;
void main() {
    vec4 texel;
    switch (slotAt) {
    case 0u: texel = texture(pictures[0], uvAt); break;
    case 1u: texel = texture(pictures[1], uvAt); break;
    case 2u: texel = texture(pictures[2], uvAt); break;
    case 3u: texel = texture(pictures[3], uvAt); break;
    case 4u: texel = texture(pictures[4], uvAt); break;
    case 5u: texel = texture(pictures[5], uvAt); break;
    case 6u: texel = texture(pictures[6], uvAt); break;
    default: texel = texture(pictures[7], uvAt); break;
    }
    pixel = texel * colorAt;
})";

const char *const kSolidVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in mat4 world;
layout(location = 7) in vec4 color;
layout(location = 8) in vec4 uvPart;
uniform mat4 viewProjection, shadowMatrix;
out vec3 placeAt; out vec3 normalAt; out vec2 uvAt; out vec4 colorAt; out vec3 shadowAt;
void main() {
    vec4 place = world * vec4(position, 1.0);
    gl_Position = viewProjection * place;
    placeAt = place.xyz;
    normalAt = mat3(world) * normal;
    uvAt = uvPart.xy + uv * uvPart.zw;
    colorAt = color;
    shadowAt = (shadowMatrix * place).xyz;
})";

// A solid material shows its texture like a print on its own colour; a transparent one is the texture, tinted.
const char *const kSolidFragment = R"(
uniform sampler2D picture;
uniform sampler2DShadow shadows;
uniform vec4 material;
uniform vec3 eye, lightDirection, lightColor, ambient;
uniform float shine, shadowStrength;
uniform bool lit, transparent;
in vec3 placeAt; in vec3 normalAt; in vec2 uvAt; in vec4 colorAt; in vec3 shadowAt;
out vec4 pixel;
float lightAt() {
    if (shadowStrength <= 0.0 || any(lessThan(shadowAt, vec3(0.0))) || any(greaterThan(shadowAt, vec3(1.0))))
        return 1.0;
    float step = 1.2 / 1024.0;
    float sum = texture(shadows, shadowAt + vec3(-step, -step, 0.0)) + texture(shadows, shadowAt + vec3(step, -step, 0.0))
              + texture(shadows, shadowAt + vec3(-step, step, 0.0)) + texture(shadows, shadowAt + vec3(step, step, 0.0));
    return mix(1.0 - shadowStrength, 1.0, sum * 0.25);
}
void main() {
    vec4 texel = texture(picture, uvAt);
    vec4 base = transparent ? texel * vec4(material.rgb * material.a * colorAt.rgb * colorAt.a, material.a * colorAt.a)
                            : vec4((material.rgb * (1.0 - texel.a) + texel.rgb) * colorAt.rgb, 1.0);
    if (lit) {
        vec3 normal = normalize(normalAt);
        float light = lightAt();
        float facing = max(dot(normal, -lightDirection), 0.0);
        vec3 halfway = normalize(normalize(eye - placeAt) - lightDirection);
        float gloss = shine * pow(max(dot(normal, halfway), 0.0), 48.0) * light;
        // The room's light comes a little more from above.
        vec3 room = ambient * (0.85 + 0.15 * normal.y);
        base.rgb = base.rgb * (room + lightColor * facing * light) + lightColor * gloss * base.a;
    }
    pixel = base;
})";

const char *const kShadowVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 3) in mat4 world;
uniform mat4 viewProjection;
void main() { gl_Position = viewProjection * world * vec4(position, 1.0); })";

const char *const kShadowFragment = "void main() {}";

} // namespace

struct GlesRenderer::Programs {
    GLuint flat, solid, shadow;
    GLuint flatArray = 0, flatBuffers[2] = {}, instanceBuffer = 0;
    GLuint shadowTexture = 0, shadowFrame = 0;
    std::unique_ptr<GlTexture> white, nothing;
    std::size_t vertexRoom = 0, indexRoom = 0, instanceRoom = 0;

    Programs()
        : flat(linkProgram(kFlatVertex, kFlatFragment)), solid(linkProgram(kSolidVertex, kSolidFragment)),
          shadow(linkProgram(kShadowVertex, kShadowFragment)) {
        makeFlatBuffers();
        glGenBuffers(1, &instanceBuffer);
        makeShadowTarget();
        Picture pixel(1, 1);
        nothing = std::make_unique<GlTexture>(pixel, TextureOptions{});
        pixel.pixels = {255, 255, 255, 255};
        white = std::make_unique<GlTexture>(pixel, TextureOptions{});
        glUseProgram(flat);
        for (int i = 0; i < FlatBatch::kTextures; ++i)
            glUniform1i(glGetUniformLocation(flat, ("pictures[" + std::to_string(i) + "]").c_str()), i);
        glUseProgram(solid);
        glUniform1i(glGetUniformLocation(solid, "picture"), 0);
        glUniform1i(glGetUniformLocation(solid, "shadows"), 1);
    }
    ~Programs() {
        for (const GLuint program : {flat, solid, shadow})
            glDeleteProgram(program);
        glDeleteVertexArrays(1, &flatArray);
        glDeleteBuffers(2, flatBuffers);
        glDeleteBuffers(1, &instanceBuffer);
        glDeleteTextures(1, &shadowTexture);
        glDeleteFramebuffers(1, &shadowFrame);
    }

    void makeFlatBuffers() {
        glGenVertexArrays(1, &flatArray);
        glGenBuffers(2, flatBuffers);
        glBindVertexArray(flatArray);
        glBindBuffer(GL_ARRAY_BUFFER, flatBuffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, flatBuffers[1]);
        const auto at = [](std::size_t offset) { return reinterpret_cast<void *>(offset); };
        for (GLuint i = 0; i < 4; ++i)
            glEnableVertexAttribArray(i);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(FlatVertex), at(offsetof(FlatVertex, position)));
        glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(FlatVertex), at(offsetof(FlatVertex, uv)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(FlatVertex), at(offsetof(FlatVertex, color)));
        glVertexAttribIPointer(3, 1, GL_UNSIGNED_INT, sizeof(FlatVertex), at(offsetof(FlatVertex, slot)));
    }

    void makeShadowTarget() {
        glGenTextures(1, &shadowTexture);
        glBindTexture(GL_TEXTURE_2D, shadowTexture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, kShadowSize, kShadowSize);
        for (const auto &[parameter, value] : {std::pair(GL_TEXTURE_MIN_FILTER, GL_LINEAR), std::pair(GL_TEXTURE_MAG_FILTER, GL_LINEAR),
                                               std::pair(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE), std::pair(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE),
                                               std::pair(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE),
                                               std::pair(GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL)})
            glTexParameteri(GL_TEXTURE_2D, static_cast<GLenum>(parameter), static_cast<GLint>(value));
        glGenFramebuffers(1, &shadowFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowTexture, 0);
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
    }

    // Fills a buffer anew, growing it only when it is too small.
    static void fill(GLenum target, std::size_t &room, const void *data, std::size_t size) {
        if (size > room)
            room = size * 2;
        glBufferData(target, static_cast<GLsizeiptr>(room), nullptr, GL_STREAM_DRAW);
        glBufferSubData(target, 0, static_cast<GLsizeiptr>(size), data);
    }

    void set(const char *name, const Mat4 &value) const {
        glUniformMatrix4fv(glGetUniformLocation(solid, name), 1, GL_FALSE, glm::value_ptr(value));
    }
    void set(const char *name, Vec3 value) const { glUniform3f(glGetUniformLocation(solid, name), value.x, value.y, value.z); }
    void set(const char *name, float value) const { glUniform1f(glGetUniformLocation(solid, name), value); }
    void set(const char *name, bool value) const { glUniform1i(glGetUniformLocation(solid, name), value); }
    void set(const char *name, const Color &c) const { glUniform4f(glGetUniformLocation(solid, name), c.r, c.g, c.b, c.a); }
};

GlesRenderer::GlesRenderer() : programs_(std::make_unique<Programs>()) {}

GlesRenderer::~GlesRenderer() = default;

TextureRef GlesRenderer::createTexture(const Picture &picture, TextureOptions options) {
    return std::make_shared<GlTexture>(picture, options);
}

TextureRef GlesRenderer::createTarget(int width, int height) {
    auto texture = std::make_shared<GlTexture>(Picture(width, height), TextureOptions{});
    texture->makeTarget();
    return texture;
}

std::shared_ptr<MeshHandle> GlesRenderer::createMesh(const MeshData &data) {
    return std::make_shared<GlMesh>(data);
}

void GlesRenderer::beginFrame(int width, int height, Color background) {
    width_ = width;
    height_ = height;
    bindTarget(nullptr);
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(GL_TRUE);
    glClearColor(background.r, background.g, background.b, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void GlesRenderer::bindTarget(Texture *target) {
    glBindFramebuffer(GL_FRAMEBUFFER, target ? static_cast<GlTexture *>(target)->frame : 0);
    targetWidth_ = target ? target->width() : width_;
    targetHeight_ = target ? target->height() : height_;
    glViewport(0, 0, targetWidth_, targetHeight_);
}

void GlesRenderer::drawFlat(const FlatList &list, Texture *target) {
    if (list.indices().empty())
        return;
    bindTarget(target);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glUseProgram(programs_->flat);
    // A target's first row is its lowest: drawn upside down, it reads like any other texture.
    const float up = target ? 1.0f : -1.0f;
    glUniform4f(glGetUniformLocation(programs_->flat, "screen"), 2.0f / static_cast<float>(targetWidth_),
                2.0f * up / static_cast<float>(targetHeight_), -1, -up);
    glBindVertexArray(programs_->flatArray);
    glBindBuffer(GL_ARRAY_BUFFER, programs_->flatBuffers[0]);
    Programs::fill(GL_ARRAY_BUFFER, programs_->vertexRoom, list.vertices().data(), list.vertices().size_bytes());
    Programs::fill(GL_ELEMENT_ARRAY_BUFFER, programs_->indexRoom, list.indices().data(), list.indices().size_bytes());
    for (const FlatBatch &batch : list.batches()) {
        for (int slot = 0; slot < batch.textureCount; ++slot) {
            const auto *texture = static_cast<const GlTexture *>(batch.textures[slot]);
            glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(slot));
            glBindTexture(GL_TEXTURE_2D, texture ? texture->name : programs_->white->name);
        }
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<void *>(static_cast<std::size_t>(batch.firstIndex) * 4));
    }
    glActiveTexture(GL_TEXTURE0);
}

void GlesRenderer::drawShadows(const Light &light, std::span<const SolidBatch> batches, Mat4 &shadowMatrix) {
    const Vec3 up = std::abs(light.direction.y) > 0.9f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const float r = light.shadowRadius;
    const Mat4 viewProjection = glm::orthoLH_NO(-r, r, -r, r, 0.0f, 4 * r) *
                                glm::lookAtLH(light.shadowCentre - light.direction * 2.0f * r, light.shadowCentre, up);
    shadowMatrix = glm::translate(Mat4(1), Vec3(0.5f)) * glm::scale(Mat4(1), Vec3(0.5f)) * viewProjection;

    glBindFramebuffer(GL_FRAMEBUFFER, programs_->shadowFrame);
    glViewport(0, 0, kShadowSize, kShadowSize);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    glUseProgram(programs_->shadow);
    glUniformMatrix4fv(glGetUniformLocation(programs_->shadow, "viewProjection"), 1, GL_FALSE, glm::value_ptr(viewProjection));
    for (const SolidBatch &batch : batches)
        if (batch.material->castsShadow && !batch.material->transparent)
            drawInstances(batch);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void GlesRenderer::drawSolid(const View &view, std::span<const SolidBatch> batches) {
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    Mat4 shadowMatrix(0);
    if (view.light.shadows)
        drawShadows(view.light, batches, shadowMatrix);

    bindTarget(view.target);
    const float width = static_cast<float>(targetWidth_), height = static_cast<float>(targetHeight_);
    const GLint x = static_cast<GLint>(view.viewport.x * width), y = static_cast<GLint>(view.viewport.y * height);
    const GLsizei w = static_cast<GLsizei>(view.viewport.z * width), h = static_cast<GLsizei>(view.viewport.w * height);
    glViewport(x, y, w, h);
    glScissor(x, y, w, h);
    glEnable(GL_SCISSOR_TEST);
    glClearColor(view.background.r, view.background.g, view.background.b, view.background.a);
    glClear((view.clearColor ? GL_COLOR_BUFFER_BIT : 0u) | (view.clearDepth ? GL_DEPTH_BUFFER_BIT : 0u));
    glDisable(GL_SCISSOR_TEST);

    // A target is read from its top, so it is drawn upside down; that turns the triangles round.
    const Mat4 flip = view.target ? glm::scale(Mat4(1), Vec3(1, -1, 1)) : Mat4(1);
    glFrontFace(view.target ? GL_CCW : GL_CW);
    glUseProgram(programs_->solid);
    programs_->set("viewProjection", flip * view.projection * view.view);
    programs_->set("shadowMatrix", shadowMatrix);
    programs_->set("eye", view.eye);
    programs_->set("lightDirection", glm::normalize(view.light.direction));
    programs_->set("lightColor", Vec3(view.light.color.r, view.light.color.g, view.light.color.b));
    programs_->set("ambient", Vec3(view.light.ambient.r, view.light.ambient.g, view.light.ambient.b));
    programs_->set("shadowStrength", view.light.shadows ? view.light.shadowStrength : 0.0f);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, programs_->shadowTexture);
    glActiveTexture(GL_TEXTURE0);
    drawBatches(batches, false);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(GL_FALSE);
    drawBatches(batches, true);
    glDepthMask(GL_TRUE);
    glFrontFace(GL_CW);
}

void GlesRenderer::drawBatches(std::span<const SolidBatch> batches, bool transparent) {
    for (const SolidBatch &batch : batches) {
        const Material &material = *batch.material;
        if (material.transparent != transparent)
            continue;
        const auto *texture = static_cast<const GlTexture *>(material.texture.get());
        glBindTexture(GL_TEXTURE_2D, texture ? texture->name : transparent ? programs_->white->name : programs_->nothing->name);
        programs_->set("material", material.color);
        programs_->set("shine", material.shine);
        programs_->set("lit", material.lit);
        programs_->set("transparent", transparent);
        drawInstances(batch);
    }
}

void GlesRenderer::drawInstances(const SolidBatch &batch) {
    const auto &mesh = static_cast<const GlMesh &>(batch.mesh->handle());
    const MeshData::Part &part = mesh.parts[static_cast<std::size_t>(batch.part)];
    glBindVertexArray(mesh.array);
    glBindBuffer(GL_ARRAY_BUFFER, programs_->instanceBuffer);
    Programs::fill(GL_ARRAY_BUFFER, programs_->instanceRoom, batch.instances.data(), batch.instances.size_bytes());
    const auto column = [](GLuint index, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, 4, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<void *>(offset));
        glVertexAttribDivisor(index, 1);
    };
    for (GLuint i = 0; i < 4; ++i)
        column(3 + i, offsetof(Instance, world) + i * sizeof(Vec4));
    column(7, offsetof(Instance, color));
    column(8, offsetof(Instance, uv));
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                            reinterpret_cast<void *>(static_cast<std::size_t>(part.firstIndex) * 4),
                            static_cast<GLsizei>(batch.instances.size()));
}

Picture GlesRenderer::capture(Texture *target) {
    bindTarget(target);
    Picture picture(targetWidth_, targetHeight_);
    glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    if (!target) { // the screen's first row is its lowest
        const std::size_t row = static_cast<std::size_t>(picture.width) * 4;
        for (int y = 0; y < picture.height / 2; ++y)
            std::swap_ranges(picture.pixels.begin() + static_cast<std::ptrdiff_t>(y * row),
                             picture.pixels.begin() + static_cast<std::ptrdiff_t>((y + 1) * row),
                             picture.pixels.begin() + static_cast<std::ptrdiff_t>((picture.height - 1 - y) * row));
        for (std::size_t i = 3; i < picture.pixels.size(); i += 4)
            picture.pixels[i] = 255;
    }
    return picture;
}
