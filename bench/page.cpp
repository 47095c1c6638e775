// Measures a web page of 20 KB from its arrival until it is drawn. It is mostly text, with tables, lists and links. "firstTime" also draws
// the letters that the game has not used before.
//
// "longestFrame" measures the longest frame, in processor time, for the game's own pages and for pages that were made to slow it down.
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

class FakeNetwork : public Network {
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
        Network::setCurrent(&network);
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
    FakeNetwork network;
    GameLoop game;
    PageView *view = nullptr;
};

// Measures the first page that a game shows after its start. This includes drawing letters that the game has not used before.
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

// Returns a page with all common Chinese characters. `size` is the font size in pixels.
std::string allCharacters(int size) {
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

std::string bigEndian(std::uint32_t value, int bytes) {
    std::string text;
    while (bytes-- > 0)
        text += static_cast<char>(value >> 8 * bytes);
    return text;
}

// Returns a part of a PNG file.
std::string pngChunk(const std::string &kind, const std::string &data) {
    const std::string content = kind + data;
    return bigEndian(static_cast<std::uint32_t>(data.size()), 4) + content +
           bigEndian(static_cast<std::uint32_t>(crc32(0, reinterpret_cast<const Bytef *>(content.data()), static_cast<uInt>(content.size()))), 4);
}

// Returns a PNG file of 48 KB with 20,000 x 20,000 pixels. The private chunk before its header looks like the header of a small picture.
std::string hugePicture() {
    constexpr std::uint32_t kSide = 20'000;
    const std::string rows((kSide / 8 + 1) * kSide, '\0');
    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    compress2(reinterpret_cast<Bytef *>(packed.data()), &size, reinterpret_cast<const Bytef *>(rows.data()), rows.size(), Z_BEST_COMPRESSION);
    packed.resize(size);
    return "\x89PNG\r\n\x1a\n" + pngChunk("prVt", bigEndian(10, 4) + bigEndian(10, 4) + std::string(5, '\0')) +
           pngChunk("IHDR", bigEndian(kSide, 4) + bigEndian(kSide, 4) + std::string("\1\0\0\0\0", 5)) + pngChunk("IDAT", packed) + pngChunk("IEND", "");
}

// Returns a JPEG file with 2048 x 2048 pixels in thousands of scans. Each scan has only a few bytes and changes nothing, but the decoder has
// to go through the whole picture for it.
std::string slowPicture() {
    constexpr int kScans = 3600;
    const auto segment = [](char kind, const std::string &data) {
        return "\xff" + std::string(1, kind) + bigEndian(static_cast<std::uint32_t>(data.size()) + 2, 2) + data;
    };
    const auto huffmanTable = [](char id, char symbol) { return std::string(1, id) + '\1' + std::string(15, '\0') + symbol; }; // one code of one bit
    std::string file = "\xff\xd8" + segment('\xdb', std::string(1, '\0') + std::string(64, '\1')) +
                       segment('\xc2', "\x08" + bigEndian(2048, 2) + bigEndian(2048, 2) + std::string("\1\1\x11\0", 4)) +
                       segment('\xc4', huffmanTable('\0', '\0')) + segment('\xc4', huffmanTable('\x10', '\xe0')) +
                       segment('\xda', std::string("\1\1\0\0\0\0", 6)) + std::string(2048 / 8 * 2048 / 8 / 8, '\0');
    // Eight zero bytes stand for four times the symbol E0 of the table above: "nothing changes in the next 16,384 blocks". Together, these
    // are all blocks of the picture.
    const std::string unchangedBlocks(8, '\0');
    for (int i = 0; i < kScans; ++i)
        file += segment('\xda', std::string("\1\1\0\1\x3f\0", 6)) + unchangedBlocks;
    return file + "\xff\xd9";
}

struct Page {
    std::string name, address, html, picture; // without an address, the page comes from another website
};

// Returns the pages to measure: first the game's own ones, then pages of other websites, most of which are made to slow the game down.
// `picture` is the file that the page receives for each of its images.
std::vector<Page> pages() {
    std::vector<Page> all;
    const auto add = [&](const char *name, const std::string &html, const std::string &picture = {}) { all.push_back({name, "", html, picture}); };
    for (const char *name : {"news", "announcement", "tournaments"})
        for (const char *language : {"en-US", "ja", "zh-TW"})
            all.push_back({std::string(name) + "_" + language, "file://" ASSETS "server/pages/" + std::string(name) + "_" + language + ".html", "", ""});
    const std::string line = "<p>茶已經泡好，牌也洗好了。The evening <a href='x'>begins</a>.</p>";
    add("an ordinary page of another website", longPage());
    add("200 KB of text", repeated(line, (200 << 10) / static_cast<int>(line.size())));
    add("all characters", allCharacters(16));
    add("all characters, large", allCharacters(120));
    add("8 nested tables", repeated("<table><tr><td>x", 8));
    add("18 nested tables", repeated("<table><tr><td>x", 18));
    add("200 nested cells", repeated("<div style='display:table-cell'>x", 200));
    add("900 rules", "<style>" + repeated("div p b { color: red } ", 900) + "</style>" + repeated("<div><p><b>x</b></p></div>", 1000));
    add("2500 rules", "<style>" + repeated("div p b { color: red } ", 2500) + "</style>" + repeated("<div><p><b>x</b></p></div>", 1000));
    add("a very slow selector", "<style>i b b b b b b b b b b u { color: red }</style>" + repeated("<b>", 250) + "<u>x");
    add("50,000 comments", "<style>" + repeated("/**/", 50'000) + "</style>x");
    add("400 million cells", "<table>" + repeated("<td>", 20'000) + repeated("<tr>", 20'000));
    add("one word", std::string(200 << 10, 'x'));
    add("two pictures of 2048 x 2048", "<img src='1.png'><img src='2.png'>", largePicture());
    add("a colour that refers to itself", "<style>:root{--c:var(--c)} p{color:var(--c)}</style><p>hello");
    add("a picture that is huge after decompression", "<p>text<img src='1.png'>", hugePicture());
    add("a picture in 3600 scans", "<p>text<img src='1.png'>", slowPicture());
    add("3000 broad borders", "<style>b{border:30000px solid red}</style>" + repeated("<b>x</b>", 3000));
    add("99,000 accents", "a" + repeated("\u0301", 99'000));
    return all;
}

// Returns the processor time of this thread in milliseconds.
double processorTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// Opens a page, waits until it is loaded with its pictures, and then runs 60 more frames, of which the second half scrolls. Reports the
// longest of all frames.
void longestFrame(benchmark::State &state, const Page &page) {
    using Clock = std::chrono::steady_clock;
    constexpr double kPictureTimeout = 3000; // milliseconds
    constexpr int kFramesAfterLoading = 60;
    double longestProcessorTime = 0, longestTime = 0, loadingTime = 0;
    for (auto _ : state) {
        Reader reader;
        reader.network.page = page.html;
        reader.network.picture = page.picture;
        const auto begin = Clock::now();
        const auto elapsed = [&] { return std::chrono::duration<double, std::milli>(Clock::now() - begin).count(); };
        double processorTimeBefore = processorTime(), frameStart = 0; // the first frame includes opening the page
        reader.view->open(page.address.empty() ? "https://a.example/" : page.address);
        for (int framesAfterLoading = 0; framesAfterLoading < kFramesAfterLoading;) {
            const bool isLoading = reader.view->state() == PageView::State::Loading ||
                                   (!reader.view->page().missingPictures.empty() && elapsed() < kPictureTimeout);
            if (isLoading)
                loadingTime = elapsed();
            else if (++framesAfterLoading > kFramesAfterLoading / 2)
                reader.game.world.find<ScrollView>()->moveBy({0, 50});
            reader.game.step(0.01);
            longestProcessorTime = std::max(longestProcessorTime, processorTime() - processorTimeBefore);
            longestTime = std::max(longestTime, elapsed() - frameStart);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            processorTimeBefore = processorTime();
            frameStart = elapsed();
        }
        state.SetLabel(reader.view->state() == PageView::State::Shown ? "shown" : "not shown");
    }
    state.counters["processor_ms"] = longestProcessorTime; // of the main thread
    state.counters["elapsed_ms"] = longestTime;            // also includes waiting for other threads and programs
    state.counters["loaded_after_ms"] = loadingTime;
}

} // namespace

int main(int count, char **words) {
    for (const Page &page : pages())
        benchmark::RegisterBenchmark(("longestFrame/" + page.name).c_str(), longestFrame, page)->Unit(benchmark::kMillisecond)->Iterations(1);
    benchmark::Initialize(&count, words);
    benchmark::RunSpecifiedBenchmarks();
}
