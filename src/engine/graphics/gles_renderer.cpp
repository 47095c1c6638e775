#include "engine/graphics/gles_renderer.h"

#include "engine/graphics/gles_flat_painter.h"
#include "engine/graphics/gles_solid_painter.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

bool isSoftware() {
    const std::string_view name = reinterpret_cast<const char *>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos || name.find("SwiftShader") != name.npos;
}

} // namespace

// Where solid things are drawn: a frame with a depth and, if wanted, several samples a pixel. One serves the screen and
// all targets; it is as large as the largest of them. Without samples it draws into the target itself.
class GlesRenderer::WorkFrame {
public:
    explicit WorkFrame(int samples) {
        GLint most = 0;
        glGetIntegerv(GL_MAX_SAMPLES, &most);
        samples_ = std::min(samples, static_cast<int>(most));
        glGenFramebuffers(1, &frame_);
        glGenRenderbuffers(2, buffers_);
    }
    ~WorkFrame() {
        glDeleteFramebuffers(1, &frame_);
        glDeleteRenderbuffers(2, buffers_);
    }

    GLuint begin(const GlTexture &target) {
        if (target.width() > width_ || target.height() > height_)
            grow(std::max(target.width(), width_), std::max(target.height(), height_));
        glBindFramebuffer(GL_FRAMEBUFFER, frame_);
        if (samples_ == 0)
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.name, 0);
        else
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffers_[0]);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, buffers_[1]);
        return frame_;
    }
    void finish(const GlTexture &target) const {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frame_);
        static constexpr GLenum kParts[] = {GL_DEPTH_ATTACHMENT, GL_COLOR_ATTACHMENT0};
        if (samples_ > 0) {
            glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.frame);
            const int w = target.width(), h = target.height();
            glBlitFramebuffer(0, 0, w, h, 0, 0, w, h, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        }
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, samples_ > 0 ? 2 : 1, kParts);
    }

private:
    void grow(int width, int height) {
        width_ = width;
        height_ = height;
        static constexpr GLenum kFormats[] = {GL_RGBA8, GL_DEPTH_COMPONENT24};
        for (int i = samples_ > 0 ? 0 : 1; i < 2; ++i) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffers_[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, kFormats[i], width, height);
        }
    }

    int samples_ = 0, width_ = 0, height_ = 0;
    GLuint frame_ = 0, buffers_[2] = {}; // colour and depth
};

GlesRenderer::GlesRenderer(int samples, bool samplesForced)
    : flat_(std::make_unique<GlesFlatPainter>()), solid_(std::make_unique<GlesSolidPainter>()),
      smooth_(std::make_unique<WorkFrame>(samplesForced || !isSoftware() ? samples : 0)), plain_(std::make_unique<WorkFrame>(0)) {
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1); // rows of pictures end anywhere
}

GlesRenderer::~GlesRenderer() = default;

TextureRef GlesRenderer::createTexture(const Picture &picture, TextureOptions options) {
    return std::make_shared<GlTexture>(picture, options);
}

TextureRef GlesRenderer::createTarget(int width, int height) {
    return std::make_shared<GlTexture>(width, height);
}

std::shared_ptr<MeshHandle> GlesRenderer::createMesh(const MeshData &data) {
    return std::make_shared<GlMesh>(data);
}

void GlesRenderer::beginFrame(int width, int height, Color background) {
    width_ = width;
    height_ = height;
    background_ = background;
    scene_.clear();
    sceneDrawn_ = false;
}

void GlesRenderer::drawSolid(const View &view, std::span<const SolidBatch> batches) {
    if (!view.target) {
        scene_.add(view, batches);
        return;
    }
    auto &target = static_cast<GlTexture &>(*view.target);
    targetScene_.clear();
    targetScene_.add(view, batches);
    if (target.shown == targetScene_)
        return;
    drawInto(target, targetScene_, nullptr);
    target.drawnInto();
    std::swap(target.shown, targetScene_);
    targetScene_.clear(); // keeps nothing alive
}

void GlesRenderer::drawInto(GlTexture &target, const SolidScene &scene, const Color *background) {
    // What a target shows already has one sample a pixel.
    WorkFrame &work = background || scene.views().front().view.clearColor ? *smooth_ : *plain_;
    const GLuint frame = work.begin(target);
    if (background) {
        glClearColor(background->r, background->g, background->b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    for (const SolidScene::Shown &shown : scene.views())
        solid_->draw(scene, shown, {frame, target.width(), target.height(), !background});
    work.finish(target);
}

// The cameras' picture comes first in every frame: anew if something in it has changed.
void GlesRenderer::drawScene() {
    if (std::exchange(sceneDrawn_, true))
        return;
    if (scene_.empty()) {
        drawnScene_.clear();
        still_.reset();
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glClearColor(background_.r, background_.g, background_.b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        return;
    }
    const bool sameSize = still_ && still_->width() == width_ && still_->height() == height_;
    if (!sameSize)
        still_ = std::make_unique<GlTexture>(width_, height_);
    if (!sameSize || background_ != drawnBackground_ || !(scene_ == drawnScene_)) {
        drawInto(*still_, scene_, &background_);
        std::swap(scene_, drawnScene_);
        drawnBackground_ = background_;
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, still_->frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void GlesRenderer::drawFlat(const FlatList &list, Texture *target) {
    auto *into = static_cast<GlTexture *>(target);
    if (into)
        into->drawnInto();
    else
        drawScene();
    const int width = into ? into->width() : width_, height = into ? into->height() : height_;
    glBindFramebuffer(GL_FRAMEBUFFER, into ? into->frame : 0);
    glViewport(0, 0, width, height);
    flat_->draw(list, width, height, into != nullptr);
}

void GlesRenderer::endFrame() {
    drawScene();
}

Picture GlesRenderer::capture(Texture *target) {
    glBindFramebuffer(GL_FRAMEBUFFER, target ? static_cast<GlTexture *>(target)->frame : 0);
    Picture picture(target ? target->width() : width_, target ? target->height() : height_);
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
