// The Rijndael cipher with blocks and keys of 256 bits. AES is the same cipher with blocks of 128 bits, so AES libraries cannot
// replace this class.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

class Rijndael {
public:
    static constexpr std::size_t kBytes = 32; // size of a block and of a key
    static constexpr int kRounds = 14;
    using Block = std::array<std::uint32_t, 8>; // eight columns, with the first byte in the lowest bits
    using Keys = std::array<Block, kRounds + 1>;

    explicit Rijndael(const Block &key);

    Block encrypt(const Block &block) const;
    Block decrypt(const Block &block) const;

    // Reads the first 32 bytes.
    static Block load(std::string_view bytes);
    static void store(const Block &block, char *bytes);
    static void xorWith(Block &block, const Block &other) {
        for (std::size_t i = 0; i < block.size(); i++)
            block[i] ^= other[i];
    }

private:
    Keys keys_, inverseKeys_;
};
