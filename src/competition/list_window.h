// ListWindow: a window whose list, the one in front, has the remote's keys; the window's own buttons are rows of that list.
#pragma once

#include "foundation/ui/ui_list_panel.h"

template <class Window>
class ListWindow : public Window {
public:
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override { inFront().InputHandle(key, cursor); }
    void InitMouse(SceneObject *cursor) override { inFront().InitMouse(cursor); }
    void RePositionMouse(SceneObject *cursor) override { inFront().RePositionMouse(cursor); }
    bool HasNextLayer() const override { return inFront().HasNextLayer(); }
    bool HasPreLayer() const override { return inFront().HasPreLayer(); }

protected:
    virtual UI_ListPanel &inFront() const = 0;
};
