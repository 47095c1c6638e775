// PictureSize: the width and height that a PNG, JPEG, GIF or WebP file states at its beginning.
#pragma once

#include <optional>
#include <string_view>

struct PictureSize {
    int width = 0, height = 0;
    // Reads the size from the file's content without decoding the picture. Returns nullopt if the format is unknown, or if the
    // beginning is damaged. The size of a successful result is greater than 0.
    static std::optional<PictureSize> parse(std::string_view file);
};
