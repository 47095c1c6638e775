// Our own time for each frame while a match is played by touches, computer players included; what is drawn is recorded
// instead of sent. Arguments: frames.
#include "tests/support/table_player.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <vector>

#include <malloc.h>

int main(int count, char **words) {
    const int frames = count > 1 ? std::atoi(words[1]) : 40'000;
    GameChoice choice;
    choice.variantGiven = true;
    choice.seed = 100;
    choice.storage = (std::filesystem::temp_directory_path() / "table-frame/").string();
    choice.options.picture = GameOptions::None;
    Game game(choice);
    TablePlayer person(game);
    person.skilled = true;
    std::vector<double> times;
    int matches = 0;
    bool placings = false;
    std::size_t heapThen = 0;
    for (int frame = 0; frame < frames; ++frame) {
        const auto start = std::chrono::steady_clock::now();
        person.frame();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        const bool now = Playing::share()->winning->PlacingPanel->object().active();
        matches += now && !placings;
        placings = now;
        if (heapThen == 0 && matches == 1)
            heapThen = mallinfo2().uordblks;
    }
    std::ranges::sort(times);
    std::printf("%d frames, %d matches: median %.3f ms, 99th percentile %.3f ms, longest %.2f ms; heap %.1f MB after the first match, %.1f MB now\n", frames,
                matches, times[times.size() / 2], times[times.size() * 99 / 100], times.back(), static_cast<double>(heapThen) / 1e6,
                static_cast<double>(mallinfo2().uordblks) / 1e6);
    std::filesystem::remove_all(choice.storage);
}
