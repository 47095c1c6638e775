// UIInfiniteScrollView: a scrolling list that stays fast with thousands of entries. Each entry has an empty placeholder object
// (UIVirtualItem) at its position in the list. Only the placeholders near the visible part contain widgets (UIDisplayItem), which
// are taken from an object pool and returned to it.
//
// To fill the list, call PrepareVirtualItems(count), bind each placeholder to its record, and call Refresh. The class for the
// rows derives from UIDisplayItem. Its Refresh has to set all widgets from record<Row>(), because the pool reuses them for other
// entries.
#pragma once

#include "engine/widgets/scroll_view.h"

#include <any>
#include <memory>
#include <vector>

class UIInfiniteScrollView;
class UIDisplayItem;

class UIVirtualItem : public Component {
public:
    Ref<UIInfiniteScrollView> Parent;
    Ref<UIDisplayItem> Content; // nullptr while the entry is out of view
    std::any Binding; // the entry's record, usually a shared pointer

    void Bind(std::any record) { Binding = std::move(record); }
    virtual void Show();
    virtual void Hide();
};

class UIDisplayItem : public Component {
public:
    Ref<UIVirtualItem> VirtualItem;

    virtual void Refresh();
    virtual void Hide() {}

protected:
    // Returns the record of the entry, or nullptr if it has none. If the record has another type, logs an error and returns
    // nullptr.
    template <class T>
    std::shared_ptr<T> record() const {
        if (!VirtualItem || !VirtualItem->Binding.has_value())
            return nullptr;
        const auto *bound = std::any_cast<std::shared_ptr<T>>(&VirtualItem->Binding);
        if (!bound)
            logWrongRecordType();
        return bound ? *bound : nullptr;
    }

private:
    void logWrongRecordType() const;
};

class UIInfiniteScrollView : public Component {
public:
    Ref<SceneObject> VirtualItem, DisplayItem; // templates
    Ref<SceneObject> FirstItemPosition, TopLeftPosition, BottomRightPostion;
    int ItemOuterWidth = 120, ItemOuterHeight = 120;
    int ColumnCount = 4;
    bool IsHorizontal = false;
    std::vector<Ref<UIVirtualItem>> VirtualItems;

    void PrepareVirtualItems(int count); // call ClearAll before
    void Refresh();
    void ClearAll();
    void MovePanel(float dx, float dy); // positive dy brings later entries into view
    void MovePanel_Horizontal(float dx) { MovePanel(dx, 0); }
    void MovePanel_Verticle(float dy) { MovePanel(0, dy); }
    void Navigate_Vertical(const SceneObject &target);
    void Navigate_Horizontal(const SceneObject &target);
    float GetPanelHight() const;
    int GetRowCount() const;    // how many entries the view shows at once, in all columns
    float scrolledRows() const; // how many rows the list has been scrolled down from its start
    bool IsInsideRange(const SceneObject &item) const;

    // --- For developers.
    void PrintClip() const;
    void TestMovePanel1() { MovePanel_Verticle(960); }
    void TestMovePanel2() { MovePanel_Verticle(2500); }
    void TestMovePanel3();

    virtual int GetColumnIndex(int index) const { return index % ColumnCount; }
    virtual float GetPositionX(int index) const;
    virtual float GetPositionX_ForHorizontal(int index, float curX) const;
    virtual float GetPositionY(int index, float curY) const;
    virtual float GetPositionY_ForHorizontal(int index) const;

    void onCreate() override { setUp(); }

private:
    // Runs once: when the object is created, or before that if the list is filled while its window has never been open.
    void setUp();
    void trimViewToWholeRows();
    void ClipMoved(Panel &) { Refresh(); }
    float positionAlongList(const SceneObject &item) const; // x in a horizontal list, otherwise y
    Vec3 cellPosition(int index) const;
    std::pair<std::size_t, std::size_t> entriesNearView() const; // the first index, and the one after the last

    Ref<Panel> ClippingPanel_;
    Ref<ScrollView> ScrollView_;
    float UpperBound = 0, LowerBound = 0;         // entries between these positions have content, as do the first and the last one
    Vec2 InitOffset{0};                           // the panel's clip offset before any scrolling
    bool templatesAreValid_ = false;              // VirtualItem and DisplayItem have the right classes
    std::size_t filledBegin_ = 0, filledEnd_ = 0; // the result of entriesNearView at the last refresh
};
