// Device: what the game asks of the machine that it runs on. A test, or a setting, can put another one in its place.
#pragma once

#include "base/replaceable.h"

#include <string>
#include <string_view>

class Device : public Replaceable<Device> {
public:
    virtual ~Device() = default;

    virtual std::string systemLanguage() const; // "zh-TW", "en-US"
    virtual std::string uniqueId() const;       // made once and kept with the preferences
    virtual std::string model() const;
    virtual std::string systemName() const;
    virtual std::string manufacturer() const { return {}; }
    virtual std::string localShortDate() const;
    virtual bool isTelevision() const { return television; }
    virtual void vibrate() {}
    // Only web and store addresses, and never through a shell. False: it was refused or there is no browser.
    virtual bool openAddress(std::string_view address) const;
    static bool mayOpen(std::string_view address);

    bool television = false;
};
