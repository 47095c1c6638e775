#include "developer/developer_window.h"

#include "table/playing.h"

SCENE_FIELDS(DeveloperWindow, OpenedBy)

void DeveloperWindow::onCreate() {
    Init();
}

void DeveloperWindow::OpenOverTable() {
    Playing::share()->openOverlay(*this);
}
