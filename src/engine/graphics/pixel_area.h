// PixelArea: a rectangle of a picture's pixels, counted from the bottom left. It says where something has to be drawn anew.
#pragma once

#include <algorithm>

struct PixelArea {
    int left = 0, bottom = 0, right = 0, top = 0; // the last two lie just outside

    int width() const { return right - left; }
    int height() const { return top - bottom; }
    bool empty() const { return left >= right || bottom >= top; }
    bool operator==(const PixelArea &) const = default;

    PixelArea cut(const PixelArea &other) const {
        const PixelArea common{std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right), std::min(top, other.top)};
        return common.empty() ? PixelArea() : common;
    }
    void join(const PixelArea &other) {
        if (other.empty())
            return;
        *this = empty() ? other
                        : PixelArea{std::min(left, other.left), std::min(bottom, other.bottom), std::max(right, other.right), std::max(top, other.top)};
    }
};
