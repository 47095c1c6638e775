#include "foundation/core/list_extension.h"

#include "base/clock.h"

SeededRandom ListExtension::clockSeededRandom() {
    return SeededRandom(static_cast<std::uint64_t>(Clock::current().utcMilliseconds()));
}
