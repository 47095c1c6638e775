// UI_DragPanel: the base of carousel windows: one row of items of which a few are in view. It is dragged by touch;
// the arrow buttons, the remote and each notch of the wheel move it by one item.
#pragma once

#include "engine/widgets/scroll_view.h"
#include "foundation/ui/ui_control.h"

class UI_DragPanel : public UI_Control {
public:
    Ref<Panel> panel;
    Ref<Button> LeftButton, RightButton;
    Ref<SceneObject> DragView; // where touches drag the row

    Task Show() override;
    Task Hide() override;
    void InitMouse(SceneObject *cursor) override;
    void InputHandle(KeyCode key, SceneObject *cursor = nullptr) override;
    void onFrame() override;

protected:
    std::vector<Ref<Button>> ButtonList; // the items; the window fills it, AfterAwake puts them in the order in which they stand
    // For Init, after the items and focus rows are there and before the base's Init.
    void AfterAwake();
    void ReSetUI();
    int CurrentItem() const;
    void LeftButton_Onlick();
    void RightButton_Onlick();
    bool ChangePoistion(float x, float time); // false while a step runs
    void settleFocus() override;

    Running Tween; // the step under way
    float stepX = 0;
    int totalItem = 0, itemLimit = 0, visableItemCount = 0;

private:
    float CurrentItemf() const;
    int focusedItem() const; // -1: something else
    bool isInView(int item) const { return item >= CurrentItem() && item < CurrentItem() + visableItemCount; }
    void followPointer(const SceneObject *cursor);
    void toLastStep(SceneObject *cursor);
    void comeToRest();
    void changeRow(KeyCode key, SceneObject *cursor);
    void stepInRow(KeyCode key, SceneObject *cursor);
    int GetTargetItem(int move) const;
    float GetTargetItemf(float move) const;
    void OnScrollViewMove(float move);
    Task TweenPosition_(float x, float time);
    void place(float x);
    void step(int by);

    Vec3 startingPositionL{0};
    Vec2 startingPositionC{0};
    bool startTaken_ = false;
    Ref<SceneObject> currentblistitem_; // focused by the last remote step
    float current_x = -1;
    bool moved_ = false;   // under the pointer, since the last key
    bool settles_ = false; // a finger or the wheel has moved it, and it has not come to rest yet
};
