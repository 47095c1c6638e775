// A picture that can be drawn, or a target to draw into. Gone with its last owner.
#pragma once

#include <cstdint>
#include <memory>

struct TextureOptions {
    bool mipMaps = false;
    bool white = false; // only its opacity is kept: a quarter of the memory
};

class Texture : public std::enable_shared_from_this<Texture> {
public:
    virtual ~Texture() = default;
    int width() const { return width_; }
    int height() const { return height_; }
    // Replaces a part: rows of four bytes a pixel, from the top.
    virtual void update(int x, int y, int width, int height, const std::uint8_t *pixels) = 0;
    // From now on its picture goes on and on beyond its edges.
    virtual void repeat() {}
    // Another one for every picture that any texture ever had, never 0: it tells whether two are the same.
    std::uint32_t version() const { return version_; }

protected:
    Texture(int width, int height) : width_(width), height_(height) { changed(); }
    void changed() {
        static std::uint32_t versions = 0;
        version_ = ++versions;
    }
    int width_, height_;

private:
    std::uint32_t version_;
};
using TextureRef = std::shared_ptr<Texture>;
