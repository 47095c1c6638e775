#include "social/server_lists.h"

#include "data/player_data.h"
#include "data/records/common_variable.h"
#include "engine/platform/localisation.h"
#include "foundation/ui/message_boxes.h"

namespace {

int languageNow() {
    return PlayerData::Share->currentSetting()->language;
}

} // namespace

bool ServerTexts::isStale() const {
    return language_ != languageNow();
}

void ServerTexts::fetch(Component &owner, std::function<void()> then) {
    constexpr int kRepeats = 3;
    const auto answered = [this, alive = Ref<Component>(&owner), then = std::move(then)](bool success) {
        if (!success || !alive)
            return;
        language_ = languageNow();
        if (ConnectionManager::Share->result->Msg == "GDA" && tries_++ < kRepeats)
            fetch(*alive, then);
        else
            then();
    };
    ConnectionManager::Share->SetConnectionMethod({call_()}, ServerCallback(answered));
}

bool isOutOfDate(DateTime fetched) {
    const DateTime now = DateTimeWithZoneHK::Now();
    const bool serverIsBusy = now.minute() == CommonVariable::ServerDataRefeshMinute && now.second() < CommonVariable::ServerDataRefeshSecond;
    return !serverIsBusy && !isFresh(fetched, std::chrono::hours(1));
}

bool tellReceived(std::function<void()> then) {
    const auto *items = std::any_cast<ReceivedItems>(&ConnectionManager::Share->result->Attachment);
    if (!items)
        return false;
    std::string text = Localisation::current().text("System_AttachmentReceive");
    for (const auto &[name, amount] : *items)
        text += name + "x" + std::to_string(amount) + "\n";
    UI_MessageBox *box = UI_MessageBox::Share;
    box->Show("", text, UIMessageBoxButtons::OK, then, nullptr);
    box->OnClosedWithoutAnswer(then);
    return true;
}
