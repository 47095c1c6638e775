// UI_Mail: the player's mails from the server, with what they bring. The list is fetched with the menu; whenever it comes with
// something unread, the menu opens here by itself. A mail opens over the list.
#pragma once

#include "data/records/mail.h"
#include "engine/widgets/label.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/ui_list_panel.h"
#include "social/server_lists.h"

class UI_Mail_Content_Panel;

class UI_Mail : public UI_ListPanel {
public:
    Ref<::UI_Mail_Content_Panel> UI_Mail_Content_Panel;
    Ref<SceneObject> MailEmpty_Message;
    Ref<Button> Button_ReceiveAll, Button_DeleteAll;
    Ref<Label> Mail_Num_Label;

    void Init() override;
    Task Show() override;
    Task BeforeClose(CloseState state) override;
    void Refresh() override;
    void onItemClick(UIDisplayItem *icon, std::any data) override;

    void ConnectToServer_GetMailList(); // behind its templates: a mail takes its words from them when it arrives
    void RemoveMail(const db_ply_mail &mail);

private:
    void ConnectToServer_GetMailListCallBack(bool success);
    void open(std::shared_ptr<db_ply_mail> mail);
    void ConnectToServerReceiveAll();
    void ConnectToServerReceiveAllCallBack(bool success);
    void ConnectToServerRemoveReaded();
    void ConnectToServerRemoveReadedCallBack(bool success);

    ServerTexts texts_{&ConnectionCalls::ConnectServer_GetMaiLsText_};
    bool loaded_ = false;
};

class UI_MailListItem : public ListRow {
public:
    Ref<Label> Text, Figure; // the title, the days that are left
    Ref<Sprite> Seal;

    void Refresh() override;
};

// One mail.
class UI_Mail_Content_Panel : public UI_Control {
public:
    Ref<Label> Content_DaysNumber_label, Content_Title_label, Content_label;
    std::array<Ref<UI_MailListItemAttachment>, 6> rewards;
    Ref<Button> Button_Receive, Button_Delete;
    Ref<ScrollView> Letter;

    void Init() override;
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override; // up and down turn the letter first
    void SetUp(UI_Mail &owner, std::shared_ptr<db_ply_mail> mail);

private:
    void Refeash();
    void Button_Receive_onClick();
    void ReceiveAttachmentCallBack(bool success);
    void Button_Delete_onClick();
    void DeleteMailCallBack(bool success);

    Ref<UI_Mail> list_;
    std::shared_ptr<db_ply_mail> mail;
};
