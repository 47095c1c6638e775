// UI_GameAnnoucement: the window with the latest announcements. It opens by itself when the player first enters the menu after
// the start of the game, unless the player has turned it off for the day.
#pragma once

#include "engine/widgets/toggle.h"
#include "settings/page_window.h"

class UI_GameAnnoucement : public Component {
public:
    static inline Ref<UI_GameAnnoucement> Instance; // the newest one
    Ref<PageWindow> MainPanel;
    Ref<Toggle> SkipTodayToggle;

    static bool SkipAnnoucementToday();
    static void SaveSkipSettings(bool shouldSkip);
    // Opens the window, or calls `onExit` at once if the player has turned it off for today and `forceOpen` is false. Without an
    // address, it shows the page from the settings file.
    void StartAnnoucment(const std::string &targetURL, Callback onExit, bool forceOpen);
    void OnExitAnnoucement();

    void onCreate() override;
    void onStart() override;

private:
    Task openWhenMenuIsIdle();

    Callback ExitAction;
};
