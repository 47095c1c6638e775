#include "foundation/core/text_form.h"

#include "foundation/core/text_encoding.h"

#include <charconv>
#include <cmath>

namespace {

template <class Number>
std::string shortForm(Number value, int digits) {
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, digits).ptr;
    return upperCase({text, static_cast<std::size_t>(end - text)}); // the "E" of an exponent
}

} // namespace

std::string numberForm(float value) {
    return shortForm(value, 7);
}

std::string numberForm(double value) {
    return shortForm(value, 15);
}
