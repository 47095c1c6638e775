// What a list of 100,000 rows costs the main thread: filling it, and a frame in which it scrolls.
#include "engine/game_loop.h"
#include "engine/widgets/widget_system.h"
#include "foundation/ui/infinite_scroll_view.h"

#include <benchmark/benchmark.h>

namespace {

constexpr const char *kList = R"(<scene><endless name='list' view='600 500' axis='vertical' ItemOuterWidth='600' ItemOuterHeight='100' ColumnCount='1'>
    <object name='TopLeftPosition' at='-300 250'/><object name='BottomRightPostion' at='300 -250'/><object name='FirstItemPosition' at='0 200'/>
    <object name='holder'><sprite name='DisplayItem' class='UIDisplayItem' size='600 100'/></object><object name='VirtualItem' class='UIVirtualItem'/>
    </endless></scene>)";

struct LongList {
    LongList() : game([] {
        GameOptions options;
        options.picture = GameOptions::None;
        options.assets = {ASSETS};
        return options;
    }()) {
        game.world.add(std::move(game.scenes->files().parse(kList, "list").objects));
        game.step(0.01);
        list = game.world.find<UIInfiniteScrollView>();
    }
    GameLoop game;
    UIInfiniteScrollView *list;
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
