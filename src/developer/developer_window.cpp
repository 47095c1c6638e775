#include "developer/developer_window.h"

#include "foundation/ui/window_root.h"
#include "table/playing.h"

SCENE_FIELDS(DeveloperWindow, OpenedBy, BackButton)

void DeveloperWindow::onCreate() {
    Init();
    BackButton->clicked = Callback(this, &DeveloperWindow::leave);
}

void DeveloperWindow::OpenOverTable() {
    Playing::share()->openOver(*this);
}

void DeveloperWindow::leave() {
    WindowRoots::current()->closeFront();
}

Task DeveloperWindow::Hide() {
    Playing::share()->unlockInput();
    co_await UI_Control::Hide();
}
