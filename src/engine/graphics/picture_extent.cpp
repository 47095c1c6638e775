#include "engine/graphics/picture_extent.h"

#include <cstddef>

namespace {

// Two bytes, the higher one first; 0 behind the file's end.
int highFirst(std::string_view file, std::size_t at) {
    return at + 2 > file.size() ? 0 : static_cast<unsigned char>(file[at]) << 8 | static_cast<unsigned char>(file[at + 1]);
}

int lowFirst(std::string_view file, std::size_t at) {
    const int number = highFirst(file, at);
    return (number & 0xff) << 8 | number >> 8;
}

// In its first part. Four bytes for each; a file beyond 65,535 is wrong in any case.
PictureExtent extentOfPng(std::string_view file) {
    if (file.substr(12, 4) != "IHDR")
        return {};
    const auto longNumber = [file](std::size_t at) { return highFirst(file, at) == 0 ? highFirst(file, at + 2) : 0xffff; };
    return {longNumber(16), longNumber(20)};
}

// A row of segments, each with its kind and length; a frame's has the size. Some kinds have no length.
PictureExtent extentOfJpeg(std::string_view file) {
    for (std::size_t at = 2; highFirst(file, at) > 0xff00;) {
        const int kind = highFirst(file, at) & 0xff;
        if (kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc)
            return {highFirst(file, at + 7), highFirst(file, at + 5)};
        const bool isShort = kind == 0x01 || (kind >= 0xd0 && kind <= 0xd8);
        at += kind == 0xff ? 1 : isShort ? 2 : 2 + static_cast<std::size_t>(highFirst(file, at + 2));
    }
    return {};
}

// Of its first picture, which may be larger than the file's own head says. Blocks stand before it, in pieces of told lengths.
PictureExtent extentOfGif(std::string_view file) {
    const auto byte = [file](std::size_t at) { return static_cast<std::size_t>(highFirst(file, at) >> 8); };
    std::size_t at = 13 + ((byte(10) & 0x80) != 0 ? std::size_t{6} << (byte(10) & 7) : 0);
    while (byte(at) == '!') {
        at += 2;
        while (byte(at) != 0)
            at += byte(at) + 1;
        ++at;
    }
    return byte(at) == ',' ? PictureExtent{lowFirst(file, at + 5), lowFirst(file, at + 7)} : PictureExtent();
}

// Simple, lossless, or one that tells its size before anything else.
PictureExtent extentOfWebp(std::string_view file) {
    constexpr int kMask = 0x3fff;
    const std::string_view kind = file.substr(12, 4);
    if (kind == "VP8 ")
        return {lowFirst(file, 26) & kMask, lowFirst(file, 28) & kMask};
    if (kind == "VP8L")
        return {(lowFirst(file, 21) & kMask) + 1, ((lowFirst(file, 21) >> 14 | lowFirst(file, 23) << 2) & kMask) + 1};
    const auto longNumber = [file](std::size_t at) { return (lowFirst(file, at) | (lowFirst(file, at + 2) & 0xff) << 16) + 1; };
    return kind == "VP8X" ? PictureExtent{longNumber(24), longNumber(27)} : PictureExtent();
}

PictureExtent extentOf(std::string_view file) {
    if (file.starts_with("\x89PNG"))
        return extentOfPng(file);
    if (file.starts_with("\xff\xd8"))
        return extentOfJpeg(file);
    if (file.starts_with("GIF8"))
        return extentOfGif(file);
    return file.starts_with("RIFF") && file.substr(8, 4) == "WEBP" ? extentOfWebp(file) : PictureExtent();
}

} // namespace

std::optional<PictureExtent> PictureExtent::read(std::string_view file) {
    constexpr std::size_t kShortestHead = 30;
    const PictureExtent extent = file.size() < kShortestHead ? PictureExtent() : extentOf(file);
    return extent.width > 0 && extent.height > 0 ? std::optional(extent) : std::nullopt;
}
