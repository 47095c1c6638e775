#include "developer/developer_window.h"

#include "table/playing.h"

SCENE_FIELDS(DeveloperWindow, OpenedBy, BackButton)

void DeveloperWindow::onCreate() {
    Init();
    BackButton->clicked = Callback(this, &DeveloperWindow::leave);
}

void DeveloperWindow::OpenOverTable() {
    Playing &table = *Playing::share();
    table.setInputLock(true);
    table.CurrentWindow = this;
    Open();
}

void DeveloperWindow::leave() {
    Playing::share()->closeCurrentWindow();
}
