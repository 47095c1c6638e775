// TextList: lines of text that keep coming, such as a chat or the on-screen log. In a scroll view the newest one stays in
// sight, unless the player has gone back to read.
#pragma once

#include "engine/widgets/label.h"

#include <string>
#include <vector>

class TextList : public Component {
public:
    Ref<Label> label;
    int keep = 100; // lines; the oldest go
    const std::vector<std::string> &lines() const { return lines_; }
    void setLines(std::vector<std::string> lines);
    void add(std::string line);
    void clear();

    void onCreate() override { refresh(); }
    void onEnable() override { toEnd_ = true; }
    void onFrame() override;

private:
    void refresh();
    std::vector<std::string> lines_;
    bool toEnd_ = true;
};
