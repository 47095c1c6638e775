// panovaDebugLog: the log on the screen. While it can be seen, the debug log is on and its lines stand here too.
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
    // Lines come from every thread, also after the window has gone.
    struct Arrived {
        std::mutex mutex;
        std::vector<std::string> lines;
    };
    const std::shared_ptr<Arrived> arrived_ = std::make_shared<Arrived>();
    ::Log::Sink before_;
    bool wasOn_ = false;
};
