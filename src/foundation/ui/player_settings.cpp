#include "foundation/ui/player_settings.h"

#include "foundation/core/aes256.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/string_extension.h"

SCENE_FIELDS(SaveData, isSaveLog)

SharedInstance<SaveData> SaveData::share("SaveData");

void EncipheredPreferences::Init(std::string password, std::string salt) {
    mark_ = password.empty() ? std::string() : password + salt;
}

void EncipheredPreferences::set(std::string_view key, std::string_view value) {
    if (!mark_.empty())
        Preferences::current().set(key, std::string_view(AES256::AES_Encrypt(mark_ + std::string(key) + "=" + std::string(value))));
}

std::string EncipheredPreferences::text(std::string_view key) {
    const std::string kept = Preferences::current().text(key), before = mark_ + std::string(key) + "=";
    const auto plain = kept.empty() || mark_.empty() ? AES256::AES_Decrypt("") : AES256::AES_Decrypt(kept);
    return plain && plain->starts_with(before) ? plain->substr(before.size()) : std::string();
}

void SaveData::onStart() {
    if (std::exchange(firstRun, false)) {
        AltDebug::Debug::Log("firstRun");
        gameCounter = 0;
        const BuildSettings &settings = BuildSettings::current();
        EncipheredPreferences::Init(settings.text("preferences.password"), settings.text("preferences.salt"));
    }
    Preferences::current().set("GameCounter", gameCounter);
}

void SaveData::save() {
    Preferences::current().set("GameCounter", ++gameCounter);
}

void SaveData::saveDeck(const std::string &st) {
    EncipheredPreferences::set("Deck", st);
    logCounter = 0;
}

void SaveData::savelog(const std::string &st) {
    if (!isSaveLog)
        return;
    AltDebug::Debug::Log("savelog", logCounter, " ", st);
    Preferences::current().set("Log" + std::to_string(logCounter), std::string_view(StringExtension::replaced(st, "::", ":")));
    Preferences::current().set("LogCounter", ++logCounter);
}

std::string SaveData::resume() {
    logCounter = Preferences::current().number("LogCounter");
    std::string text = "0@" + EncipheredPreferences::text("Deck") + "@";
    for (int n = 0; n < logCounter; ++n)
        text += Preferences::current().text("Log" + std::to_string(n)) + ";";
    return text;
}

void SaveData::saveStatus(int numRound, int numDealer, int startDealer) {
    EncipheredPreferences::set("numRound", std::to_string(numRound));
    EncipheredPreferences::set("numDealer", std::to_string(numDealer));
    EncipheredPreferences::set("startDealer", std::to_string(startDealer));
}

void SaveData::savePlayer(int points, int i) {
    EncipheredPreferences::set("playerPoint" + std::to_string(i), std::to_string(points));
}
