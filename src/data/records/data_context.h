// What the records ask of the program around them. Everything has an answer of its own, so that they work without a
// player and without a scene; the player's store and the scenes register better ones.
#pragma once

#include "base/random.h"
#include "base/replaceable.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct db_ply_info;
struct Config_Game;
struct ConditionShopItem;

class DataContext : public Replaceable<DataContext> {
public:
    virtual ~DataContext() = default;
    static constexpr std::int32_t kNoServer = -1;

    virtual const Config_Game &gameConfig() const;        // defaults until the server's has arrived
    virtual int language() const { return 0; }            // the live setting, a LanguageEnum value
    virtual std::string text(std::string_view key) const; // in the language in force; empty for an unknown key
    virtual Random &random() { return random_; }          // for sample records

    // --- of the player
    virtual const db_ply_info *profile() const { return nullptr; } // none before one has signed in
    virtual int savedLanguage() const { return 0; }
    virtual std::int32_t server() const { return kNoServer; } // part of the names of cached files
    // What the shop's conditions look at.
    virtual std::int32_t usedQuota(std::int32_t /*priceItem*/) const { return 0; }
    virtual std::shared_ptr<ConditionShopItem> currentOffer(std::int32_t priceItem) const;
    virtual std::int32_t highestLevel() const { return 0; }
    virtual std::int32_t freeGamesPlayed() const { return 0; }

private:
    SeededRandom random_ = SeededRandom::fromDevice();
};
