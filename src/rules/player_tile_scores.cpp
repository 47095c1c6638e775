// Ratings of single tiles that all decisions of the computer player use.
#include "rules/player.h"

#include <algorithm>

int Player::fanTile(Tile t) const {
    const int kind = t.type();
    if (kind < 27 || kind > 33)
        return 0;
    const bool isPrevailingWind = kind == 27 + numRound / 4 && mj_type != MJ_TYPE::ZUNGJUNG;
    const bool isSeatWind = kind == 27 + position;
    const bool isDragon = kind >= 31;
    return isPrevailingWind + isSeatWind + isDragon;
}

int Player::tileScore(Tile t, const std::vector<Tile> &inputList) const {
    const int kind = t.type();
    if (kind < 0 || kind > 33)
        return 0;
    if (kind >= 27)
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
    int score = t.rankScore();
    for (int i = 0; i < 5; ++i)
        score += hasRank[i] ? 10 * kWeights[i] : 0;
    return score;
}
