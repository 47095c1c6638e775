// UI_Mouse: the pointer of the TV remote. It stands on the focused object, which looks as under a mouse, and is shown in
// TV mode only.
#pragma once

#include "engine/scene/scene_class.h"
#include "engine/scene/share.h"

class UI_Mouse : public Component {
public:
    static SharedInstance<UI_Mouse> Share;
    Ref<SceneObject> mouse; // the pointer's picture

    void Refesh();
    // A key of the remote went down. True: nobody has used one before, and it only shows where the focus is.
    static bool appears();
    // The pointer's object; none where there is no remote pointer.
    static SceneObject *cursor() { return Share ? Share->mouse.get() : nullptr; }

    void onCreate() override;
    void onFrame() override;

private:
    Ref<SceneObject> lit_, hovered_; // by this pointer; by the mouse
};
