#include "data/store/store_context.h"

#include "data/store/player_store.h"

const db_ply_info *StoreContext::profile() const {
    return player() ? player()->PlayerInfo.get() : nullptr;
}

int StoreContext::savedLanguage() const {
    return player() ? player()->CurrentSave.Setting->language : 0;
}

std::int32_t StoreContext::server() const {
    return player() ? player()->Server : kNoServer;
}

std::int32_t StoreContext::usedQuota(std::int32_t priceItem) const {
    return player() ? player()->GetUsedQuotaAmount(priceItem) : 0;
}

std::shared_ptr<ConditionShopItem> StoreContext::currentOffer(std::int32_t priceItem) const {
    return player() ? player()->GetConditionItem(priceItem, true) : nullptr;
}

std::int32_t StoreContext::highestLevel() const {
    return player() ? player()->GetMaxRecordLevel() : 0;
}

std::int32_t StoreContext::freeMatchesPlayed() const {
    return player() ? player()->GetTotalFreePlayed() : 0;
}
