#include "foundation/core/rijndael.h"

#include <bit>

namespace {

// Multiplication in the finite field GF(2^8) that the cipher uses.
constexpr std::uint8_t doubled(std::uint8_t x) {
    return static_cast<std::uint8_t>(x << 1 ^ (x & 0x80 ? 0x1b : 0));
}

constexpr std::uint8_t multiplied(std::uint8_t x, int factor) {
    std::uint8_t product = 0;
    for (; factor; factor >>= 1, x = doubled(x))
        if (factor & 1)
            product ^= x;
    return product;
}

constexpr std::uint32_t packColumn(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    return a | b << 8 | c << 16 | d << 24;
}

// The cipher's substitution box (S-box) and its inverse. The `mixed` tables combine the substitution with the column mixing for a
// byte of row 0. The values for the other rows are the same, rotated.
struct Tables {
    std::array<std::uint8_t, 256> box{}, inverseBox{};
    std::array<std::uint32_t, 256> mixed{}, inverseMixed{};

    constexpr Tables() {
        // p takes the value of every byte but 0, as powers of 3; q is always the inverse of p.
        std::uint8_t p = 1, q = 1;
        do {
            p = multiplied(p, 3);
            q = multiplied(q, 0xf6);
            const auto s = static_cast<std::uint8_t>(q ^ std::rotl(q, 1) ^ std::rotl(q, 2) ^ std::rotl(q, 3) ^
                                                     std::rotl(q, 4) ^ 0x63);
            box[p] = s;
        } while (p != 1);
        box[0] = 0x63;
        for (int i = 0; i < 256; i++)
            inverseBox[box[i]] = static_cast<std::uint8_t>(i);
        for (int i = 0; i < 256; i++) {
            const std::uint8_t s = box[i], t = inverseBox[i];
            mixed[i] = packColumn(multiplied(s, 2), s, s, multiplied(s, 3));
            inverseMixed[i] = packColumn(multiplied(t, 14), multiplied(t, 9), multiplied(t, 13), multiplied(t, 11));
        }
    }
};

constexpr Tables kTables;

// By how many columns each row is shifted.
using Shifts = std::array<unsigned, 4>;
constexpr Shifts kShifts{0, 1, 3, 4}, kInverseShifts{0, 7, 5, 4};

constexpr unsigned byteOf(std::uint32_t word, unsigned row) { return word >> (8 * row) & 0xff; }

std::uint32_t substituted(std::uint32_t word) {
    return packColumn(kTables.box[byteOf(word, 0)], kTables.box[byteOf(word, 1)], kTables.box[byteOf(word, 2)],
                      kTables.box[byteOf(word, 3)]);
}

// Shifts the rows, substitutes the bytes and mixes the columns.
inline Rijndael::Block normalRound(const Rijndael::Block &block, const Shifts &shifts,
                                   const std::array<std::uint32_t, 256> &table) {
    Rijndael::Block next;
    for (unsigned i = 0; i < 8; i++)
        next[i] = table[byteOf(block[i], 0)] ^ std::rotl(table[byteOf(block[(i + shifts[1]) % 8], 1)], 8) ^
                  std::rotl(table[byteOf(block[(i + shifts[2]) % 8], 2)], 16) ^
                  std::rotl(table[byteOf(block[(i + shifts[3]) % 8], 3)], 24);
    return next;
}

// The final round does not mix the columns.
inline Rijndael::Block finalRound(const Rijndael::Block &block, const Shifts &shifts,
                                  const std::array<std::uint8_t, 256> &box) {
    Rijndael::Block next;
    for (unsigned i = 0; i < 8; i++)
        next[i] = packColumn(box[byteOf(block[i], 0)], box[byteOf(block[(i + shifts[1]) % 8], 1)],
                             box[byteOf(block[(i + shifts[2]) % 8], 2)], box[byteOf(block[(i + shifts[3]) % 8], 3)]);
    return next;
}

// Encrypts or decrypts a block, depending on the keys, shifts and tables.
inline Rijndael::Block runRounds(Rijndael::Block block, const Rijndael::Keys &keys, const Shifts &shifts,
                                 const std::array<std::uint32_t, 256> &table, const std::array<std::uint8_t, 256> &box) {
    Rijndael::xorWith(block, keys[0]);
    for (std::size_t round = 1; round < Rijndael::kRounds; round++) {
        block = normalRound(block, shifts, table);
        Rijndael::xorWith(block, keys[round]);
    }
    block = finalRound(block, shifts, box);
    Rijndael::xorWith(block, keys[Rijndael::kRounds]);
    return block;
}

} // namespace

// Derives a key for each round of the cipher from the given one, as the Rijndael standard prescribes.
Rijndael::Rijndael(const Block &key) {
    keys_[0] = key;
    std::uint8_t roundConstant = 1;
    for (std::size_t round = 1; round < keys_.size(); round++, roundConstant = doubled(roundConstant)) {
        const Block &previous = keys_[round - 1];
        std::uint32_t word = substituted(std::rotr(previous[7], 8)) ^ roundConstant;
        for (std::size_t i = 0; i < 8; i++)
            word = keys_[round][i] = previous[i] ^ (i == 4 ? substituted(word) : word);
    }
    // Decryption uses the round keys in reverse order, with the inverse column mixing applied to all but the first and the last.
    for (std::size_t round = 0; round < keys_.size(); round++) {
        inverseKeys_[round] = keys_[kRounds - round];
        if (round > 0 && round < kRounds)
            for (std::uint32_t &word : inverseKeys_[round]) {
                const std::uint32_t s = substituted(word); // cancels the inverse substitution that the table contains
                word = kTables.inverseMixed[byteOf(s, 0)] ^ std::rotl(kTables.inverseMixed[byteOf(s, 1)], 8) ^
                       std::rotl(kTables.inverseMixed[byteOf(s, 2)], 16) ^
                       std::rotl(kTables.inverseMixed[byteOf(s, 3)], 24);
            }
    }
}

Rijndael::Block Rijndael::encrypt(const Block &block) const {
    return runRounds(block, keys_, kShifts, kTables.mixed, kTables.box);
}

Rijndael::Block Rijndael::decrypt(const Block &block) const {
    return runRounds(block, inverseKeys_, kInverseShifts, kTables.inverseMixed, kTables.inverseBox);
}

Rijndael::Block Rijndael::load(std::string_view bytes) {
    Block block;
    for (std::size_t i = 0; i < block.size(); i++)
        block[i] = packColumn(static_cast<unsigned char>(bytes[4 * i]), static_cast<unsigned char>(bytes[4 * i + 1]),
                              static_cast<unsigned char>(bytes[4 * i + 2]), static_cast<unsigned char>(bytes[4 * i + 3]));
    return block;
}

void Rijndael::store(const Block &block, char *bytes) {
    for (std::size_t i = 0; i < kBytes; i++)
        bytes[i] = static_cast<char>(byteOf(block[i / 4], i % 4));
}
