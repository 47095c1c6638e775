#include "foundation/ui/window_roots.h"

#include "foundation/ui/ui_control.h"

Ref<Component> *WindowRoots::roots() {
    static Ref<Component> all[kCount];
    return all;
}

bool WindowRoots::switchTo(Kind kind, UI_Control &window) {
    auto *root = dynamic_cast<WindowRoot *>(get(kind));
    if (root)
        root->SwitchWindow(window);
    return root != nullptr;
}
