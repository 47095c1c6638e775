#include "engine/graphics/picture.h"

#include "base/files.h"
#include "base/log.h"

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

// Two bytes, the higher one first.
int numberAt(std::string_view file, std::size_t at) {
    return static_cast<unsigned char>(file[at]) << 8 | static_cast<unsigned char>(file[at + 1]);
}

// A PNG begins with its size; a JPEG is a row of segments, each with its kind and length, and a frame's has the size.
std::optional<Picture> statedSize(std::string_view file) {
    Picture picture;
    if (file.starts_with("\x89PNG") && file.size() > 24) {
        picture.width = numberAt(file, 16) << 16 | numberAt(file, 18);
        picture.height = numberAt(file, 20) << 16 | numberAt(file, 22);
        return picture;
    }
    if (!file.starts_with("\xff\xd8"))
        return std::nullopt;
    for (std::size_t at = 2; at + 9 < file.size(); at += 2 + static_cast<std::size_t>(numberAt(file, at + 2))) {
        const int kind = numberAt(file, at) & 0xff;
        if (kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc) {
            picture.height = numberAt(file, at + 5);
            picture.width = numberAt(file, at + 7);
            return picture;
        }
    }
    return std::nullopt;
}

} // namespace

std::optional<Picture> Picture::sizeOf(const std::string &path) {
    const std::optional<Picture> stated = statedSize(Files::current().read(path).value_or(""));
    return stated ? stated : load(path);
}

std::optional<Picture> Picture::load(const std::string &path) {
    std::optional<Picture> picture = pictureOf(Surface(IMG_Load(path.c_str())), path);
    if (picture)
        picture->file = path;
    return picture;
}

std::optional<Picture> Picture::decode(std::string_view file) {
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
