// Operates the menu's list of tournaments.
#pragma once

#include "competition/tournament_windows.h"
#include "data/player_data.h"
#include "frontend/ui_main_menu.h"
#include "tests/support/scene_driver.h"

// Taps the tournament with this name in the open list, which opens its page.
inline void tapTournament(SceneDriver &driver, const std::string &name) {
    const UI_Control &window = *UI_MainMenu::Share->UI_NamedTourment_Panel;
    ASSERT_TRUE(driver.waitFor([&] { return UI_MainMenu::Share->CurrentWindow() == &window && !PlayerData::Share->Nametourment_ActiveEvent_List.empty(); }));
    driver.runFrames(15); // until it has slid in
    UIInfiniteScrollView &list = *window.object().componentsBelow<UIInfiniteScrollView>().front();
    for (const Ref<UIVirtualItem> &entry : list.VirtualItems) {
        list.Navigate_Vertical(entry->object()); // scrolls to it, because only the visible entries have a row
        driver.runFrames(15);
        for (const TournamentRow *row : window.object().componentsBelow<TournamentRow>())
            if (row->VirtualItem == entry && row->Text->text() == name)
                return driver.tap(Vec2(row->object().position()));
    }
    FAIL() << "the list does not contain " << name;
}
