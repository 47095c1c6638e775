#include "game_server/game_server.h"

#include "base/files.h"
#include "base/log.h"
#include "data/records/level_info.h"
#include "foundation/core/build_settings.h"
#include "game_server/schema.h"

#include <unistd.h>

#include <set>

namespace {

constexpr std::string_view kFile = "/server.db";

std::vector<int> portsOf(const ServerOptions &options, const BuildSettings &settings) {
    if (options.port)
        return {*options.port};
    std::vector<int> ports{settings.number("server.check_port"), settings.number("server.room_port")};
    for (int i = 0; i < settings.number("server.port_range"); ++i)
        ports.push_back(settings.number("server.first_port") + i);
    return ports;
}

std::vector<Socket> openDoors(const ServerOptions &options, const BuildSettings &settings) {
    std::vector<Socket> doors;
    for (const int port : portsOf(options, settings))
        doors.push_back(Socket::listening(options.address, port));
    return doors;
}

PortPlan planOf(const ServerOptions &options, const BuildSettings &settings, const std::vector<Socket> &doors) {
    if (!options.port)
        return {options.address, settings.number("server.first_port"), settings.number("server.port_range"),
                settings.number("server.room_port") + 1};
    return {options.address, doors.front().port(), 1, *options.port == 0 ? 0 : *options.port + 1};
}

std::unique_ptr<Database> opened(const std::string &path) {
    auto database = std::make_unique<Database>(path);
    database->script(kSchema);
    return database;
}

} // namespace

std::unique_ptr<Database> openDatabase(const std::string &folder) {
    Files::current().createFolder(folder);
    const std::string path = folder + std::string(kFile);
    try {
        return opened(path);
    } catch (const DamagedDatabase &error) {
        const std::string aside = path + ".damaged-" + DateTimeWithZoneHK::Now().toText("yyyyMMdd-HHmmss");
        Log::error(std::string(error.what()) + "; it now lies in " + aside + ", and a new one begins");
        for (const std::string_view part : {"", "-wal", "-shm"})
            if (Files::current().exists(path + std::string(part)))
                Files::current().move(path + std::string(part), aside + std::string(part));
        return opened(path);
    }
}

void keepTexts(Database &database, const Content &content) {
    Transaction together(database);
    std::set<std::int64_t> current;
    for (const SharedText &text : content.texts)
        for (std::int32_t language = 0; language < 4; ++language) {
            const std::string &own = text.texts[static_cast<std::size_t>(language)];
            database.change("DELETE FROM content_text WHERE kind = ? AND key = ? AND language = ? AND text <> ?", text.kind,
                            text.key, language, own);
            database.change("INSERT OR IGNORE INTO content_text (kind, key, language, text) VALUES (?, ?, ?, ?)", text.kind,
                            text.key, language, own);
            current.insert(database.number("SELECT id FROM content_text WHERE kind = ? AND key = ? AND language = ?", 0,
                                           text.kind, text.key, language));
        }
    std::vector<std::int64_t> gone;
    for (Row row = database.find("SELECT id FROM content_text"); row; row.next())
        if (!current.contains(row.number(0)))
            gone.push_back(row.number(0));
    for (const std::int64_t id : gone)
        database.change("DELETE FROM content_text WHERE id = ?", id);
    together.keep();
}

GameServer::GameServer(const ServerOptions &options, const BuildSettings &settings)
    : content_(options.content + "server/"),
      names_([](const std::string &) { return std::nullopt; }, Files::current().read(options.content + "Text/IllegalName.txt")),
      doors_(openDoors(options, settings)),
      database_(openDatabase(options.data)),
      rooms_(sockets_, planOf(options, settings, doors_)),
      dispatcher_({*database_, content_, random_, rooms_, tries_, options.isForDevelopers, options.servesOwnDevice}),
      scrambler_(settings),
      frontDoor_(sockets_, dispatcher_, scrambler_, random_) {
    if (!scrambler_.ready())
        throw std::runtime_error("the settings hold no keys of the scrambler");
    keepTexts(*database_, content_);
    LevelInfo::Config(content_.game.Max_Level, content_.game.AdvanceMode_MinLevel);
    ShopItemTable::ExtraShopItemList.clear();
    for (const auto &[id, item] : content_.items)
        ShopItemTable::ExtraShopItemList.push_back(std::make_shared<ShopItem>(item));
    for (Socket &door : doors_)
        frontDoor_.listen(std::move(door));
}

void GameServer::turn() {
    constexpr int kLobbyPatience = 10;
    sockets_.wait(rooms_.isBusy() ? kLobbyPatience : frontDoor_.patience());
    frontDoor_.answerArrived();
    rooms_.turn();
}

void GameServer::run(const volatile std::sig_atomic_t &ends, int input) {
    bool inputEnds = false;
    if (input >= 0)
        sockets_.watch(input, [&] {
            char dropped[256];
            inputEnds = read(input, dropped, sizeof dropped) <= 0;
        });
    while (!ends && !inputEnds)
        turn();
    if (input >= 0)
        sockets_.forget(input);
}
