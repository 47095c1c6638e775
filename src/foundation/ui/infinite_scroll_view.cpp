#include "foundation/ui/infinite_scroll_view.h"

#include "base/log.h"
#include "engine/scene/scene_files.h"
#include "foundation/core/alt_debug.h"
#include "foundation/ui/custom_extension.h"
#include "foundation/ui/object_pool.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(UIInfiniteScrollView, VirtualItem, DisplayItem, FirstItemPosition, TopLeftPosition, BottomRightPostion, ItemOuterWidth,
             ItemOuterHeight, ColumnCount, IsHorizontal)
SCENE_CLASS(UIVirtualItem)
SCENE_CLASS(UIDisplayItem)
SCENE_ELEMENT("endless", "Panel", "ScrollView", "UIInfiniteScrollView")

void UIVirtualItem::Show() {
    if (Content)
        return;
    SceneObject &content = ObjectPoolManager::Share().Generate(*Parent->DisplayItem);
    Content = content.component<UIDisplayItem>();
    object().setActive(true);
    content.setParent(&object(), false);
    content.setLocalPosition(Vec3(0));
    content.setLocalScale(Vec3(1));
    if (Content)
        Content->VirtualItem = this;
}

void UIVirtualItem::Hide() {
    if (!Content)
        return;
    const Ref<UIDisplayItem> content = std::exchange(Content, nullptr);
    ObjectPoolManager::Share().Recycle(*Parent->DisplayItem, content->object());
    content->VirtualItem = nullptr;
    content->Hide();
    object().setActive(false); // nobody needs to walk through empty ones
}

void UIDisplayItem::Refresh() {
    AltDebug::Debug::Log("Refresh");
}

void UIDisplayItem::tellOfOtherType() const {
    Log::error("The row " + CustomExtension::FullName(object()) + " stays empty: its list holds records of another type than it asks for");
}

void UIInfiniteScrollView::setUp() {
    if (ClippingPanel_)
        return;
    ClippingPanel_ = component<Panel>();
    ScrollView_ = component<ScrollView>();
    keepWholeLines();
    ClippingPanel_->clipMoved.add({this, &UIInfiniteScrollView::ClipMoved});
    const Vec3 scale = TopLeftPosition->worldScale();
    const float cell = IsHorizontal ? -scale.x * static_cast<float>(ItemOuterWidth) : scale.y * static_cast<float>(ItemOuterHeight);
    UpperBound = placeAlong(*TopLeftPosition) + cell;
    LowerBound = placeAlong(*BottomRightPostion) - cell;
    InitOffset = ClippingPanel_->clipOffset();
    VirtualItem->setActive(false);
    DisplayItem->setActive(false);
    rowsAreSound_ = VirtualItem->component<UIVirtualItem>() && DisplayItem->component<UIDisplayItem>();
    if (!rowsAreSound_)
        Log::error("the list " + CustomExtension::FullName(object()) + " stays empty: its row \"" + DisplayItem->name() +
                   "\" has no class of the kind UIDisplayItem");
}

// Pages are turned by the height of the view, and counted in entries: the two must agree.
void UIInfiniteScrollView::keepWholeLines() {
    const Vec2 size = ClippingPanel_->viewSize();
    const auto line = static_cast<float>(std::max(ItemOuterHeight, 1));
    const float left = IsHorizontal || size.y < line ? 0 : std::fmod(size.y, line);
    ClippingPanel_->setViewSize({size.x, size.y - left});
    ClippingPanel_->setViewCentre(ClippingPanel_->viewCentre() + Vec2(0, left / 2));
}

// From where the list stands, for its window may slide.
float UIInfiniteScrollView::placeAlong(const SceneObject &item) const {
    const SceneObject *around = object().parent();
    const Vec3 place = item.position() - (around ? around->position() : Vec3(0));
    return IsHorizontal ? place.x : place.y;
}

bool UIInfiniteScrollView::IsInsideRange(const SceneObject &item) const {
    const float place = placeAlong(item);
    return std::min(LowerBound, UpperBound) < place && place < std::max(LowerBound, UpperBound);
}

float UIInfiniteScrollView::GetPositionX(int index) const {
    return FirstItemPosition->localPosition().x + static_cast<float>(GetColumnIndex(index) * ItemOuterWidth);
}

float UIInfiniteScrollView::GetPositionY(int index, float curY) const {
    return FirstItemPosition->localPosition().y + curY - static_cast<float>(index / ColumnCount * ItemOuterHeight);
}

float UIInfiniteScrollView::GetPositionX_ForHorizontal(int index, float curX) const {
    return FirstItemPosition->localPosition().x + curX + static_cast<float>(index / ColumnCount * ItemOuterWidth);
}

float UIInfiniteScrollView::GetPositionY_ForHorizontal(int index) const {
    return FirstItemPosition->localPosition().y - static_cast<float>(GetColumnIndex(index) * ItemOuterHeight);
}

Vec3 UIInfiniteScrollView::cellOf(int index) const {
    return IsHorizontal ? Vec3(GetPositionX_ForHorizontal(index, 0), GetPositionY_ForHorizontal(index), 0)
                        : Vec3(GetPositionX(index), GetPositionY(index, 0), 0);
}

