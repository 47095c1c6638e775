// Measures a list of up to 100,000 rows: filling it, and a frame in which it scrolls or turns a page.
#include "engine/game_loop.h"
#include "foundation/ui/ui_list_panel.h"

#include <benchmark/benchmark.h>

namespace {

class ListWindow : public UI_ListPanel {
public:
    void show(int count) {
        DataList.assign(static_cast<std::size_t>(count), std::any(0));
        Refresh();
        SetUpListLink({});
    }
};
SCENE_CLASS(ListWindow)

constexpr const char *kList = R"(<scene><panel class='ListWindow'>
    <endless name='InfiniteScrollView' view='600 500' axis='vertical' ItemOuterWidth='600' ItemOuterHeight='100' ColumnCount='1'>
    <object name='TopLeftPosition' at='-300 250'/><object name='BottomRightPostion' at='300 -250'/><object name='FirstItemPosition' at='0 200'/>
    <object name='holder'><sprite name='DisplayItem' class='UIDisplayItem' size='600 100'/></object><object name='VirtualItem' class='UIVirtualItem'/>
    </endless></panel></scene>)";

struct LongList {
    LongList() : game([] {
        GameOptions options;
        options.output = GameOptions::Headless;
        options.assets = {ASSETS};
        return options;
    }()) {
        game.world.add(std::move(game.sceneLoader->files().parse(kList, "list").objects));
        game.step(0.01);
        list = game.world.find<UIInfiniteScrollView>();
        window = game.world.find<ListWindow>();
    }
    GameLoop game;
    UIInfiniteScrollView *list;
    ListWindow *window;
};

void scroll(benchmark::State &state) {
    LongList rows;
    rows.list->PrepareVirtualItems(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        rows.list->MovePanel(0, 30);
        rows.game.step(0.016);
    }
}
BENCHMARK(scroll)->Arg(1'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

// Measures a frame in which the list turns a page, as with the arrow keys of a remote control: 100 pages forward, then back again.
void turnPages(benchmark::State &state) {
    LongList rows;
    const auto rowCount = static_cast<int>(state.range(0));
    rows.window->show(rowCount);
    KeyCode key = KeyCode::RightArrow;
    for (int pages = 0; auto _ : state) {
        rows.window->InputHandle(key);
        rows.game.step(0.016);
        if (++pages % 100 == 0)
            key = key == KeyCode::RightArrow ? KeyCode::LeftArrow : KeyCode::RightArrow;
    }
}
BENCHMARK(turnPages)->Arg(1'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

void fill(benchmark::State &state) {
    LongList rows;
    for (auto _ : state) {
        rows.list->ClearAll();
        rows.list->PrepareVirtualItems(static_cast<int>(state.range(0)));
    }
}
BENCHMARK(fill)->Arg(1'000)->Arg(100'000)->Unit(benchmark::kMillisecond)->Iterations(3);

} // namespace

BENCHMARK_MAIN();
