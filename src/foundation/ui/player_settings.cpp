#include "foundation/ui/player_settings.h"

#include "foundation/core/alt_debug.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/string_extension.h"

SCENE_FIELDS(SaveData, isSaveLog)

namespace {

SharedInstance<SaveData> sharedData{"SaveData"};

} // namespace

SaveData &SaveData::share() {
    SaveData *existing = sharedData;
    return existing ? *existing : SceneObject::create("SaveData").add<SaveData>();
}

void SaveData::onCreate() {
    sharedData.registerFirst(*this);
}

CipheredPreferences &SaveData::ciphered() {
    if (!ciphered_) {
        const BuildSettings &settings = BuildSettings::current();
        ciphered_ = std::make_unique<CipheredPreferences>(Preferences::current(), settings.text("preferences.password"), settings.text("preferences.salt"));
    }
    return *ciphered_;
}

void SaveData::onStart() {
    if (firstRun) {
        firstRun = false;
        AltDebug::Debug::Log("firstRun");
        gameCounter = 0;
    }
    Preferences::current().set("GameCounter", gameCounter);
}

void SaveData::save() {
    Preferences::current().set("GameCounter", ++gameCounter);
}

void SaveData::load() {
    const Preferences &preferences = Preferences::current();
    const auto isOn = [&](std::string_view key) { return preferences.number(key) == 1; };
    gameCounter = preferences.number("GameCounter");
    if (setTableSwitches)
        setTableSwitches({isOn("AIDebug"), isOn("AISuggestion"), isOn("autoPlay"), preferences.number("playingSpeed")});
}

void SaveData::saveDeck(const std::string &st) {
    ciphered().set("Deck", std::string_view(st));
    logCounter = 0;
}

void SaveData::savelog(const std::string &st) {
    if (!isSaveLog)
        return;
    AltDebug::Debug::Log("savelog", logCounter, " ", st);
    Preferences::current().set("Log" + std::to_string(logCounter), std::string_view(StringExtension::replaced(st, "::", ":")));
    Preferences::current().set("LogCounter", ++logCounter);
}

// Returns the stored deck and log of the match as one text: "0@DECK@ENTRY;ENTRY;".
std::string SaveData::resume() {
    logCounter = Preferences::current().number("LogCounter");
    std::string text = "0@" + ciphered().text("Deck") + "@";
    for (int n = 0; n < logCounter; ++n)
        text += Preferences::current().text("Log" + std::to_string(n)) + ";";
    return text;
}

void SaveData::saveStatus(int numRound, int numDealer, int startDealer) {
    ciphered().set("numRound", numRound);
    ciphered().set("numDealer", numDealer);
    ciphered().set("startDealer", startDealer);
}