void UIInfiniteScrollView::PrepareVirtualItems(int count) {
    setUp();
    if (!rowsAreSound_)
        return;
    ObjectPoolManager &pools = ObjectPoolManager::Share();
    pools.AddPool(*VirtualItem, 0); // all that are made are needed at once
    VirtualItem->setActive(false);
    SceneObject *container = DisplayItem->parent();
    for (int i = 0; i < count; ++i) {
        SceneObject &item = pools.Generate(*VirtualItem);
        item.setName(VirtualItem->name() + std::to_string(i));
        item.setParent(container, false);
        item.setLocalScale(DisplayItem->localScale());
        item.setLocalRotation(DisplayItem->localRotation());
        item.setLocalPosition(cellOf(static_cast<int>(VirtualItems.size())));
        UIVirtualItem *placeholder = item.component<UIVirtualItem>();
        placeholder->Parent = this;
        VirtualItems.push_back(placeholder);
        item.setActive(false);
    }
    if (!VirtualItems.empty()) {
        VirtualItems.back()->Show(); // so that the content reaches to its end
        VirtualItems.front()->Show();
    }
    ScrollView_->setDragAmount(Vec2(0));
    Refresh();
}

// Placeholders stand in order along the list, so those in the band are one run: found without asking all of them.
std::pair<std::size_t, std::size_t> UIInfiniteScrollView::nearView() const {
    const auto beforeBand = [this](const Ref<UIVirtualItem> &item) {
        const float place = placeAlong(item->object());
        return IsHorizontal ? place <= UpperBound : place >= UpperBound;
    };
    const auto beforeEnd = [this](const Ref<UIVirtualItem> &item) {
        const float place = placeAlong(item->object());
        return IsHorizontal ? place < LowerBound : place > LowerBound;
    };
    const auto first = std::partition_point(VirtualItems.begin(), VirtualItems.end(), beforeBand);
    const auto last = std::partition_point(first, VirtualItems.end(), beforeEnd);
    return {static_cast<std::size_t>(first - VirtualItems.begin()), static_cast<std::size_t>(last - VirtualItems.begin())};
}

void UIInfiniteScrollView::Refresh() {
    if (!VirtualItems.empty()) {
        const std::size_t end = VirtualItems.size() - 1;
        VirtualItems[end]->Show();
        VirtualItems[0]->Show();
        const auto [from, to] = nearView();
        for (std::size_t i = shownFrom_; i < std::min(shownTo_, VirtualItems.size()); ++i)
            if ((i < from || i >= to) && i != 0 && i != end)
                VirtualItems[i]->Hide();
        for (std::size_t i = from; i < to; ++i)
            VirtualItems[i]->Show();
        shownFrom_ = from;
        shownTo_ = to;
        const auto refresh = [this](std::size_t i) {
            if (VirtualItems[i]->Content)
                VirtualItems[i]->Content->Refresh();
        };
        if (from > 0)
            refresh(0);
        for (std::size_t i = from; i < to; ++i)
            refresh(i);
        if (to <= end && end > 0)
            refresh(end);
    }
    ScrollView_->updateScrollBars();
}

void UIInfiniteScrollView::ClearAll() {
    setUp();
    ObjectPoolManager &pools = ObjectPoolManager::Share();
    for (std::size_t i = VirtualItems.size(); i-- > 0;) { // the last child leaves its parent quickest
        const Ref<UIVirtualItem> &item = VirtualItems[i];
        if (!item)
            continue;
        item->Hide();
        item->Binding.reset();
        pools.Recycle(*VirtualItem, item->object());
    }
    VirtualItems.clear();
    shownFrom_ = shownTo_ = 0;
    const Vec2 back = ClippingPanel_->clipOffset() - InitOffset;
    MovePanel(back.x, back.y);
    ScrollView_->updateScrollBars();
}

void UIInfiniteScrollView::MovePanel(float dx, float dy) {
    ScrollView_->stop();
    ScrollView_->moveBy({dx, dy});
    ScrollView_->updateScrollBars();
    Refresh();
    if (ScrollView_->restrictWithinPanel && ClippingPanel_->clips())
        ScrollView_->restrict(true);
}

void UIInfiniteScrollView::Navigate_Vertical(const SceneObject &target) {
    MovePanel(0, FirstItemPosition->localPosition().y - target.localPosition().y - (InitOffset.y - ClippingPanel_->clipOffset().y));
}

void UIInfiniteScrollView::Navigate_Horizontal(const SceneObject &target) {
    MovePanel(FirstItemPosition->localPosition().x - target.localPosition().x - (InitOffset.x - ClippingPanel_->clipOffset().x), 0);
}

void UIInfiniteScrollView::PrintClip() const {
    const Vec2 offset = ClippingPanel_->clipOffset();
    Log::info("(" + toText(offset.x) + ", " + toText(offset.y) + ")");
}

void UIInfiniteScrollView::TestMovePanel3() {
    for (const auto &item : VirtualItems)
        if (item->name() == "VirtualItem32")
            return Navigate_Vertical(item->object());
}

float UIInfiniteScrollView::GetPanelHight() const {
    return component<Panel>()->viewSize().y;
}

int UIInfiniteScrollView::GetRowCount() const {
    const float lines = GetPanelHight() / static_cast<float>(std::max(ItemOuterHeight, 1));
    return std::max(1, static_cast<int>(std::floor(lines)) * ColumnCount);
}

float UIInfiniteScrollView::scrolledLines() const {
    return ClippingPanel_ ? (InitOffset.y - ClippingPanel_->clipOffset().y) / static_cast<float>(std::max(ItemOuterHeight, 1)) : 0;
}
