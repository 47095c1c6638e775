// Measures how winning hands are checked and counted, and how the winning tiles of a ready hand are found. Computer players do both for
// every tile that they consider.
#include "hand/question.h"

#include <benchmark/benchmark.h>

namespace {

void win(benchmark::State &state, const char *variant, const char *concealed) {
    SeatSetup setup({{"variant", variant}, {"concealed", concealed}, {"melds", {"pon:666z", "chi:345p"}}},
                    "concealed");
    for (auto _ : state) {
        benchmark::DoNotOptimize(setup.player.canWin(true, false, false));
        setup.player.update_max_win_hand();
    }
}

void waits(benchmark::State &state, const char *variant) {
    SeatSetup setup({{"variant", variant}, {"concealed", "234567m34578s55678p"}}, "concealed");
    for (auto _ : state)
        benchmark::DoNotOptimize(setup.player.waits());
}

BENCHMARK_CAPTURE(win, Korvane, "Korvane", "23455m678s");
BENCHMARK_CAPTURE(win, CANTON, "CANTON", "23455m678s");
BENCHMARK_CAPTURE(win, ZUNGJUNG, "ZUNGJUNG", "23455m678s");
BENCHMARK_CAPTURE(win, TAIWAN, "TAIWAN", "23455m678s789s");
BENCHMARK_CAPTURE(win, TW16, "TW16", "23455m678s789s");
BENCHMARK_CAPTURE(win, threeReadings, "Korvane", "11122233m");
BENCHMARK_CAPTURE(waits, TAIWAN, "TAIWAN");
BENCHMARK_CAPTURE(waits, TW16, "TW16");

} // namespace

BENCHMARK_MAIN();
