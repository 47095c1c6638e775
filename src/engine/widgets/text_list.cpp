#include "engine/widgets/text_list.h"

#include <algorithm>

SCENE_FIELDS(TextList, label, keep, show)

void TextList::add(std::string line) {
    lines_.push_back(std::move(line));
    while (lines_.size() > static_cast<std::size_t>(std::max(keep, 1)))
        lines_.pop_front();
    refresh();
}

void TextList::clear() {
    lines_.clear();
    refresh();
}

void TextList::refresh() {
    if (!label)
        return;
    std::string text;
    for (std::size_t i = lines_.size() > static_cast<std::size_t>(show) ? lines_.size() - static_cast<std::size_t>(show) : 0; i < lines_.size(); ++i)
        text += (text.empty() ? "" : "\n") + lines_[i];
    label->setText(text);
}
