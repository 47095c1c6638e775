// DataContext: what the record classes need to know about the rest of the program: the language, the configuration and the
// signed-in player. This base class returns defaults, with which records also work outside of the game, for example in the
// game server. The game replaces it by a StoreContext.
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

    virtual const Config_Game &gameConfig() const;        // default values until the server has sent the configuration
    virtual int language() const { return 0; }            // the current language, a LanguageEnum value
    virtual std::string text(std::string_view key) const; // in the current language; empty if the key is unknown
    virtual Random &random() { return random_; }          // for sample records

    // --- the signed-in player
    virtual const db_ply_info *profile() const { return nullptr; } // nullptr until a player has signed in
    virtual int savedLanguage() const { return 0; }                // the language in the player's settings, which can be a temporary one
    virtual std::int32_t server() const { return kNoServer; }      // part of the names of cached files
    // The shop uses these to decide which items the player can buy.
    virtual std::int32_t usedQuota(std::int32_t /*priceItem*/) const { return 0; }
    virtual std::shared_ptr<ConditionShopItem> currentOffer(std::int32_t priceItem) const;
    virtual std::int32_t highestLevel() const { return 0; }
    virtual std::int32_t freeMatchesPlayed() const { return 0; }

private:
    SeededRandom random_ = SeededRandom::fromDevice();
};
