// The players' part of the TableHud: the panel with names, places and points, and how the points are counted.
#include "data/player_data.h"
#include "engine/platform/localisation.h"
#include "engine/widgets/widget_tweens.h"
#include "foundation/ui/tween_number.h"
#include "table/playing.h"
#include "table/sound.h"
#include "table/table_hud.h"

#include <utility>

// Fills the four seats' panels with names, positions, points and ranks, and keeps the points shown
// there in step with the client's players. Payments during play are added to a player's points,
// and the total is remembered as the base from which the hand's change is later counted. When that
// change is shown, a tween runs each score from the old total to the new one, while a per-call
// comparison of the label texts plays the coin sound. Labels are found by child name and
// dereferenced unchecked, so each seat's panel must hold every name asked for here.
Label &TableHud::infoLabel(int seat, const char *name) const {
    return *PlayerInfoPanel[static_cast<std::size_t>(seat)]->child(name)->component<Label>();
}

// Entries stand in the order of the seats to the left, opposite and to the right.
void TableHud::fillLedger(const Player &player, int seat) {
    const SceneObject &panel = *PlayerInfoTaiwanPanel[static_cast<std::size_t>(seat)];
    for (int a = 0; a < 3; ++a) {
        // For seat 1 this gives 0, 3 and 2 as a runs from 0 to 2; stepping by 3 modulo 4 goes one
        // seat back each time and never reaches the seat itself.
        const auto opponent = static_cast<std::size_t>((seat + 3 + 3 * a) % 4);
        const int points = player.pointTaiwan[opponent], times = player.timesTaiwan[opponent];
        panel.child("Wind" + std::to_string(a))->component<Label>()->setText(Localisation::current().text("Position" + std::to_string(table_->client.player[opponent].position)));
        // Zero points leave the number blank: 12 points in 3 times read "12(3)", and 0 points in 2
        // times read "(2)".
        panel.child("Opponent" + std::to_string(a))->component<Label>()->setText((points ? std::to_string(points) : "") + (times > 0 ? "(" + std::to_string(times) + ")" : ""));
    }
}

void TableHud::fillInfo() {
    constexpr std::array kVariants{"KRV", "Canton", "Taiwan", "ZungJung", "", "TW16"};
    const MJ_TYPE type = table_->rule.mj_type;
    const auto at = static_cast<std::size_t>(type);
    // The type's number is the index into the names, so their order must match the enum; a blank
    // entry or a number past the end leaves the caption empty.
    const std::string variant = at < kVariants.size() ? kVariants[at] : "";
    Gamemode->setText(variant.empty() ? "" : Localisation::current().text("System_MJType_" + variant));
    const PlayerData *profile = PlayerData::Share;
    const int id = profile && profile->PlayerInfo ? profile->PlayerInfo->PLY_ID : 0;
    Playerid->setText(id > 0 ? "UID : " + std::to_string(id) : ""); // a profile of this device has none
    const BattleDataInfo *record = table_->battle().Data.get();
    const int level = record && !record->players.empty() ? record->players[0].Level : 0;
    for (int seat = 0; seat < 4; ++seat) {
        const Player &player = table_->client.player[static_cast<std::size_t>(seat)];
        Label &wind = infoLabel(seat, "PlayerPosition");
        wind.setText(Localisation::current().text("Position" + std::to_string(player.position)));
        wind.setColor(player.position == 0 ? namedColor("vermilion") : namedColor("ink"));
        // The record may be absent or list fewer than four players; such seats get an empty name.
        infoLabel(seat, "PlayerName").setText(record && seat < static_cast<int>(record->players.size()) ? record->players[static_cast<std::size_t>(seat)].Name : "");
        infoLabel(seat, "PlayerLevel").setText(level == 0 && seat == 0 ? "" : "Lv." + std::to_string(level)); // all have the human's
        infoLabel(seat, "PlayerScore").setText(std::to_string(player.point));
        infoLabel(seat, "PlayerScoreChange").object().setActive(false);
        PlayerInfoTaiwanPanel[static_cast<std::size_t>(seat)]->setActive(type == MJ_TYPE::TAIWAN);
        fillLedger(player, seat);
        // With the remembered text emptied, tickScores takes the freshly written score as a
        // starting point and not as a counting step.
        playerLastScore_[static_cast<std::size_t>(seat)].clear();
    }
}

