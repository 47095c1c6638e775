#include "engine/graphics/picture_size.h"

#include <cstddef>

// The functions below return a size of 0 x 0 if the file is damaged.
namespace {

// Returns a 16-bit number in big-endian byte order, or 0 beyond the file's end.
int bigEndian16(std::string_view file, std::size_t offset) {
    return offset + 2 > file.size() ? 0 : static_cast<unsigned char>(file[offset]) << 8 | static_cast<unsigned char>(file[offset + 1]);
}

int littleEndian16(std::string_view file, std::size_t offset) {
    const int number = bigEndian16(file, offset);
    return (number & 0xff) << 8 | number >> 8;
}

// The size is in the header chunk, as two 32-bit numbers. Numbers above 65,535 are cut to that, which is too large in any case.
PictureSize pngSize(std::string_view file) {
    if (file.substr(12, 4) != "IHDR")
        return {};
    const auto bigEndian32 = [file](std::size_t offset) { return bigEndian16(file, offset) == 0 ? bigEndian16(file, offset + 2) : 0xffff; };
    return {bigEndian32(16), bigEndian32(20)};
}

// The file is a sequence of segments. Each starts with a marker, which is 0xff and a number for its kind, and most of them
// continue with their length. The size is in the "start of frame" segment.
PictureSize jpegSize(std::string_view file) {
    for (std::size_t offset = 2; bigEndian16(file, offset) > 0xff00;) {
        const int marker = bigEndian16(file, offset) & 0xff;
        const bool isStartOfFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (isStartOfFrame)
            return {bigEndian16(file, offset + 7), bigEndian16(file, offset + 5)};
        const bool isPadding = marker == 0xff, hasNoLength = marker == 0x01 || (marker >= 0xd0 && marker <= 0xd8);
        if (isPadding)
            offset += 1;
        else
            offset += hasNoLength ? 2 : 2 + static_cast<std::size_t>(bigEndian16(file, offset + 2));
    }
    return {};
}

// Returns the size of the first frame, because that may be larger than the size in the header. The frame starts with a comma.
// It follows the colour table and the extension blocks, which start with "!" and consist of sub-blocks that begin with their
// length.
PictureSize gifSize(std::string_view file) {
    const auto byte = [file](std::size_t offset) { return static_cast<std::size_t>(bigEndian16(file, offset) >> 8); };
    constexpr std::size_t kHeaderSize = 13;
    const bool hasColorTable = (byte(10) & 0x80) != 0;
    const std::size_t colorTableSize = std::size_t{6} << (byte(10) & 7); // 3 bytes for each of 2, 4, 8 … 256 colours
    std::size_t offset = kHeaderSize + (hasColorTable ? colorTableSize : 0);
    while (byte(offset) == '!') {
        offset += 2;
        while (byte(offset) != 0)
            offset += byte(offset) + 1;
        ++offset;
    }
    return byte(offset) == ',' ? PictureSize{littleEndian16(file, offset + 5), littleEndian16(file, offset + 7)} : PictureSize();
}

// There are three kinds of file, each with the size in another place: lossy (VP8), lossless (VP8L) and extended (VP8X). The
// last two store the width and height minus 1.
PictureSize webpSize(std::string_view file) {
    constexpr int kMask = 0x3fff; // sizes have 14 bits in VP8 and VP8L, and 24 in VP8X
    const std::string_view kind = file.substr(12, 4);
    if (kind == "VP8 ")
        return {littleEndian16(file, 26) & kMask, littleEndian16(file, 28) & kMask};
    if (kind == "VP8L")
        return {(littleEndian16(file, 21) & kMask) + 1, ((littleEndian16(file, 21) >> 14 | littleEndian16(file, 23) << 2) & kMask) + 1};
    const auto littleEndian24 = [file](std::size_t offset) { return littleEndian16(file, offset) | (littleEndian16(file, offset + 2) & 0xff) << 16; };
    return kind == "VP8X" ? PictureSize{littleEndian24(24) + 1, littleEndian24(27) + 1} : PictureSize();
}

PictureSize sizeInHeader(std::string_view file) {
    if (file.starts_with("\x89PNG"))
        return pngSize(file);
    if (file.starts_with("\xff\xd8"))
        return jpegSize(file);
    if (file.starts_with("GIF8"))
        return gifSize(file);
    return file.starts_with("RIFF") && file.substr(8, 4) == "WEBP" ? webpSize(file) : PictureSize();
}

} // namespace

std::optional<PictureSize> PictureSize::parse(std::string_view file) {
    constexpr std::size_t kMinFileSize = 30; // all of the headers above fit into it
    const PictureSize size = file.size() < kMinFileSize ? PictureSize() : sizeInHeader(file);
    return size.width > 0 && size.height > 0 ? std::optional(size) : std::nullopt;
}
