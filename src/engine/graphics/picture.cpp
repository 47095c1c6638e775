#include "engine/graphics/picture.h"

#include "base/log.h"

#include <SDL.h>
#include <SDL_image.h>

#include <cstring>
#include <memory>

namespace {

struct FreeSurface {
    void operator()(SDL_Surface *surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

} // namespace

std::optional<Picture> Picture::load(const std::string &path) {
    const Surface file(IMG_Load(path.c_str()));
    const Surface surface(file ? SDL_ConvertSurfaceFormat(file.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr);
    if (!surface) {
        Log::error("cannot read the picture " + path + ": " + SDL_GetError());
        return std::nullopt;
    }
    Picture picture(surface->w, surface->h);
    const std::size_t row = static_cast<std::size_t>(surface->w) * 4;
    for (int y = 0; y < surface->h; ++y)
        std::memcpy(picture.pixels.data() + y * row, static_cast<const char *>(surface->pixels) + y * surface->pitch, row);
    return picture;
}

bool Picture::savePng(const std::string &path) const {
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t *>(pixels.data()), width, height, 32,
                                                             width * 4, SDL_PIXELFORMAT_RGBA32));
    const bool saved = surface && IMG_SavePNG(surface.get(), path.c_str()) == 0;
    if (!saved)
        Log::error("cannot write the picture " + path + ": " + SDL_GetError());
    return saved;
}
