#include "engine/graphics/gles_scene_painter.h"

#include <algorithm>

// The framebuffer into which meshes are drawn. It adds to a texture what meshes need: a depth buffer and, for smooth edges,
// several samples per pixel. The screen and all render targets share it, so it is as large as the largest of them.
class GlesScenePainter::WorkFramebuffer {
public:
    explicit WorkFramebuffer(int samples) {
        GLint maxSamples = 0;
        glGetIntegerv(GL_MAX_SAMPLES, &maxSamples);
        samples_ = std::min(samples, static_cast<int>(maxSamples));
        glGenFramebuffers(1, &id_);
        glGenRenderbuffers(2, buffers_);
    }
    ~WorkFramebuffer() {
        glDeleteFramebuffers(1, &id_);
        glDeleteRenderbuffers(2, buffers_);
    }

    // Returns the framebuffer to draw into. Without multisampling, it writes directly to the texture.
    GLuint begin(const GlTexture &texture) {
        if (texture.width() > width_ || texture.height() > height_)
            grow(std::max(texture.width(), width_), std::max(texture.height(), height_));
        glBindFramebuffer(GL_FRAMEBUFFER, id_);
        if (samples_ == 0)
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.id, 0);
        else
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffers_[0]);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, buffers_[1]);
        return id_;
    }
    // Copies this rectangle to the texture if it is not there yet.
    void finish(const GlTexture &texture, const PixelRect &rect) const {
        if (samples_ > 0)
            copyPixels(id_, texture.framebuffer, rect);
        // Nothing needs the content of the buffers any more. Telling the driver saves it from storing them.
        static constexpr GLenum kUnneeded[] = {GL_DEPTH_ATTACHMENT, GL_COLOR_ATTACHMENT0};
        glBindFramebuffer(GL_READ_FRAMEBUFFER, id_);
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, samples_ > 0 ? 2 : 1, kUnneeded);
    }

private:
    // Makes the buffers for colour and depth large enough for a texture of this size.
    void grow(int width, int height) {
        width_ = width;
        height_ = height;
        static constexpr GLenum kFormats[] = {GL_RGBA8, GL_DEPTH_COMPONENT24};
        for (int i = samples_ > 0 ? 0 : 1; i < 2; ++i) { // without multisampling, colours need no buffer: they go to the texture
            glBindRenderbuffer(GL_RENDERBUFFER, buffers_[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, kFormats[i], width, height);
        }
    }

    int samples_ = 0, width_ = 0, height_ = 0;
    GLuint id_ = 0, buffers_[2] = {}; // colour and depth
};

GlesScenePainter::GlesScenePainter(int samples)
    : multisampled_(std::make_unique<WorkFramebuffer>(samples)), singleSampled_(std::make_unique<WorkFramebuffer>(0)) {}

GlesScenePainter::~GlesScenePainter() = default;

// Draws the meshes of all cameras into a texture. For a render target, `screenBackground` is nullptr. For the screen, it is the
// colour behind the meshes, and only the changes since the previous frame are drawn.
void GlesScenePainter::draw(const MeshScene &scene, const MeshSceneChanges &changes, ShadowMaps &maps, const GlTexture &texture,
                            const Color *screenBackground) {
    while (maps.size() < scene.passes().size())
        maps.push_back(std::make_unique<GlesShadowMap>());
    // A scene that is drawn over the content of a render target must be drawn directly into it, with one sample per pixel.
    const bool isRenderTarget = !screenBackground;
    const bool replacesContent = !isRenderTarget || scene.passes().front().view.clearColor;
    WorkFramebuffer &work = replacesContent ? *multisampled_ : *singleSampled_;
    const GLuint framebuffer = work.begin(texture);
    if (screenBackground) {
        const GlScissor scissor(changes.screen);
        glClearColor(screenBackground->r, screenBackground->g, screenBackground->b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    for (std::size_t i = 0; i < scene.passes().size(); ++i)
        painter_.draw(scene, scene.passes()[i], {.id = framebuffer, .width = texture.width(), .height = texture.height(), .upsideDown = isRenderTarget},
                      *maps[i], {changes.screen, changes.shadowMaps[i]});
    work.finish(texture, changes.screen);
}

void GlesScenePainter::drawTarget(const MeshScene &scene, const GlTexture &target) {
    const MeshSceneChanges everything = MeshSceneChanges::everything(scene, target.width(), target.height(), GlesShadowMap::kSize);
    draw(scene, everything, targetShadowMaps_, target, nullptr);
}
