// UI_Friend_Online: the window where the player opens a friend room or joins one. To join, the player types the room's number in
// UI_RoomCode_Input. A device can join as a player or as the room's table.
#pragma once

#include "engine/widgets/text_input.h"
#include "foundation/ui/ui_control.h"

class UI_RoomCode_Input : public UI_Control {
public:
    enum class JoinAs { Player,
                        Table };
    static constexpr std::size_t NameLengthLimit = 6;

    Ref<TextInput> RoomCodeInput_Field;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<Label> Hint;
    Ref<Sprite> Subject; // the picture

    void Init() override;
    Task Show() override;
    void setfriendortable(JoinAs joinAs) { friend_or_table = joinAs; }
    static bool NameChecking(const std::string &code);

private:
    void onChange();
    void Button_InputCode_onClick();
    void onJoined(bool success);

    std::string roomcode;
    JoinAs friend_or_table = JoinAs::Player;
};

class UI_Friend_Online : public UI_Control {
public:
    Ref<Button> OpenRoomButton, JoinRoomButton, MJTableButton;
    Ref<Label> Limit_Label; // what friend rooms cannot do: nobody else can reach a local server, and on a shared one, friends only meet and chat

    void Init() override;
    Task Show() override;

private:
    void OpenRoomButton_onClick();
    void OpenroomCallBack(bool success);
    static void openNumberInput(UI_RoomCode_Input::JoinAs joinAs);
};
