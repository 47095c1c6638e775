#include "services/open_web_url.h"

#include "data/global_config.h"
#include "data/player_data.h"
#include "engine/platform/device.h"
#include "engine/scene/scene_class.h"
#include "services/custom_flurry_analytics_manager.h"

SCENE_FIELDS(Open_Web_URL, News_TweenAlpha)

void Open_Web_URL::SetURL(std::string zh_tw, std::string en) {
    zh_tw_url = std::move(zh_tw);
    en_url = std::move(en);
}

std::string Open_Web_URL::currentUrl() {
    UserSetting *settings = UserSetting::Share;
    return !settings || settings->setting().language == static_cast<int>(LanguageEnum::TW) ? zh_tw_url : en_url;
}

void Open_Web_URL::onCreate() {
    if (const GlobalConfig *config = GlobalConfig::Share; config && config->IOSstoreFunctionClose())
        object().setActive(false);
    else
        updateHighlight();
}

// Removes the highlight from the news button if the player has read the news. `n` comes from the player's profile, where 0 means
// "not read"; `get` is true once it has been copied.
void Open_Web_URL::updateHighlight() {
    const PlayerData *player = PlayerData::Share;
    if (get || !player || !player->PlayerInfo)
        return;
    n = player->PlayerInfo->Look_News_Notification;
    get = true;
    if (n != 0 || player->look_news)
        News_TweenAlpha->object().setActive(false);
}

bool Open_Web_URL::isUnread() const {
    const PlayerData *player = PlayerData::Share;
    return n == 0 && player && !player->look_news;
}

void Open_Web_URL::markAsRead() {
    PlayerData::Share->look_news = true;
    News_TweenAlpha->from = News_TweenAlpha->to = 1;
    News_TweenAlpha->object().setActive(false);
    n = 1;
}

// Opens the news. The first time, the game server is notified first, so that the button is no longer highlighted.
void Open_Web_URL::OnClick() {
    CustomFlurryAnalyticsManager::logOnce(FlurryLogEvent::News);
    if (!isUnread())
        return openNews();
    PlayerData::Share->look_news = true;
    SendRequestToServer_ConnectServer_Update_LookNews();
}

void Open_Web_URL::SendRequestToServer_ConnectServer_Update_LookNews() {
    if (!sendNewsRead)
        return Refresh(true);
    sendNewsRead(Done(this, &Open_Web_URL::Refresh));
}

void Open_Web_URL::Refresh(bool success) {
    if (!success)
        return;
    markAsRead();
    openNews();
}

void Open_Web_URL::openNews() {
    if (openInNewsWindow)
        openInNewsWindow("");
    else
        Device::current().openAddress(currentUrl());
}

void Open_Web_URL::open(const std::string &address) {
    if (openInNewsWindow && !Device::isSafeAddress(address))
        openInNewsWindow(address);
    else
        Device::current().openAddress(address);
}
