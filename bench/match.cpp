// How fast whole matches of four computer seats play, and the longest single step of the engine: nobody may see the
// table think. Arguments: matches per variant, level.
#include "table/engine/simulated_match.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

using Clock_ = std::chrono::steady_clock;

int main(int count, char **words) {
    const int matches = count > 1 ? std::atoi(words[1]) : 200, level = count > 2 ? std::atoi(words[2]) : 60;
    for (const MJ_TYPE variant : kVariants) {
        double longest = 0;
        long steps = 0;
        Clock_::time_point began;
        SimulationOptions options;
        options.variant = variant;
        options.level = level;
        options.beforeStep = [&] { began = Clock_::now(); };
        options.afterStep = [&] {
            longest = std::max(longest, std::chrono::duration<double, std::milli>(Clock_::now() - began).count());
            ++steps;
        };
        const auto start = Clock_::now();
        for (int m = 0; m < matches; ++m, options.seed += 100)
            simulateMatch(options);
        const double seconds = std::chrono::duration<double>(Clock_::now() - start).count();
        std::printf("%-8s %7.1f matches a second, %5.1f us a step, the longest %.2f ms\n", std::string(enumName(variant)).c_str(), matches / seconds,
                    seconds / static_cast<double>(steps) * 1e6, longest);
    }
}
