#include "foundation/ui/ui_list_panel.h"

#include "foundation/core/alt_debug.h"
#include "foundation/ui/ui_mouse.h"

#include <algorithm>
#include <cmath>
#include <iterator>

SCENE_FIELDS(UI_ListPanel, InfiniteScrollView)

Task UI_ListPanel::Show() {
    currentindex = currentpage = perindex = 0;
    shownLines_ = 0;
    co_await UI_Control::Show();
}

Task UI_ListPanel::Hide() {
    if (count() > 0) // the next visit starts without this one's entries
        ButtonLink.replaceRow(InfiniteScrollView->VirtualItems.front()->object(), {});
    InfiniteScrollView->ClearAll();
    object().setActive(false);
    co_await nextFrame();
}

void UI_ListPanel::Refresh() {
    UIInfiniteScrollView &list = *InfiniteScrollView;
    list.ClearAll();
    list.PrepareVirtualItems(static_cast<int>(DataList.size()));
    for (std::size_t i = 0; i < list.VirtualItems.size(); ++i)
        list.VirtualItems[i]->Bind(DataList[i]);
    list.Refresh();
    currentindex = currentpage = perindex = 0;
    const int page = list.GetRowCount();
    totalpage = (count() + page - 1) / page;
    shownLines_ = list.scrolledLines();
}

FocusRows::Row UI_ListPanel::ToSceneObjectList(const std::vector<Ref<UIVirtualItem>> &items) {
    FocusRows::Row row;
    for (const auto &item : items)
        row.push_back(&item->object());
    return row;
}

void UI_ListPanel::SetUpListLink(FocusRows::Row back, std::vector<FocusRows::Row> further) {
    std::vector<FocusRows::Row> rows{std::move(back), ToSceneObjectList(InfiniteScrollView->VirtualItems)};
    std::move(further.begin(), further.end(), std::back_inserter(rows));
    std::erase_if(rows, [](const auto &row) { return row.empty(); });
    SetUpButtonLink(FocusRows(std::move(rows)));
    RePositionMouse(UI_Mouse::cursor());
}

bool UI_ListPanel::InListLayer() const {
    const FocusRows::Row *row = ButtonLink.row();
    return count() > 0 && row && std::find(row->begin(), row->end(), &InfiniteScrollView->VirtualItems.front()->object()) != row->end();
}

bool UI_ListPanel::ListLayerBottom() const {
    return currentindex + 1 == InfiniteScrollView->GetRowCount() || pageStart() + currentindex + 1 == count();
}

bool UI_ListPanel::HasNextLayer() const {
    return ButtonLink.hasNextRow() || (InListLayer() && !ListLayerBottom());
}

bool UI_ListPanel::HasPreLayer() const {
    return UI_Control::HasPreLayer() || (InListLayer() && currentindex > 0);
}

void UI_ListPanel::focusEntry(int index, SceneObject *cursor) {
    ButtonLink.focus(index);
    RePositionMouse(cursor);
}

void UI_ListPanel::clickEntry(const SceneObject &entry) {
    std::vector<Ref<SceneObject>> buttons;
    for (const Button *button : entry.componentsBelow<Button>())
        buttons.push_back(&button->object());
    for (const auto &button : buttons)
        if (button)
            button->click();
}

// A finger has scrolled the list under the pointer: the page is what it shows now, and the focus what the pointer is on.
void UI_ListPanel::followView(SceneObject *cursor) {
    constexpr float kNearly = 0.1f;
    UIInfiniteScrollView &list = *InfiniteScrollView;
    if (count() == 0 || std::abs(list.scrolledLines() - shownLines_) < kNearly)
        return;
    const int page = list.GetRowCount(), columns = list.ColumnCount;
    const int last = std::max(0, (count() + columns - 1) / columns * columns - page);
    int first = std::clamp(static_cast<int>(std::lround(list.scrolledLines())) * columns, 0, last);
    currentpage = (first + page - 1) / page;
    if (currentpage + 1 >= totalpage)
        first = last;
    perindex = first - currentpage * page;
    list.Navigate_Vertical(list.VirtualItems[static_cast<std::size_t>(first)]->object());
    shownLines_ = list.scrolledLines();
    if (InListLayer())
        focusEntry(std::min(first + currentindex, count() - 1), cursor);
}

void UI_ListPanel::InputHandle(KeyCode key, SceneObject *cursor) {
    followView(cursor);
    const int page = InfiniteScrollView->GetRowCount();
    const SceneObject *focused = ButtonLink.current();
    if (key == KeyCode::KeypadEnter && focused && focused->component<UIVirtualItem>()) {
        clickEntry(*focused);
        return;
    }
    const bool vertical = key == KeyCode::UpArrow || key == KeyCode::DownArrow;
    if (!InListLayer()) {
        UI_Control::InputHandle(key, cursor);
        if (!vertical)
            return;
        currentindex = 0;
        if (InListLayer())
            focusEntry(pageStart(), cursor);
        return;
    }
    if (!vertical) {
        if (key == KeyCode::RightArrow || key == KeyCode::LeftArrow)
            turnPage(key == KeyCode::RightArrow ? 1 : -1, cursor);
        return;
    }
    const bool leaves = key == KeyCode::UpArrow ? currentindex == 0 : ListLayerBottom();
    if (leaves) {
        UI_Control::InputHandle(key, cursor);
        return;
    }
    const int next = key == KeyCode::UpArrow ? currentindex - 1 : std::min(currentindex + 1, page - 1);
    if (pageStart() + next >= count())
        return;
    currentindex = next;
    focusEntry(pageStart() + currentindex, cursor);
}

void UI_ListPanel::turnPage(int by, SceneObject *cursor) {
    if (by > 0 ? currentpage + 1 >= totalpage : currentpage == 0)
        return;
    const int page = InfiniteScrollView->GetRowCount(), rest = count() % page;
    currentindex = 0;
    currentpage += by;
    // The last page shows the last entries, and the pages before it keep that shift until the first one.
    if (by > 0 && currentpage + 1 == totalpage)
        perindex = rest != 0 ? rest - page : 0;
    else if (by < 0 && currentpage == 0)
        perindex = 0;
    if (by > 0)
        AltDebug::Debug::Log("listindex:: ", pageStart());
    InfiniteScrollView->MovePanel(0, InfiniteScrollView->GetPanelHight() * static_cast<float>(by));
    shownLines_ = InfiniteScrollView->scrolledLines();
    InfiniteScrollView->object().setActive(false);
    InfiniteScrollView->object().setActive(true);
    focusEntry(pageStart(), cursor);
}

void ListRow::onCreate() {
    if (Button *row = component<Button>())
        row->clicked = Callback(this, &ListRow::choose);
}

void ListRow::choose() {
    for (const SceneObject *above = object().parent(); above; above = above->parent())
        if (UI_ListPanel *window = above->component<UI_ListPanel>())
            return window->onItemClick(this, VirtualItem->Binding);
}
