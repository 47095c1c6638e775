// Texture: an image that the renderer can draw, or a render target that it can draw into. It is freed with its last owner.
#pragma once

#include <cstdint>
#include <memory>

struct TextureOptions {
    bool mipMaps = false;
    // All pixels are white and only their opacity is stored, in a quarter of the memory. A picture without pixels gives a transparent texture.
    bool alphaOnly = false;
};

class Texture : public std::enable_shared_from_this<Texture> {
public:
    virtual ~Texture() = default;
    int width() const { return width_; }
    int height() const { return height_; }
    // Replaces a rectangle of pixels: rows from the top, four bytes (r, g, b, a) per pixel.
    virtual void update(int x, int y, int width, int height, const std::uint8_t *pixels) = 0;
    // Texture coordinates outside 0 to 1 then show the image again instead of its edge.
    virtual void enableRepeat() {}
    // Changes with the content. No two textures ever have the same version, and it is never 0.
    std::uint32_t version() const { return version_; }

protected:
    Texture(int width, int height) : width_(width), height_(height) { updateVersion(); }
    void updateVersion() {
        static std::uint32_t lastVersion = 0;
        version_ = ++lastVersion;
    }
    int width_, height_;

private:
    std::uint32_t version_;
};
using TextureRef = std::shared_ptr<Texture>;
