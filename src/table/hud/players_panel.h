// PlayersPanel: who sits at the table: names, winds, levels, places and points, and how the points of a hand change hands.
#pragma once

#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "rules/player.h"

#include <array>

struct BattleDataInfo;
class Client;

class PlayersPanel : public Component {
public:
    Ref<Panel> InfoPanel;
    std::array<Ref<SceneObject>, 4> PlayerInfoPanel, PlayerInfoTaiwanPanel;
    std::array<Ref<Label>, 4> TaiwanPaying;
    Ref<Label> Gamemode, Playerid;

    void fillInfo(const Client &client, const BattleDataInfo *record);
    void updateLeading(Client &client);
    void updatePlayerScore(Client &client);
    void show(bool shown) { InfoPanel->object().setActive(shown); }

    void countScores(const Client &client); // from what was shown last
    void tickScores();                      // a counting score clicks
    void hideScores();

private:
    void fillLedger(const Client &client, int seat);
    Label &infoLabel(int seat, const char *name) const;
    std::array<std::string, 4> playerLastScore_; // as shown in the last frame
    std::array<int, 4> playerOldScore_{};        // points shown last, from which the hand's change is counted
};
