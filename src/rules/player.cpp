#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>
#include <cstdint>

using AltDebug::Debug;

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
    maxHand = isTaiwanese(mjtype) ? 17 : 14;
}

void Player::init(MJ_TYPE type, int fan) {
    Debug::Log("player init()");
    set_mj_type(type, fan);
    point = rule->initPoint;
    taiwan_paying = 0;
    pointTaiwan = timesTaiwan = multiRonRevenge = {};
    position = -1;
    numRound = numDealer = 0;
    aiAgariCounterInit = type == MJ_TYPE::CANTON ? -1 : 0;
    stat.init();
    resetTimer();
}

// Thirty seconds a turn, or a longer time of the tournament being played.
void Player::resetTimer() {
    playerTimer = PLAYER_TIME;
    const auto event = context->isReplay() ? std::nullopt : context->event();
    if (event && static_cast<float>(event->EVT_TourmentTimer) > PLAYER_TIME)
        playerTimer = static_cast<float>(event->EVT_TourmentTimer);
}

void Player::renew(int) {
    Debug::Log("player renew()");
    hand.clear();
    flower.clear();
    table.clear();
    shown.clear();
    actionPerformed = reached = reaching = reachChoosing = watering = kanOther = isWinner = false;
    discardCount = actionExt = kanNumber = flowerNumber = 0;
    action = lastAction = ACTION::UNKNOWN;
    isCPU = true;
    bao = -1;
    bao_jap.fill(-1);
    robKan = double_reach = last_tile = someoneGotFlower = allFlowerOut = nagashi_mangan = ibatsu = isThirteen = false;
    set_flower = set_grass = initFlowerWinChecked = isFlowerWin = false;
    first_discard = true;
    sea_tile_number = 0;
    tileRemain = 144;
    waiting_list.fill(0);
    sea_type_remain.fill(4);
    sameRoundReset();
    for (auto &list : dora_list)
        list.clear();
    for (auto &list : ready_hand)
        list.clear();
    real_ready_hand.clear();
    winning_waits.clear();
    aiPlan = PLAN::UNKNOWN;
    aiAgariCounter = aiStunThreshold = 0;
    aiAgariWater = isStun = false;
    willDiscard = -1;
    if (!context->tutorial())
        drawHandicap();
    resetTimer();
}

// How many of its own discards a computer seat plays stunned: fewer against a better user.
void Player::drawHandicap() {
    const auto user = context->user();
    if (!user)
        return;
    const int level = context->IsTV() ? 1 : user->Level;
    Debug::LogWarning("playerLevel", level);
    int min = 0, max = 0;
    GetStun(level, user->CurrentLeading, context->timeMode(), min, max);
    aiStunThreshold = context->random().range(min, max + 1);
}

void Player::GetStun(int level, int lead, bool timeMode, int &min, int &max) {
    static constexpr struct {
        int below, min, max;
    } kWindows[] = {{20, 2, 4}, {30, 1, 4}, {40, 1, 3}, {50, 0, 3}, {60, 0, 2}, {INT32_MAX, 0, 1}};
    min = 2;
    max = 4;
    if (timeMode)
        return;
    for (const auto &window : kWindows)
        if (level < window.below) {
            min = window.min;
            max = window.max;
            break;
        }
    if (lead == 4) {
        ++min;
        ++max;
    }
}

void Player::addHand(Tile t) {
    if (const int kind = t.type(); kind >= 0 && kind < 34)
        --sea_type_remain[kind];
    hand.push_back(t);
}

bool Player::removeFlower() {
    const auto found = std::ranges::find_if(hand, [](const Tile &tile) { return tile.suit() == Suit::Flower; });
    if (found == hand.end())
        return false;
    flower.push_back(*found);
    hand.erase(found);
    sort(flower);
    ++flowerNumber;
    return true;
}

void Player::unlockAll() {
    for (Tile &tile : hand)
        tile.isLock = false;
}

int Player::tile_value(int pos) const {
    if (pos >= 0 && pos < size())
        return hand[pos].value;
    Debug::Log("pos=", pos, "hand.Count", size());
    return -1;
}

bool Player::exists(Tile t, bool withShown) const {
    return std::ranges::any_of(hand, [=](const Tile &own) { return own.value == t.value; }) ||
           (withShown && std::ranges::any_of(shown, [=](const Set &meld) { return meld.start.value == t.value; }));
}

int Player::exists(int type, bool withShown) const {
    int count = static_cast<int>(std::ranges::count_if(hand, [=](const Tile &own) { return own.type() == type; }));
    if (withShown)
        for (const Set &meld : shown)
            if (meld.start.type() == type)
                return count + (meld.type == Meld::Pon ? 3 : meld.type == Meld::Kan ? 4 : 0);
    return count;
}

std::string_view Player::posst() const {
    static constexpr std::string_view kNames[] = {"東位", "南位", "西位", "北位"};
    return position >= 0 && position < 4 ? kNames[position] : "";
}

void Player::print(const std::vector<Tile> &list, std::string_view header) const {
    if (!Debug::Enable)
        return;
    std::string text;
    for (const Tile &tile : list)
        text += tile.print();
    Debug::Log(posst(), ": ", header, " ", text);
}

void Player::printHand() const {
    print(hand, "hand");
    if (!Debug::Enable || shown.empty())
        return;
    std::string text = "(cont) ";
    for (const Set &meld : shown)
        text += meld.print();
    Debug::Log(text);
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
    syanten.init(hand, sea_type_remain, mj_type);
    if (hit >= 0)
        syanten.remove(hand[hit].type());
    const int nc = syanten.count34();
    if (nc > maxHand) {
        Debug::LogError("nc > max_numtiles !! nc=", nc);
        return -2;
    }
    return syanten.count(*rule);
}
