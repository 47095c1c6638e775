// A picture in memory: rows from the top, four bytes (r, g, b, a) for each pixel.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
    std::string file; // that it was loaded from; a texture reads it again when it has to
    // Made by readyForTexture.
    bool multiplied = false;
    std::vector<Picture> smaller; // each half as wide and high as the one before, down to one pixel

    Picture() = default;
    Picture(int w, int h) : width(w), height(h), pixels(static_cast<std::size_t>(w) * h * 4) {}

    // PNG, JPEG and what else the picture library reads; none, with a line in the log, when it cannot.
    static std::optional<Picture> load(const std::string &path);
    // Without pixels: all that a renderer without a screen needs, and much quicker.
    static std::optional<Picture> sizeOf(const std::string &path);
    static std::optional<Picture> decode(std::string_view file); // of a file that is in memory
    bool savePng(const std::string &path) const;
    // Textures hold colours multiplied by their opacity, so that edges blend without dark seams, and smaller copies for
    // what is far away. Whoever makes a texture does this, unless another thread has done it before.
    void readyForTexture(bool withSmaller);
};
