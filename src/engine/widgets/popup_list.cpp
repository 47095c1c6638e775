#include "engine/widgets/popup_list.h"

#include "engine/platform/input.h"
#include "engine/platform/localisation.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/button.h"
#include "engine/widgets/widget_system.h"

SCENE_FIELDS(PopupList, label, entryTemplate, entryHeight, localised)
SCENE_ELEMENT("popup", "Sprite", "BoxCollider", "PopupList")

void PopupList::onCreate() {
    entryTemplate->setActive(false);
    if (label && !value_.empty())
        label->setText(shown(value_));
}

std::string PopupList::shown(const std::string &entry) const {
    return localised ? Localisation::current().text(entry) : entry;
}

void PopupList::setEntries(std::vector<std::string> entries) {
    close();
    entries_ = std::move(entries);
}

void PopupList::setValue(const std::string &value) {
    value_ = value;
    if (label)
        label->setText(shown(value));
    changed();
}

void PopupList::onClick() {
    isOpen() ? close() : open();
}

void PopupList::open() {
    close();
    for (std::size_t i = 0; i < entries_.size(); ++i) {
        SceneObject &line = SceneObject::copyOf(*entryTemplate, &object());
        line.setLocalPosition(entryTemplate->localPosition() - Vec3(0, entryHeight * static_cast<float>(i), 0));
        line.setActive(true);
        for (Label *text : line.componentsBelow<Label>())
            text->setText(shown(entries_[i]));
        if (Button *button = line.component<Button>())
            button->clicked = Callback(this, &PopupList::choose, static_cast<int>(i));
        lines_.push_back(&line);
        if (entries_[i] == value_)
            highlight(static_cast<int>(i));
    }
}

void PopupList::close() {
    for (const auto &line : std::exchange(lines_, {}))
        if (line)
            line->destroy();
    highlighted_ = -1;
}

void PopupList::choose(int index) {
    const std::string value = entries_[static_cast<std::size_t>(index)];
    close();
    setValue(value);
}

void PopupList::highlight(int index) {
    if (SceneObject *before = entryObject(highlighted_))
        before->hover(false);
    highlighted_ = index;
    if (SceneObject *now = entryObject(highlighted_))
        now->hover(true);
}

SceneObject *PopupList::entryObject(int index) const {
    return index >= 0 && index < static_cast<int>(lines_.size()) ? lines_[static_cast<std::size_t>(index)].get() : nullptr;
}

void PopupList::onFrame() {
    // A press anywhere else closes it.
    const WidgetSystem *system = WidgetSystem::current();
    if (!isOpen() || !system || !(Input::current().mouseWentDown() || !Input::current().touches().empty()))
        return;
    if (const SceneObject *selected = system->selected(); !selected || !selected->isBelow(object()))
        close();
}
