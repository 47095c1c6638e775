// The ways into a friend room: the entrance, where a room is opened, and the window in which its number is typed, to join
// as a player or to lend the room this device as its table.
#pragma once

#include "engine/widgets/text_input.h"
#include "foundation/ui/ui_control.h"

class UI_RoomCode_Input : public UI_Control {
public:
    enum class Joins { AsPlayer, AsTable };
    static constexpr std::size_t NameLengthLimit = 6;

    Ref<TextInput> RoomCodeInput_Field;
    Ref<Button> Button_Cancel, Button_InputCode;
    Ref<Label> Hint;

    void Init() override;
    Task Show() override;
    void setfriendortable(Joins joins) { friend_or_table = joins; }
    static bool NameChecking(const std::string &code);

private:
    void onChange();
    void Button_InputCode_onClick();
    void joined(bool success);

    std::string roomcode;
    Joins friend_or_table = Joins::AsPlayer;
};

class UI_Friend_Online : public UI_Control {
public:
    Ref<Button> OpenRoomButton, JoinRoomButton, MJTableButton;
    Ref<SceneObject> AloneHint; // shown where nobody else can come

    void Init() override;
    Task Show() override;

private:
    void OpenRoomButton_onClick();
    void OpenroomCallBack(bool success);
    static void typeNumber(UI_RoomCode_Input::Joins joins);
};
