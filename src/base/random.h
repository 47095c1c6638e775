// Generators of uniformly distributed random numbers. Code that needs random numbers takes a Random as a parameter. Each table
// has its own generator, so that the same seed repeats the same match.
#pragma once

#include <cstdint>

class Random {
public:
    virtual ~Random() = default;

    // Returns a number from `low` up to but not including `high`, or `low` if the range is empty.
    int range(int low, int high);
    // Returns a number from 0 up to but not including 1.
    double unit() { return static_cast<double>(next() >> 11) * 0x1p-53; }

protected:
    virtual std::uint64_t next() = 0;
};

// Generates the same numbers for the same seed on every machine.
class SeededRandom : public Random {
public:
    explicit SeededRandom(std::uint64_t seed) : state_(seed) {}
    // Takes the seed from the operating system, so that it differs each time.
    static SeededRandom fromDevice();

protected:
    std::uint64_t next() override;

private:
    std::uint64_t state_;
};
