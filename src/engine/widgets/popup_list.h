// PopupList: a value chosen from a list that opens below it. `changed` runs at once whenever a value is set, by the
// player or by code, even to the same one and while it is hidden.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/widgets/label.h"

class PopupList : public Component {
public:
    Ref<Label> label;          // shows the value
    Ref<SceneObject> entryTemplate; // one line: a button with a label
    float entryHeight = 72;
    bool localised = false; // the entries are keys

    const std::vector<std::string> &entries() const { return entries_; }
    void setEntries(std::vector<std::string> entries);
    void addEntry(std::string entry) { entries_.push_back(std::move(entry)); }
    void clear() { entries_.clear(); }
    const std::string &value() const { return value_; }
    void setValue(const std::string &value);
    EventList changed;

    bool isOpen() const { return !lines_.empty(); }
    void open();
    void close();
    int highlighted() const { return highlighted_; }
    void highlight(int index);
    SceneObject *entryObject(int index) const;

    void onCreate() override;
    void onClick() override;
    void onFrame() override;
    void onDisable() override { close(); }

private:
    void choose(int index);
    std::string shown(const std::string &entry) const;
    std::vector<std::string> entries_;
    std::string value_;
    std::vector<Ref<SceneObject>> lines_;
    int highlighted_ = -1;
};
