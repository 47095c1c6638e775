// PopupList: a value chosen from a list that opens beside it, over everything else. `changed` runs at once whenever a
// value is set, by the player or by code, even to the same one and while it is hidden.
//
// A press on an entry chooses it; the remote does the same: SceneObject::hover(true) highlights an entry, press(true)
// chooses it. At most one list is open.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/widgets/label.h"

class PopupList : public Component {
public:
    Ref<Label> label;               // shows the value
    Ref<Widget> list;               // the open list's background, with the entries in it
    Ref<SceneObject> entryTemplate; // one entry, with a label: copied for each
    float entryHeight = 88;
    Vec2 padding{36, 36}; // between the list's edge and its entries
    bool localised = false; // the entries are keys

    const std::vector<std::string> &entries() const { return entries_; }
    void setEntries(std::vector<std::string> entries);
    void clear() { setEntries({}); }
    const std::string &value() const { return value_; }
    void setValue(const std::string &value);
    EventList changed;

    static PopupList *opened();
    bool isOpen() const { return !lines_.empty(); }
    void open();
    void close();
    int highlighted() const { return highlighted_; }
    void highlight(int index);
    SceneObject *entryObject(int index) const;

    void onCreate() override;
    void onClick() override;
    void onSelect(bool selected) override;
    void onFrame() override;
    void onDisable() override { close(); }

private:
    friend class PopupEntry;
    void choose(int index);
    void addLine(int index);
    float topOfList() const; // on the canvas
    void show(const std::string &entry, Label &on) const;

    std::vector<std::string> entries_;
    std::string value_;
    std::vector<Ref<SceneObject>> lines_;
    int highlighted_ = -1;
};

// What makes one line of the open list answer.
class PopupEntry : public Component {
public:
    Ref<PopupList> owner;
    int index = 0;
    void onPress(bool down) override;
    void onHover(bool over) override;
};
