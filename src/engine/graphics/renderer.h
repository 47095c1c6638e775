// Renderer: what the engine draws with. One back end drives OpenGL ES 3, the other only records, so that tests
// and measurements need no driver. Whoever draws hands over whole lists once per frame.
#pragma once

#include "engine/graphics/color.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/picture.h"
#include "engine/scene/math.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct TextureOptions {
    bool mipMaps = false;
    bool repeat = false;
};

// A picture that can be drawn, or a target to draw into. Gone with its last owner.
class Texture {
public:
    virtual ~Texture() = default;
    int width() const { return width_; }
    int height() const { return height_; }
    // Replaces a part: rows of four bytes a pixel, from the top.
    virtual void update(int x, int y, int width, int height, const std::uint8_t *pixels) = 0;

protected:
    Texture(int width, int height) : width_(width), height_(height) {}
    int width_, height_;
};
using TextureRef = std::shared_ptr<Texture>;

// --- Flat drawing: one ordered list of triangles per frame.

struct FlatVertex {
    Vec2 position;        // pixels from the top left of the screen or target
    Vec2 uv;              // 0 to 1 from the top left of the texture
    std::uint32_t color;  // Color::packed
    std::uint32_t slot;   // which of the batch's textures
};

struct FlatBatch {
    static constexpr int kTextures = 8;
    std::array<Texture *, kTextures> textures{}; // none stands for plain white
    int textureCount = 0;
    std::uint32_t firstIndex = 0, indexCount = 0;
};

// Corners in the order top left, top right, bottom right, bottom left. The list sets their slots.
struct FlatQuad {
    Texture *texture = nullptr;
    std::array<FlatVertex, 4> corners;
};

// Collects quads and joins them into as few batches as their textures allow. Keeps its memory from frame to frame.
class FlatList {
public:
    void clear();
    void add(std::span<const FlatQuad> quads);

    std::span<const FlatVertex> vertices() const { return vertices_; }
    std::span<const std::uint32_t> indices() const { return {indices_.data(), vertices_.size() / 4 * 6}; }
    std::span<const FlatBatch> batches() const { return batches_; }

private:
    std::uint32_t slotOf(Texture *texture);
    std::vector<FlatVertex> vertices_;
    std::vector<std::uint32_t> indices_; // the same for every list, so they only ever grow
    std::vector<FlatBatch> batches_;
};

// --- Solid drawing.

struct Material {
    TextureRef texture;
    Color color;
    float shine = 0;          // how strongly the light's reflection shows
    bool lit = true;          // false: shown in its own colours, whatever the light
    bool transparent = false; // drawn after the solid ones, without hiding what is behind it
    bool castsShadow = true;
    bool operator==(const Material &) const = default;
};

struct Instance {
    Mat4 world{1};
    Color color;
    Vec4 uv{0, 0, 1, 1}; // the part of the texture that it shows: x, y, width, height
};

// All instances of one part of one mesh with one material: one draw call.
struct SolidBatch {
    const Mesh *mesh = nullptr;
    int part = 0;
    const Material *material = nullptr;
    std::span<const Instance> instances;
};

struct Light {
    Vec3 direction{0, -1, 0};
    Color color;
    Color ambient{0.4f, 0.4f, 0.4f, 1};
    bool shadows = false;
    Vec3 shadowCentre{0}; // what the shadows are computed for: a ball around this point
    float shadowRadius = 1;
    float shadowStrength = 0.5f;
};

struct View {
    Mat4 view{1}, projection{1};
    Vec3 eye{0};
    Vec4 viewport{0, 0, 1, 1}; // fractions of the target: x, y from the bottom left, width, height
    bool clearColor = false, clearDepth = true;
    Color background{0, 0, 0, 1};
    Light light;
    Texture *target = nullptr; // none: the screen
};

class Renderer {
public:
    virtual ~Renderer() = default;

    virtual TextureRef createTexture(const Picture &picture, TextureOptions options = {}) = 0;
    virtual TextureRef createTarget(int width, int height) = 0;
    virtual std::shared_ptr<MeshHandle> createMesh(const MeshData &data) = 0;

    virtual void beginFrame(int width, int height, Color background) = 0;
    virtual void drawSolid(const View &view, std::span<const SolidBatch> batches) = 0;
    virtual void drawFlat(const FlatList &list, Texture *target = nullptr) = 0;
    virtual void endFrame() = 0;
    // What the screen, or a target, shows now.
    virtual Picture capture(Texture *target = nullptr) = 0;

    int width() const { return width_; }
    int height() const { return height_; }

    // The one in use; there is always one: without a window it records.
    static Renderer &current();
    static Renderer *setCurrent(Renderer *renderer);

protected:
    int width_ = 1920, height_ = 1080;
};
