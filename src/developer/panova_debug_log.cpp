#include "developer/panova_debug_log.h"

#include "engine/scene/scene_class.h"
#include "foundation/core/alt_debug.h"

#include <cstdio>

SCENE_FIELDS(panovaDebugLog, Lines)

void panovaDebugLog::onEnable() {
    wasOn_ = AltDebug::Debug::Enable.exchange(true);
    const auto before = std::make_shared<::Log::Sink>();
    *before = ::Log::setSink([arrived = arrived_, before](LogLevel level, std::string_view text) {
        if (*before)
            (*before)(level, text);
        else
            std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
        const std::lock_guard lock(arrived->mutex);
        arrived->lines.emplace_back(text);
    });
    before_ = *before;
}

void panovaDebugLog::onFrame() {
    std::vector<std::string> lines;
    {
        const std::lock_guard lock(arrived_->mutex);
        lines.swap(arrived_->lines);
    }
    if (lines.empty())
        return;
    std::vector<std::string> all = Lines->lines();
    all.insert(all.end(), std::make_move_iterator(lines.begin()), std::make_move_iterator(lines.end()));
    Lines->setLines(std::move(all));
}

void panovaDebugLog::onDisable() {
    ::Log::setSink(std::exchange(before_, nullptr));
    AltDebug::Debug::Enable = wasOn_;
}
