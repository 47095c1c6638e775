#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

namespace {

// What a seat asks when it has no table.
RulesContext &noContext() {
    static RulesContext off;
    return off;
}

} // namespace

Player::Player(int pos, const Rule &rules, RulesContext *surroundings)
    : position(pos), rule(&rules), context(surroundings ? surroundings : &noContext()) {
    sea_type_remain.fill(4);
    bao_jap.fill(-1);
    sameRoundReset();
    set_mj_type(rules.mj_type, 0);
}

void Player::set_mj_type(MJ_TYPE mjtype, int fan) {
    mj_type = mjtype;
    fanNeed = fan == 0 ? rule->fanNeed : fan;
    maxHand = mjtype == MJ_TYPE::TAIWAN || mjtype == MJ_TYPE::TW16 ? 17 : 14;
}

bool Player::isMenzen() const {
    return std::ranges::all_of(shown, [this](const Set &meld) {
        switch (mj_type) {
        case MJ_TYPE::CANTON: return false;
        case MJ_TYPE::TAIWAN: return meld.type == Meld::Kan;
        default: return meld.type == Meld::Kan && !meld.show;
        }
    });
}

int Player::calcSyanten(int hit) {
    if (hit >= 0) {
        std::vector<Tile> rest = hand;
        rest.erase(rest.begin() + hit);
        syanten.init(rest, sea_type_remain, mj_type);
    } else {
        syanten.init(hand, sea_type_remain, mj_type);
    }
    const int nc = syanten.count34();
    if (nc > maxHand) {
        AltDebug::Debug::LogError("nc > max_numtiles !! nc=", nc);
        return -2;
    }
    if (nc >= maxHand - 1) {
        if (mj_type == MJ_TYPE::TAIWAN)
            syanten.scanNiguniguKokushiBuda();
        else if (maxHand == 14)
            syanten.scanChiitoiKokushi(*rule);
    }
    syanten.removeJihai(nc);
    syanten.scanNormal((maxHand - nc) / 3);
    return syanten.min_syanten;
}
