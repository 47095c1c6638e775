#include "base/random.h"

#include <random>

int Random::range(int low, int high) {
    if (high <= low)
        return low;
    const std::uint64_t count = static_cast<std::uint64_t>(static_cast<std::int64_t>(high) - low);
    // Draws again if the number is not below the highest multiple of `count`. Otherwise low results would be more likely.
    const std::uint64_t limit = UINT64_MAX - UINT64_MAX % count;
    std::uint64_t number = next();
    while (number >= limit)
        number = next();
    return static_cast<int>(low + static_cast<std::int64_t>(number % count));
}

SeededRandom SeededRandom::fromDevice() {
    std::random_device device;
    return SeededRandom((static_cast<std::uint64_t>(device()) << 32) | device());
}

// The SplitMix64 algorithm.
std::uint64_t SeededRandom::next() {
    std::uint64_t mixed = state_ += 0x9e3779b97f4a7c15;
    mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
    mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
    return mixed ^ (mixed >> 31);
}
