// panovaDebugLog: shows the log on the screen. While it is visible, debug messages are enabled.
#pragma once

#include "base/log.h"
#include "engine/widgets/text_list.h"
#include "foundation/core/to_text.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

class panovaDebugLog : public Component {
public:
    Ref<TextList> Lines;

    void Log(std::string text) { Lines->add(std::move(text)); }
    template <class Value>
    void LogObject(const Value &value) { Log(toText(value)); }

    void onEnable() override;
    void onFrame() override;
    void onDisable() override;

private:
    // Shared with the log sink, because other threads may still log something while this object is being destroyed.
    struct PendingLines {
        std::mutex mutex;
        std::vector<std::string> lines;
    };
    const std::shared_ptr<PendingLines> pendingLines_ = std::make_shared<PendingLines>();
    ::Log::Sink previousSink_;
    bool wasDebugLogEnabled_ = false;
};
