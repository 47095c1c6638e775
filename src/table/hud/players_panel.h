// PlayersPanel: shows the four seats with their names, winds, levels, places and points, and how the points change after a round.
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
    std::array<Ref<Label>, 4> TaiwanPaying; // payments during a round
    Ref<Label> Gamemode, Playerid;

    void fillInfo(const Client &client, const BattleDataInfo *record);
    void updateLeading(const Client &client);
    void updatePlayerScore(const Client &client, const std::array<int, 4> &payments); // the payments have just changed the points
    void show(bool shown) { InfoPanel->object().setActive(shown); }

    void animateScores(const Client &client); // counts from the points shown before to the current ones
    void playCountingSound();                 // while points are counting
    void hideScores();

private:
    void fillTaiwanAccounts(const Client &client, int seat);
    void arrangeRows(const Client &client);
    void showPlaces(bool shown);
    Label &infoLabel(int seat, const char *name) const;
    std::array<std::string, 4> playerLastScore_; // as shown in the last frame
    std::array<int, 4> playerOldScore_{};        // as shown before the end of the round
};
