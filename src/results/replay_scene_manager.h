// Replay_Scene_Manager: manages the scene for watching saved replays and winning hands from rankings. It opens the list from which
// the player has come, starts the selected replay at the table, and handles the buttons for pause, speed and the list.
#pragma once

#include "engine/scene/shared_instance.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

class Replay_Scene_Manager : public Component {
public:
    static CachedInstance<Replay_Scene_Manager> Share;
    Ref<UI_Control> UI_Record, UI_Fan_Rank, UI_Fan_Rank_Recent, UI_PatternKing; // the lists; UI_Record, with the player's replays, always exists
    Ref<Label> Replay_Owner_Name_Label;
    Ref<Button> play_pause_button, speed_button, replay_menu_button;
    Ref<Sprite> play_pause_button_Sprite, speed_button_Sprite;
    int lastPlaybackSpeed = 2; // 0 to 2
    bool play_pause = true;    // whether the replay is running, not paused

    // Loads a replay that comes from a ranking. Returns false and shows a message if it is damaged.
    bool Ready_Replay_string(const std::string &replay_string);
    void ExtraFinishLoad_ForReplay_(); // starts the replay that has been loaded
    void Open_UI_Record();
    void playReplay(bool waitForPlayer); // plays the winning hand that was fetched from a ranking
    void closeList();                    // continues the paused replay, or asks whether to leave the scene
    void Play_Pause_Repaly();
    void switchRePlaySpeed();
    bool Replay_UI_Enable() const; // whether one of the lists is open
    void handleKey(KeyCode key);   // confirm pauses the replay, left and right change the speed, up opens the list

    void onCreate() override;
    void onStart() override;
    void onFrame() override;

private:
    std::array<Ref<UI_Control>, 4> lists() const { return {UI_Record, UI_Fan_Rank, UI_Fan_Rank_Recent, UI_PatternKing}; }
    Ref<UI_Control> currentList() const;
    void showReadyMessage(std::string replay_string);
    void showOwner(const std::string &name);
    void setPaused(bool paused);
    void showSpeed();
};
