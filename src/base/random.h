// A source of uniform random integers. Whoever needs chance is handed one: a table owns its own, so that
// the same seed plays the same match; screens use the one of their loop.
#pragma once

#include <cstdint>

class Random {
public:
    virtual ~Random() = default;

    // A number from `low` up to but not including `high`; `low` when the range is empty.
    int range(int low, int high);
    // From 0 up to but not including 1.
    double unit() { return static_cast<double>(next() >> 11) * 0x1p-53; }

protected:
    virtual std::uint64_t next() = 0;
};

// The usual source: small, fast, the same numbers for the same seed on every machine.
class SeededRandom : public Random {
public:
    explicit SeededRandom(std::uint64_t seed) : state_(seed) {}
    // Seeded from the device, different at every start.
    static SeededRandom fromDevice();

protected:
    std::uint64_t next() override;

private:
    std::uint64_t state_;
};
