// Replay_Scene_Manager: the scene in which kept hands and hands out of the rankings are watched. It opens the list that
// the player came from, starts a hand at the table, and has the buttons for pause, speed and the list.
#pragma once

#include "engine/scene/shared_instance.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

class Replay_Scene_Manager : public Component {
public:
    static CachedInstance<Replay_Scene_Manager> Share;
    Ref<UI_Control> UI_Record, UI_Fan_Rank, UI_Fan_Rank_Recent, UI_PatternKing; // the lists; one's own is always there
    Ref<Label> Replay_Owner_Name_Label;
    Ref<Button> play_pause_button, speed_button, replay_menu_button;
    Ref<Sprite> play_pause_button_Sprite, speed_button_Sprite;
    int lastPlaybackSpeed = 2;
    bool play_pause = true; // true while a hand plays

    // The hand that the match record holds. A text of a ranking is loaded first.
    bool Ready_Replay_string(const std::string &replay_string);
    void ExtraFinishLoad_ForReplay_();
    void Open_UI_Record();
    void playFromList(bool asks); // the hand that the list has fetched
    void backFromList(); // to the hand that waits behind it, or else to the menu
    void Play_Pause_Repaly();
    void switchRePlaySpeed();
    bool Replay_UI_Enable() const;
    void takeKey(KeyCode key); // while a hand plays: confirm pauses it, left and right change its speed, up opens the list

    void onCreate() override;
    void onStart() override;
    void onFrame() override;

private:
    std::array<Ref<UI_Control>, 4> lists() const { return {UI_Record, UI_Fan_Rank, UI_Fan_Rank_Recent, UI_PatternKing}; }
    Ref<UI_Control> listOfSource() const;
    void announce(std::string replay_string);
    void showOwner(const std::string &name);
    void setPaused(bool paused);
    void showSpeed();
};