// Of equal points the seat nearer to the match's first dealer is placed better.
void TableHud::updateLeading(Client &client) {
    constexpr const char *kRanks[] = {"1st", "2nd", "3rd", "4th"};
    // Adding 4 keeps the remainder from going negative: with startDealer 2, seat 0 gets 2 and seat
    // 2 gets 0.
    const auto order = [&](int seat) { return (seat - client.startDealer + 4) % 4; };
    for (int i = 0; i < 4; ++i) {
        Player &player = client.player[static_cast<std::size_t>(i)];
        int better = 0;
        for (int j = 0; j < 4; ++j) {
            const int points = client.player[static_cast<std::size_t>(j)].point;
            // No two seats share an order, so ties always break and the ranks are a permutation of
            // 1 to 4, which also keeps the kRanks index in range.
            better += points > player.point || (points == player.point && order(j) < order(i));
        }
        player.leading = better + 1;
        PlayerInfoPanel[static_cast<std::size_t>(i)]->child("PlayerRank")->component<Sprite>()->setSpriteName("rank" + std::to_string(player.leading));
        infoLabel(i, "PlayerRankText").setText(kRanks[better]);
    }
}

void TableHud::updatePlayerScore(Client &client) {
    for (std::size_t i = 0; i < 4; ++i) {
        Player &player = client.player[i];
        if (player.taiwan_paying != 0) {
            // Taking the payment and zeroing it in one step makes sure that a repeated call
            // doesn't add it to the points again.
            const int paid = std::exchange(player.taiwan_paying, 0);
            player.point += paid;
            Label &label = *TaiwanPaying[i];
            label.setText((paid > 0 ? "+" : "") + std::to_string(paid));
            label.setColor(paid > 0 ? namedColor("won") : namedColor("paid"));
            label.object().setActive(true);
            if (TweenAlpha *fade = label.component<TweenAlpha>()) {
                fade->rewind();
                fade->playForward();
            }
        }
        infoLabel(static_cast<int>(i), "PlayerScore").setText(std::to_string(player.point));
        // This moves the base for countScores, so a call between the hand's settlement and
        // countScores would make the change come out as 0.
        playerOldScore_[i] = player.point;
    }
}

void TableHud::showInfo(bool shown) {
    if (shown)
        fillInfo();
    InfoPanel->object().setActive(shown);
}

// Opens the panel without fillInfo, which would write the new points at once and hide the change
// labels.
void TableHud::countScores(const Client &client) {
    for (std::size_t i = 0; i < 4; ++i) {
        const int seat = static_cast<int>(i), now = client.player[i].point;
        // With 100 shown last and 124 now, the score starts at 100, counts to 124 and the change
        // reads "+24"; the base is then 124, so a second call would show no change.
        const int before = std::exchange(playerOldScore_[i], now), change = now - before;
        Label &score = infoLabel(seat, "PlayerScore");
        score.setText(std::to_string(before));
        TweenNumber::Begin(score.object(), 1, now)->delay = 1;
        Label &label = infoLabel(seat, "PlayerScoreChange");
        label.setText((change > 0 ? "+" : "") + std::to_string(change));
        label.setColor(change > 0 ? namedColor("wonInk") : namedColor("redInk"));
        label.object().setActive(change != 0);
    }
    InfoPanel->object().setActive(true);
}

void TableHud::tickScores() {
    if (!InfoPanel->object().active())
        return;
    bool counted = false;
    for (std::size_t i = 0; i < 4; ++i) {
        const std::string &shown = infoLabel(static_cast<int>(i), "PlayerScore").text();
        // An empty remembered text means nothing was seen yet, so the first sight of a score is
        // silent; several scores moving in one call still make one sound.
        counted |= !playerLastScore_[i].empty() && playerLastScore_[i] != shown;
        playerLastScore_[i] = shown;
    }
    if (counted)
        sound(&SoundManager::playTranCoin);
}

void TableHud::hideScores() {
    // The change labels have their own active state, which switching off the InfoPanel alone would
    // not reset.
    for (int seat = 0; seat < 4; ++seat)
        infoLabel(seat, "PlayerScoreChange").object().setActive(false);
    InfoPanel->object().setActive(false);
}
