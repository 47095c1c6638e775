#include "rules/tile.h"

std::optional<MJ_TYPE> findVariant(std::string_view name) {
    for (const MJ_TYPE type : kVariants)
        if (enumName(type) == name)
            return type;
    return std::nullopt;
}

// Returns a short text for the log: rank and suit, such as "5m" for man, "5s" for sou and "5p" for pin, or the Chinese character
// of an honour or flower.
std::string Tile::print() const {
    static constexpr const char *kHonours[] = {"東", "南", "西", "北", "中", "發", "白"};
    static constexpr const char *kFlowers[] = {"春", "夏", "秋", "冬", "梅", "蘭", "菊", "竹"};
    switch (suit()) {
    case Suit::Char: return kHonours[rank() - 1]; // winds and dragons
    case Suit::Flower: return kFlowers[rank()];
    case Suit::Joker: return {};
    default: return std::to_string(rank()) + "msp"[static_cast<int>(suit())];
    }
}

// Returns the kinds of all tiles of a set: a pair (Eye), run (Chi), triplet (Pon), four of a kind (Kan) or single tile. Kinds are
// numbered by suit and rank, so the next rank of a suit is `kind + 1`.
std::vector<std::int32_t> Set::tile_type() const {
    const int kind = start.type();
    switch (type) {
    case Meld::Eye: return {kind, kind};
    case Meld::Chi: return {kind, kind + 1, kind + 2};
    case Meld::Pon: return {kind, kind, kind};
    case Meld::Kan: return {kind, kind, kind, kind};
    case Meld::Single: return {kind};
    }
    return {};
}

std::string Set::print() const {
    std::string text = show ? "_" : "[";
    for (const int kind : tile_type())
        text += Tile(start.value + (kind - start.type()) * 4).print();
    return text + (show ? "_ " : "] ");
}
