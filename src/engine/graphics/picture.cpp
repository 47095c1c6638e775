#include "engine/graphics/picture.h"

#include "base/files.h"
#include "base/log.h"
#include "engine/graphics/picture_extent.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <memory>

namespace {

struct FreeSurface {
    void operator()(SDL_Surface *surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

Picture halved(const Picture &whole) {
    Picture half(std::max(whole.width / 2, 1), std::max(whole.height / 2, 1));
    const std::size_t row = static_cast<std::size_t>(whole.width) * 4, right = whole.width > 1 ? 4 : 0, below = whole.height > 1 ? row : 0;
    std::uint8_t *to = half.pixels.data();
    for (int y = 0; y < half.height; ++y) {
        const std::uint8_t *from = whole.pixels.data() + static_cast<std::size_t>(y) * 2 * row;
        for (int x = 0; x < half.width; ++x, from += 8)
            for (std::size_t part = 0; part < 4; ++part)
                *to++ = static_cast<std::uint8_t>((from[part] + from[part + right] + from[part + below] + from[part + right + below] + 2) / 4);
    }
    return half;
}

// A surface of the picture library over the picture's own pixels.
Surface surfaceOver(const Picture &picture) {
    return Surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t *>(picture.pixels.data()), picture.width, picture.height, 32,
                                                      picture.width * 4, SDL_PIXELFORMAT_RGBA32));
}

std::optional<Picture> pictureOf(const Surface &file, const std::string &name) {
    Picture picture(file ? file->w : 0, file ? file->h : 0);
    const Surface own = surfaceOver(picture);
    if (!file || !own || SDL_SetSurfaceBlendMode(file.get(), SDL_BLENDMODE_NONE) != 0 || SDL_BlitSurface(file.get(), nullptr, own.get(), nullptr) != 0) {
        Log::error("cannot read the picture " + name + ": " + SDL_GetError());
        return std::nullopt;
    }
    return picture;
}

} // namespace

std::optional<Picture> Picture::sizeOf(const std::string &path) {
    const std::optional<PictureExtent> stated = PictureExtent::read(Files::current().read(path).value_or(""));
    if (!stated)
        return load(path);
    Picture picture;
    picture.width = stated->width;
    picture.height = stated->height;
    return picture;
}

std::optional<Picture> Picture::load(const std::string &path) {
    std::optional<Picture> picture = pictureOf(Surface(IMG_Load(path.c_str())), path);
    if (picture)
        picture->file = path;
    return picture;
}

std::optional<Picture> Picture::decode(std::string_view file) {
    constexpr int kLargest = 2048; // it may come from anywhere: a small file can hold more than there is memory
    const std::optional<PictureExtent> stated = PictureExtent::read(file);
    if (!stated || stated->width > kLargest || stated->height > kLargest) {
        Log::warning(stated ? "a picture is too large" : "a file is no picture");
        return std::nullopt;
    }
    return pictureOf(Surface(IMG_Load_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1)), "in memory");
}

bool Picture::savePng(const std::string &path) const {
    const Surface surface = surfaceOver(*this);
    const bool saved = surface && IMG_SavePNG(surface.get(), path.c_str()) == 0;
    if (!saved)
        Log::error("cannot write the picture " + path + ": " + SDL_GetError());
    return saved;
}

void Picture::readyForTexture(bool withSmaller) {
    if (!multiplied)
        for (std::size_t i = 0; i < pixels.size(); i += 4)
            for (std::size_t part = 0; part < 3; ++part)
                pixels[i + part] = static_cast<std::uint8_t>((pixels[i + part] * pixels[i + 3] + 127) / 255);
    multiplied = true;
    if (withSmaller && smaller.empty())
        for (const Picture *last = this; last->width > 1 || last->height > 1; last = &smaller.back())
            smaller.push_back(halved(*last));
}
