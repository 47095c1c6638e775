#include "data/records/data_context.h"

#include "data/records/configuration.h"
#include "data/records/store/player_store.h"

namespace {

DataContext *replacement = nullptr;

} // namespace

const Config_Game &DataContext::gameConfig() const {
    static const Config_Game defaults;
    return defaults;
}

std::string DataContext::text(std::string_view) const {
    return {};
}

const db_ply_info *DataContext::profile() const {
    const PlayerStore *own = player();
    return own ? own->PlayerInfo.get() : nullptr;
}

int DataContext::savedLanguage() const {
    const PlayerStore *own = player();
    return own ? own->CurrentSave.Setting->language : 0;
}

DataContext &DataContext::current() {
    static DataContext alone;
    return replacement ? *replacement : alone;
}

DataContext *DataContext::setCurrent(DataContext *context) {
    return std::exchange(replacement, context);
}
