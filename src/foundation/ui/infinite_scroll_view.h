// UIInfiniteScrollView: a list of any length. Every entry has a light placeholder in a grid over the whole length;
// only those near the view carry content, which comes from a pool and goes back there.
//
// The list window fills it: PrepareVirtualItems(count), bind each placeholder to its record, Refresh. A row class
// derives from UIDisplayItem and draws record<Row>() in its Refresh, every widget each time.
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
    Ref<UIDisplayItem> Content;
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
    // The record of its entry; none without one, and, with an error in the log, where the list holds another type.
    template <class T>
    std::shared_ptr<T> record() const {
        if (!VirtualItem || !VirtualItem->Binding.has_value())
            return nullptr;
        const auto *bound = std::any_cast<std::shared_ptr<T>>(&VirtualItem->Binding);
        if (!bound)
            tellOfOtherType();
        return bound ? *bound : nullptr;
    }

private:
    void tellOfOtherType() const;
};

class UIInfiniteScrollView : public Component {
public:
    Ref<SceneObject> VirtualItem, DisplayItem; // templates
    Ref<SceneObject> FirstItemPosition, TopLeftPosition, BottomRightPostion;
    int ItemOuterWidth = 120, ItemOuterHeight = 120;
    int ColumnCount = 4;
    bool IsHorizontal = false;
    std::vector<Ref<UIVirtualItem>> VirtualItems;

    void PrepareVirtualItems(int count); // clear first
    void Refresh();
    void ClearAll();
    void MovePanel(float dx, float dy); // positive dy brings later entries into view
    void MovePanel_Horizontal(float dx) { MovePanel(dx, 0); }
    void MovePanel_Verticle(float dy) { MovePanel(0, dy); }
    void Navigate_Vertical(const SceneObject &target);
    void Navigate_Horizontal(const SceneObject &target);
    float GetPanelHight() const;
    int GetRowCount() const; // entries of one page
    float scrolledLines() const; // downwards, from the start
    bool IsInsideRange(const SceneObject &item) const;

    // For developers.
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
    void setUp(); // once, also when it is filled before it was ever seen
    void keepWholeLines();
    void ClipMoved(Panel &) { Refresh(); }
    float placeAlong(const SceneObject &item) const;
    Vec3 cellOf(int index) const;
    std::pair<std::size_t, std::size_t> nearView() const;

    Ref<Panel> ClippingPanel_;
    Ref<ScrollView> ScrollView_;
    float UpperBound = 0, LowerBound = 0; // of the band in which entries have content
    Vec2 InitOffset{0};
    bool rowsAreSound_ = false; // its templates have the classes that a list needs
    std::size_t shownFrom_ = 0, shownTo_ = 0;
};
