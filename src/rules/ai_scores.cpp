// Two small scores of a tile that all decisions of the computer player share.
#include "rules/player.h"

#include <algorithm>

int Player::fanTile(Tile t) const {
    const int kind = t.type();
    if (kind < 27 || kind > 33)
        return 0;
    return (kind == 27 + numRound / 4 && mj_type != MJ_TYPE::ZUNGJUNG) + (kind == 27 + position) + (kind >= 31);
}

int Player::tileScore(Tile t, const std::vector<Tile> &inputList) const {
    const int kind = t.type();
    if (kind < 0 || kind > 33)
        return 0;
    if (kind >= 27)
        return 10 * fanTile(t);
    static constexpr int kWeights[] = {1, 2, 3, 2, 1}; // by distance, from two below to two above
    bool near[5] = {};
    int same = 0;
    for (const Tile &tile : inputList)
        if (const int distance = tile.type() - kind; distance >= -2 && distance <= 2 && tile.suit() == t.suit()) {
            near[distance + 2] = true;
            same += distance == 0;
        }
    near[2] = same > 1; // besides the tile itself
    int score = t.rankScore();
    for (int i = 0; i < 5; ++i)
        score += near[i] ? 10 * kWeights[i] : 0;
    return score;
}
