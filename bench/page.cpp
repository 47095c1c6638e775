// What a web page of 20 KB costs from its arrival until it is drawn: mostly words, with tables, lists and links. The first
// time its letters are new to the game, its fonts are not. And the longest frame, in processor time, of the pages that come
// with the game, and of some that were made to hold it up.
#include "base/files.h"
#include "base/utf8.h"
#include "engine/game_loop.h"
#include "engine/scene/scene_files.h"
#include "engine/widgets/scroll_view.h"
#include "page/page_view.h"

#include <benchmark/benchmark.h>
#include <zlib.h>

#include <chrono>
#include <filesystem>
#include <thread>
#include <unistd.h>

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
    WebCallRef fetch(WebRequest request) override {
        const auto call = std::make_shared<WebCall>();
        call->finish({200, request.address.ends_with(".png") ? picture : page, ""});
        return call;
    }
    std::string page = longPage(), picture;
};

struct Reader {
    Reader() : game([] {
        GameOptions options;
        options.output = GameOptions::Offscreen;
        options.assets = {ASSETS, ASSETS "../build/baked/"};
        return options;
    }()) {
        Network::setCurrent(&net);
        constexpr const char *kScene = "<scene><label text='Menu'/><label text='Menu' bold='true'/>"
                                       "<scroll view='1500 700'><object class='PageView' width='1500' at='0 350'/></scroll></scene>";
        game.world.add(std::move(game.sceneLoader->files().parse(kScene, "page").objects));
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

std::string repeated(std::string_view text, int times) {
    std::string all;
    for (int i = 0; i < times; ++i)
        all += text;
    return all;
}

std::string character(char32_t code) {
    std::string text;
    appendCharacter(text, code);
    return text;
}

// All letters that there are, in so many pixels.
std::string manyLetters(int size) {
    std::string text = "<div style='font-size:" + std::to_string(size) + "px'>";
    for (char32_t code = 0x4E00; code < 0x9FA5; ++code)
        text += character(code);
    return text;
}

std::string largePicture() {
    const std::string path = std::filesystem::temp_directory_path() / ("page-" + std::to_string(getpid()) + ".png");
    Picture(2048, 2048).savePng(path);
    const std::string file = Files::current().read(path).value_or("");
    std::filesystem::remove(path);
    return file;
}

std::string number(std::uint32_t value, int bytes) { // the highest first
    std::string text;
    while (bytes-- > 0)
        text += static_cast<char>(value >> 8 * bytes);
    return text;
}

std::string chunk(const std::string &kind, const std::string &data) {
    const std::string checked = kind + data;
    return number(static_cast<std::uint32_t>(data.size()), 4) + checked +
           number(static_cast<std::uint32_t>(crc32(0, reinterpret_cast<const Bytef *>(checked.data()), static_cast<uInt>(checked.size()))), 4);
}

// 20,000 x 20,000 pixels in 48 KB. What stands before its head looks like the head of a small one.
std::string swellingPicture() {
    constexpr std::uint32_t kSide = 20'000;
    const std::string rows((kSide / 8 + 1) * kSide, '\0');
    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    compress2(reinterpret_cast<Bytef *>(packed.data()), &size, reinterpret_cast<const Bytef *>(rows.data()), rows.size(), Z_BEST_COMPRESSION);
    packed.resize(size);
    return "\x89PNG\r\n\x1a\n" + chunk("prVt", number(10, 4) + number(10, 4) + std::string(5, '\0')) +
           chunk("IHDR", number(kSide, 4) + number(kSide, 4) + std::string("\1\0\0\0\0", 5)) + chunk("IDAT", packed) + chunk("IEND", "");
}

// 2048 x 2048 pixels in thousands of passes of a few bytes, each of which goes over all of them.
std::string tediousPicture() {
    constexpr int kPasses = 3600;
    const auto segment = [](char kind, const std::string &data) {
        return "\xff" + std::string(1, kind) + number(static_cast<std::uint32_t>(data.size()) + 2, 2) + data;
    };
    const auto letters = [](char kind, const char symbol) { return std::string(1, kind) + '\1' + std::string(15, '\0') + symbol; }; // one, of one bit
    std::string file = "\xff\xd8" + segment('\xdb', std::string(1, '\0') + std::string(64, '\1')) +
                       segment('\xc2', "\x08" + number(2048, 2) + number(2048, 2) + std::string("\1\1\x11\0", 4)) +
                       segment('\xc4', letters('\0', '\0')) + segment('\xc4', letters('\x10', '\xe0')) +
                       segment('\xda', std::string("\1\1\0\0\0\0", 6)) + std::string(2048 / 8 * 2048 / 8 / 8, '\0');
    for (int i = 0; i < kPasses; ++i) // four runs over 16,384 blocks each
        file += segment('\xda', std::string("\1\1\0\1\x3f\0", 6)) + std::string(8, '\0');
    return file + "\xff\xd9";
}

struct Page {
    std::string name, address, html, picture; // without an address it comes from elsewhere
};

std::vector<Page> pages() {
    std::vector<Page> all;
    for (const char *name : {"news", "announcement", "tournaments"})
        for (const char *language : {"en-US", "ja", "zh-TW"})
            all.push_back({std::string(name) + "_" + language, "file://" ASSETS "server/pages/" + std::string(name) + "_" + language + ".html", "", ""});
    const std::string line = "<p>茶已經泡好，牌也洗好了。The evening <a href='x'>begins</a>.</p>";
    all.push_back({"an ordinary one from elsewhere", "", longPage(), ""});
    all.push_back({"200 KB of text", "", repeated(line, (200 << 10) / static_cast<int>(line.size())), ""});
    all.push_back({"all letters", "", manyLetters(16), ""});
    all.push_back({"all letters, large", "", manyLetters(120), ""});
    all.push_back({"8 tables within each other", "", repeated("<table><tr><td>x", 8), ""});
    all.push_back({"18 tables within each other", "", repeated("<table><tr><td>x", 18), ""});
    all.push_back({"200 cells within each other", "", repeated("<div style='display:table-cell'>x", 200), ""});
    all.push_back({"900 rules", "", "<style>" + repeated("div p b { color: red } ", 900) + "</style>" + repeated("<div><p><b>x</b></p></div>", 1000), ""});
    all.push_back({"2500 rules", "", "<style>" + repeated("div p b { color: red } ", 2500) + "</style>" + repeated("<div><p><b>x</b></p></div>", 1000), ""});
    all.push_back({"an endless selector", "", "<style>i b b b b b b b b b b u { color: red }</style>" + repeated("<b>", 250) + "<u>x", ""});
    all.push_back({"50,000 comments", "", "<style>" + repeated("/**/", 50'000) + "</style>x", ""});
    all.push_back({"400 million cells", "", "<table>" + repeated("<td>", 20'000) + repeated("<tr>", 20'000), ""});
    all.push_back({"one word", "", std::string(200 << 10, 'x'), ""});
    all.push_back({"two pictures of 2048 x 2048", "", "<img src='1.png'><img src='2.png'>", largePicture()});
    all.push_back({"a colour that names itself", "", "<style>:root{--c:var(--c)} p{color:var(--c)}</style><p>hello", ""});
    all.push_back({"a picture that swells", "", "<p>text<img src='1.png'>", swellingPicture()});
    all.push_back({"a picture in 3600 passes", "", "<p>text<img src='1.png'>", tediousPicture()});
    all.push_back({"3000 broad borders", "", "<style>b{border:30000px solid red}</style>" + repeated("<b>x</b>", 3000), ""});
    all.push_back({"99,000 accents", "", "a" + repeated("\u0301", 99'000), ""});
    return all;
}

double processorTime() { // of this thread
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

void longestFrame(benchmark::State &state, const Page &page) {
    using Clock = std::chrono::steady_clock;
    constexpr double kPatience = 3000; // for pictures that never come
    double longest = 0, slowest = 0, until = 0;
    for (auto _ : state) {
        Reader reader;
        reader.net.page = page.html;
        reader.net.picture = page.picture;
        constexpr int kRest = 60; // what a page names comes after it, and it is drawn and scrolled
        const auto since = [](Clock::time_point begin) { return std::chrono::duration<double, std::milli>(Clock::now() - begin).count(); };
        const auto begin = Clock::now();
        double frame = processorTime(), frameBegan = 0;
        reader.view->open(page.address.empty() ? "https://a.example/" : page.address);
        for (int rest = kRest; rest > 0; frame = processorTime(), frameBegan = since(begin)) {
            if (reader.view->state() == PageView::State::Loading || (!reader.view->page().missingPictures.empty() && since(begin) < kPatience))
                until = since(begin);
            else if (--rest < kRest / 2)
                reader.game.world.find<ScrollView>()->moveBy({0, 50});
            reader.game.step(0.01);
            longest = std::max(longest, processorTime() - frame);
            slowest = std::max(slowest, since(begin) - frameBegan);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        state.SetLabel(reader.view->state() == PageView::State::Shown ? "shown" : "given up");
    }
    state.counters["longest_ms"] = longest;
    state.counters["slowest_ms"] = slowest; // with what other threads draw, and whatever else the machine does
    state.counters["after_ms"] = until;
}

} // namespace

int main(int count, char **words) {
    for (const Page &page : pages())
        benchmark::RegisterBenchmark(("longestFrame/" + page.name).c_str(), longestFrame, page)->Unit(benchmark::kMillisecond)->Iterations(1);
    benchmark::Initialize(&count, words);
    benchmark::RunSpecifiedBenchmarks();
}
