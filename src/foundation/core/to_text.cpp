#include "foundation/core/to_text.h"

#include "foundation/core/text_encoding.h"

#include <charconv>
#include <cmath>

namespace {

// Returns a number such as "12.5" or "1E+20", without zeros at its end.
template <class Number>
std::string roundedText(Number value, int significantDigits) {
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, significantDigits).ptr;
    return upperCase({text, static_cast<std::size_t>(end - text)}); // exponents have a capital "E"
}

} // namespace

std::string toText(float value) {
    return roundedText(value, 7);
}

std::string toText(double value) {
    return roundedText(value, 15);
}
