// Toggle: a tick box, or one choice of a group of which exactly one is on.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/widgets/widget.h"

class Toggle : public Component {
public:
    Ref<Widget> mark; // shown while it is on
    int group = 0;    // above 0: switching it on switches the others of the group in its panel off
    bool value() const { return value_; }
    void setValue(bool value);
    EventList changed;

    void onCreate() override { show(); }
    void onClick() override;

private:
    void show();
    bool value_ = false;
};
