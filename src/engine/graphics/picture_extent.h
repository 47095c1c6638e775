// PictureExtent: how wide and high a PNG, JPEG, GIF or WebP file is, by what its head says: nothing is unpacked for it.
#pragma once

#include <optional>
#include <string_view>

struct PictureExtent {
    int width = 0, height = 0; // above 0
    static std::optional<PictureExtent> read(std::string_view file);
};
