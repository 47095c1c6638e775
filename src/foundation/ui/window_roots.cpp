#include "foundation/ui/window_roots.h"

#include "foundation/ui/ui_control.h"
#include "foundation/ui/window_root.h"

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

WindowRoot *WindowRoots::current() {
    for (int kind = 0; kind < kCount; ++kind)
        if (auto *root = dynamic_cast<WindowRoot *>(get(static_cast<Kind>(kind))))
            return root;
    return nullptr;
}
