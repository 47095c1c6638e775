// What a web page of 20 KB costs from its arrival until it is drawn: mostly words, with tables, lists and links. The first
// time its letters are new to the game, its fonts are not.
#include "engine/game_loop.h"
#include "engine/scene/scene_file.h"
#include "settings/page/page_view.h"

#include <benchmark/benchmark.h>

namespace {

std::string longPage() {
    constexpr std::size_t kLength = 20 << 10;
    std::string html = "<html><head><style>h2 { color: #8c2f24 } td { border: 1px solid #b98f4a; padding: 4px }</style></head><body>";
    for (int part = 0; html.size() < kLength; ++part) {
        const std::string number = std::to_string(part);
        html += "<h2>第" + number + "回 The evening at table " + number + "</h2><p>茶已經泡好，牌也洗好了。每個月的第一天，五種玩法各開新的一季，"
                "連續八場的總分算成績。<a href='season" + number + ".html'>看看這一季的排行榜</a>，再決定今晚坐哪一桌。</p>"
                "<table><tr><th>Player</th><th>番</th><th>Points</th></tr><tr><td>Robin</td><td>8</td><td>1200</td></tr><tr><td>小明</td><td>3</td><td>-400</td></tr></table>"
                "<ul><li>Three small missions a day</li><li>兩小時一次的免費籌碼</li></ul>";
    }
    return html;
}

class OnePage : public Network {
public:
    WebCallRef fetch(WebRequest) override {
        const auto call = std::make_shared<WebCall>();
        call->finish({200, page, ""});
        return call;
    }
    const std::string page = longPage();
};

struct Reader {
    Reader() : game([] {
        GameOptions options;
        options.picture = GameOptions::Offscreen;
        options.assets = {ASSETS, ASSETS "../build/baked/"};
        return options;
    }()) {
        Network::setCurrent(&net);
        constexpr const char *kScene = "<scene><label text='Menu'/><label text='Menu' bold='true'/>"
                                       "<scroll view='1500 700'><object class='PageView' width='1500' at='0 350'/></scroll></scene>";
        game.world.add(std::move(game.scenes->files().parse(kScene, "page").objects));
        game.step(0.01);
        view = game.world.find<PageView>();
    }
    ~Reader() { Network::setCurrent(nullptr); }
    void read() {
        view->open("https://a.example/");
        while (view->state() != PageView::State::Shown)
            game.step(0.01);
        game.step(0.01);
    }
    OnePage net;
    GameLoop game;
    PageView *view = nullptr;
};

void firstTime(benchmark::State &state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto reader = std::make_unique<Reader>();
        state.ResumeTiming();
        reader->read();
        state.PauseTiming();
        reader.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(firstTime)->Unit(benchmark::kMillisecond)->Iterations(5);

void again(benchmark::State &state) {
    Reader reader;
    reader.read();
    for (auto _ : state)
        reader.read();
}
BENCHMARK(again)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
