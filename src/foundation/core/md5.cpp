#include "foundation/core/md5.h"

#include <bit>
#include <cmath>
#include <string>

namespace {

using State = std::array<std::uint32_t, 4>;

std::array<std::uint32_t, 64> sines() {
    std::array<std::uint32_t, 64> table;
    for (std::size_t i = 0; i < 64; i++)
        table[i] = static_cast<std::uint32_t>(std::fabs(std::sin(static_cast<double>(i + 1))) * 0x1p32);
    return table;
}

std::uint32_t littleEndian(const char *bytes) {
    std::uint32_t word = 0;
    for (int i = 3; i >= 0; i--)
        word = word << 8 | static_cast<unsigned char>(bytes[i]);
    return word;
}

void addBlock(State &state, const char *block) {
    static const std::array<std::uint32_t, 64> kSines = sines();
    static constexpr int kTurns[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
    auto [a, b, c, d] = state;
    for (unsigned i = 0; i < 64; i++) {
        std::uint32_t mixed = 0;
        unsigned word = 0;
        switch (i / 16) {
        case 0: mixed = (b & c) | (~b & d); word = i; break;
        case 1: mixed = (d & b) | (~d & c); word = (5 * i + 1) % 16; break;
        case 2: mixed = b ^ c ^ d; word = (3 * i + 5) % 16; break;
        default: mixed = c ^ (b | ~d); word = 7 * i % 16; break;
        }
        mixed += a + kSines[i] + littleEndian(block + 4 * word);
        a = d, d = c, c = b;
        b += std::rotl(mixed, kTurns[i / 16][i % 4]);
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

} // namespace

std::array<std::uint8_t, 16> md5(std::string_view bytes) {
    State state{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    const std::uint64_t bits = std::uint64_t{bytes.size()} * 8;
    for (; bytes.size() >= 64; bytes.remove_prefix(64))
        addBlock(state, bytes.data());

    // The end: a one bit, zeros, and the length in the last eight bytes of a block.
    std::string end(bytes);
    end += '\x80';
    end.resize(end.size() <= 56 ? 56 : 120);
    for (int i = 0; i < 8; i++)
        end += static_cast<char>(bits >> (8 * i));
    for (std::size_t at = 0; at < end.size(); at += 64)
        addBlock(state, end.data() + at);

    std::array<std::uint8_t, 16> digest;
    for (std::size_t i = 0; i < 16; i++)
        digest[i] = static_cast<std::uint8_t>(state[i / 4] >> (8 * (i % 4)));
    return digest;
}
