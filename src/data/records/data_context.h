// What the records and the player's store ask of the program around them. Everything has an answer of its own, so that
// they work, and can be tested, without a scene.
#pragma once

#include "base/random.h"
#include "base/replaceable.h"

#include <string>
#include <string_view>

class PlayerStore;
struct db_ply_info;
struct Config_Game;

class DataContext {
public:
    virtual ~DataContext() = default;

    virtual PlayerStore *player() const { return nullptr; } // none before the first scene has made one
    virtual const Config_Game &gameConfig() const;          // defaults until the server's has arrived
    virtual int language() const { return 0; }              // the live setting, a LanguageEnum value
    virtual std::string text(std::string_view key) const;   // in the language in force; empty for an unknown key
    virtual Random &random() { return random_; }            // for sample records

    // Of the player above: the signed-in profile, none before the first one; the language in the save.
    const db_ply_info *profile() const;
    int savedLanguage() const;

    static DataContext &current();
    static DataContext *setCurrent(DataContext *context); // none: the answers above; returns the one before

private:
    SeededRandom random_ = SeededRandom::fromDevice();
};
