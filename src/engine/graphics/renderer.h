// Renderer: draws 3D meshes and 2D quads. GlesRenderer uses OpenGL ES 3; RecordingRenderer only counts what it is given, so
// that tests and benchmarks need no graphics driver.
//
// A frame consists of beginFrame, drawMeshes for each camera, drawQuads for everything 2D, and endFrame.
#pragma once

#include "base/replaceable.h"
#include "engine/graphics/color.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/picture.h"
#include "engine/graphics/quad_list.h"
#include "engine/graphics/texture.h"
#include "engine/scene/math.h"

#include <memory>
#include <span>
#include <vector>

struct Material {
    TextureRef texture;
    Color color;
    float shine = 0;          // strength of the highlight that the light causes
    bool lit = true;          // false: the light does not affect its colours
    bool transparent = false; // drawn after the opaque materials, and hides nothing behind it
    bool castsShadow = true;
    bool operator==(const Material &) const = default;
};

struct Instance {
    Mat4 world{1};
    Color color;
    Vec4 uv{0, 0, 1, 1}; // the part of the texture that it shows: x, y, width, height
};

// All instances of one part of a mesh that have the same material: one draw call.
struct MeshBatch {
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
    // Shadows are computed only within the sphere with this centre and radius. Its centre is at the height of the ground.
    Vec3 shadowCentre{0};
    float shadowRadius = 1;
    float shadowStrength = 0.5f;
    float contactShadowStrength = 0; // of the soft shadow on the ground around each object, which needs no `shadows`
    bool operator==(const Light &) const = default;
};

struct View {
    Mat4 view{1}, projection{1};
    Vec3 eye{0};
    Vec4 viewport{0, 0, 1, 1}; // fractions of the target: x, y from the bottom left, width, height
    bool clearColor = false, clearDepth = true;
    Color background{0, 0, 0, 1};
    Light light;
    Texture *target = nullptr; // nullptr: the screen
    bool operator==(const View &) const = default;
};

class Renderer : public Replaceable<Renderer> {
public:
    virtual ~Renderer() = default;

    virtual TextureRef createTexture(Picture picture, TextureOptions options = {}) = 0;
    // Creates a render target: a texture that can be drawn into.
    virtual TextureRef createTarget(int width, int height) = 0;
    virtual std::shared_ptr<MeshHandle> createMesh(const MeshData &data) = 0;
    // A quad on the screen with this texture covers all of it, or the part above the quad's lower edge, with what is drawn before the
    // quad, out of focus. The quad's colour darkens the picture. Render targets show a black quad instead.
    TextureRef backdrop();

    virtual void beginFrame(int width, int height, Color background) = 0;
    virtual void drawMeshes(const View &view, std::span<const MeshBatch> batches) = 0;
    // Without a target: draws over what the cameras show on the screen, at most once per frame. With a target: replaces its
    // content.
    virtual void drawQuads(const QuadList &list, Texture *target = nullptr) = 0;
    // Returns false if the screen still shows the same as before, so that the window need not be updated.
    virtual bool endFrame() = 0;
    // True if the processor does the work of a graphics card, so that each redrawn pixel is expensive.
    virtual bool isSoftware() const { return false; }
    // Call this when the window has lost its content, because render targets may have lost theirs, too. Redraws the targets
    // at once and the whole screen in the next frame.
    virtual void redrawAll() {}
    // Call this when the driver has lost everything and a new OpenGL context exists. Uploads all textures and meshes again.
    virtual void recreateResources() {}
    // Returns the content of a target or, without one, of the screen.
    virtual Picture capture(Texture *target = nullptr) = 0;

    int width() const { return width_; }
    int height() const { return height_; }

    static Renderer &defaultInstance(); // a RecordingRenderer

protected:
    int width_ = 1920, height_ = 1080;

private:
    TextureRef backdrop_;
};
