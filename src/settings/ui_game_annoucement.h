// UI_GameAnnoucement: the latest announcements, shown by themselves once a run when the player comes to the menu, unless he
// has asked for peace on that day.
#pragma once

#include "engine/widgets/toggle.h"
#include "settings/page_window.h"

class UI_GameAnnoucement : public Component {
public:
    static inline Ref<UI_GameAnnoucement> Instance; // the last one that was set up
    Ref<PageWindow> MainPanel;
    Ref<Toggle> SkipTodayToggle;

    static bool SkipAnnoucementToday();
    static void SaveSkipSettings(bool shouldSkip);
    // The build's own page stands in for an empty address.
    void StartAnnoucment(const std::string &targetURL, Callback onExit, bool forceOpen);
    void OnExitAnnoucement();

    void onCreate() override;
    void onStart() override;

private:
    Task openOnceTheMenuRests();

    Callback ExitAction;
};
