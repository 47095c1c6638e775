// StoreContext: gives the record classes access to the data in a PlayerStore.
#pragma once

#include "data/records/data_context.h"

class PlayerStore;

class StoreContext : public DataContext {
public:
    virtual const PlayerStore *player() const = 0; // may return nullptr

    const db_ply_info *profile() const override;
    int savedLanguage() const override;
    std::int32_t server() const override;
    std::int32_t usedQuota(std::int32_t priceItem) const override;
    std::shared_ptr<ConditionShopItem> currentOffer(std::int32_t priceItem) const override;
    std::int32_t highestLevel() const override;
    std::int32_t freeMatchesPlayed() const override;
};
