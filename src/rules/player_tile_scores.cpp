// Ratings of single tiles that all decisions of the computer player use.
#include "rules/player.h"

#include <algorithm>

// Returns what a triplet of this honour scores: 1 each for a dragon, the seat's own wind, and the prevailing wind of the round.
int Player::fanTile(Tile t) const {
    const int kind = t.type();
    if (kind < 27 || kind > 33)
        return 0;
    const bool isPrevailingWind = kind == kFirstWind + numRound / 4 && mj_type != MJ_TYPE::ZUNGJUNG;
    const bool isSeatWind = kind == kFirstWind + position;
    return isPrevailingWind + isSeatWind + isDragon(kind);
}

// Rates how useful a tile is to the tiles in `inputList`, which contains the tile itself: the more tiles of the same and of
// neighbouring ranks, the more useful. An honour forms no runs, and is rated by what a triplet of it would score.
int Player::tileScore(Tile t, const std::vector<Tile> &inputList) const {
    const int kind = t.type();
    if (kind < 0 || kind > 33) // a flower
        return 0;
    if (isHonour(kind))
        return 10 * fanTile(t);
    // The closer the rank of another tile, the more likely both become part of a set.
    static constexpr int kWeights[] = {1, 2, 3, 2, 1}; // for the ranks from two below to two above
    bool hasRank[5] = {};
    int copies = 0;
    for (const Tile &tile : inputList)
        if (const int distance = tile.type() - kind; distance >= -2 && distance <= 2 && tile.suit() == t.suit()) {
            hasRank[distance + 2] = true;
            copies += distance == 0;
        }
    hasRank[2] = copies > 1; // the tile itself does not count
    int score = t.rankScore(); // 1 to 5; ones and nines get the least, as they fit into the fewest runs
    for (int i = 0; i < 5; ++i)
        score += hasRank[i] ? 10 * kWeights[i] : 0;
    return score;
}
