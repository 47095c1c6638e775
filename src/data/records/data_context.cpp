#include "data/records/data_context.h"

#include "data/records/configuration.h"

const Config_Game &DataContext::gameConfig() const {
    static const Config_Game defaults;
    return defaults;
}

std::string DataContext::text(std::string_view) const {
    return {};
}

std::shared_ptr<ConditionShopItem> DataContext::currentOffer(std::int32_t) const {
    return nullptr;
}
