// Rijndael with blocks and keys of 256 bits, as its designers published it. This is not AES, whose blocks
// have 128 bits, so no AES library can take its place.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

class Rijndael {
public:
    static constexpr std::size_t kBytes = 32; // of a block and of a key
    static constexpr int kRounds = 14;
    using Block = std::array<std::uint32_t, 8>; // eight columns, their first byte lowest
    using Keys = std::array<Block, kRounds + 1>;

    explicit Rijndael(const Block &key);

    Block encrypt(const Block &block) const;
    Block decrypt(const Block &block) const;

    // The first 32 bytes.
    static Block load(std::string_view bytes);
    static void store(const Block &block, char *bytes);
    static void add(Block &block, const Block &other) { // bit by bit
        for (std::size_t i = 0; i < block.size(); i++)
            block[i] ^= other[i];
    }

private:
    Keys keys_, inverseKeys_;
};
