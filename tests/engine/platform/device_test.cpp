#include "engine/platform/device.h"
#include "engine/platform/preferences.h"

#include "base/clock.h"
#include "base/replaceable.h"

#include <gtest/gtest.h>

namespace {

// Links come from web pages and mail, and could otherwise open a file or pass an option to the browser.
TEST(DeviceTest, OpensOnlyWebAndStorePages) {
    const std::pair<const char *, bool> addresses[] = {
        {"https://example.com/a?b=c&d=%20", true}, {"HTTP://example.com", true}, {"market://details?id=org.example", true},
        {"file:///etc/passwd", false}, {"javascript:alert(1)", false}, {"--help", false}, {"https://example.com/ --new", false},
        {"https://example.com/\n", false}, {"", false}};
    for (const auto &[address, isSafe] : addresses)
        EXPECT_EQ(Device::isSafeAddress(address), isSafe) << address;
}

TEST(DeviceTest, StoresItsUniqueIdAndUsesTheLocalDate) {
    Preferences preferences, otherPreferences;
    const Device device;
    std::string id;
    {
        const ScopedReplacement<Preferences> replacement(preferences);
        id = device.uniqueId();
        EXPECT_EQ(id.size(), 32u);
        EXPECT_EQ(device.uniqueId(), id);
    }
    const ScopedReplacement<Preferences> replacement(otherPreferences);
    EXPECT_NE(device.uniqueId(), id);

    ManualClock clock(1'700'000'000'000, 8 * 3600); // 22:13 UTC on the 14th, in a time zone 8 hours ahead
    const ScopedReplacement<Clock> clockReplacement(clock);
    EXPECT_EQ(device.localShortDate(), "2023/11/15");
}

} // namespace
