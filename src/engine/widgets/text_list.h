// TextList: a growing list of text lines of which the newest are shown, such as the on-screen log.
#pragma once

#include "engine/widgets/label.h"

#include <deque>

class TextList : public Component {
public:
    Ref<Label> label;
    int keep = 50; // lines remembered
    int show = 12; // lines shown
    void add(std::string line);
    void clear();

private:
    void refresh();
    std::deque<std::string> lines_;
};
