// Bars: a progress bar, a slider that is dragged, and a scroll bar that shows which part of a list is in view.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/widgets/sprite.h"

class ProgressBar : public Component {
public:
    Ref<Sprite> foreground; // filled from 0 to 1
    float value() const { return value_; }
    virtual void setValue(float value);
    EventList changed;

    void onCreate() override { show(); }

protected:
    virtual void show();
    float value_ = 0;
};

class Slider : public ProgressBar {
public:
    Ref<SceneObject> thumb; // runs from one end of its object's widget to the other
    int steps = 0;          // above 1: only so many different values
    void setValue(float value) override;

    void onPress(bool down) override;
    void onDrag(Vec2 movement) override;

protected:
    void show() override;

private:
    void takePointer();
};

class ScrollView;

class ScrollBar : public Component {
public:
    Ref<Sprite> bar; // its length shows how much is in view
    bool vertical = true;
    Vec2 shift{0}; // how far it went against the content, to stand still
    void show(ScrollView &view, float value, float length);

    void onPress(bool down) override;
    void onDrag(Vec2 movement) override;

private:
    Ref<ScrollView> view_; // that it moves
};
