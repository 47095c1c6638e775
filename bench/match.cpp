// Measures whole matches between four computer players, and the longest step of the table server, which must not delay a frame.
//
//     bench_match [MATCHES] [LEVEL]      per variant, default: 200 matches at level 60
#include "table/engine/simulated_match.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

using SteadyClock = std::chrono::steady_clock;

// `level` is the experience of the human whom the first seat stands for. To help beginners, the computer players make their first discards
// of each round at random. The higher the level, the fewer of these there are.
int main(int count, char **words) {
    const int matches = count > 1 ? std::atoi(words[1]) : 200, level = count > 2 ? std::atoi(words[2]) : 60;
    for (const MJ_TYPE variant : kVariants) {
        double longest = 0;
        long steps = 0;
        SteadyClock::time_point stepStart;
        SimulationOptions options;
        options.variant = variant;
        options.level = level;
        options.beforeStep = [&] { stepStart = SteadyClock::now(); };
        options.afterStep = [&] {
            longest = std::max(longest, std::chrono::duration<double, std::milli>(SteadyClock::now() - stepStart).count());
            ++steps;
        };
        const auto start = SteadyClock::now();
        for (int match = 0; match < matches; ++match, options.seed += 100) // the walls of a match use consecutive seeds
            simulateMatch(options);
        const double seconds = std::chrono::duration<double>(SteadyClock::now() - start).count();
        std::printf("%-8s %7.1f matches per second, %5.1f us per step, the longest %.2f ms\n", std::string(enumName(variant)).c_str(), matches / seconds,
                    seconds / static_cast<double>(steps) * 1e6, longest);
    }
}
