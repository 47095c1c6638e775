#include "game_server/game_server.h"

#include "base/files.h"
#include "base/log.h"
#include "foundation/core/build_settings.h"
#include "game_server/numbers.h"
#include "game_server/schema.h"

#include <unistd.h>

#include <algorithm>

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

constexpr std::string_view kParts[] = {"", "-wal", "-shm", "-journal"};

void makeTables(Database &database) {
    Transaction together(database);
    const bool isOlder = database.number("SELECT 1 FROM pragma_table_info('announced') WHERE name = 'player' AND pk = 1", 0);
    if (isOlder)
        database.script(kSetOlderAside);
    database.script(kSchema);
    if (isOlder)
        database.script(kTakeOlderOver);
    together.keep();
}

std::unique_ptr<Database> opened(const std::string &path) {
    for (const std::string_view part : kParts) // an older server left them to everybody
        if (const std::string file = path + std::string(part); part.empty() || Files::current().exists(file))
            Files::current().makePrivate(file);
    auto database = std::make_unique<Database>(path);
    if (const Row found = database->find("PRAGMA quick_check(1)"); found.text(0) != "ok")
        throw DamagedDatabase("the database: " + found.text(0));
    if (database->version() > kTablesVersion)
        throw DatabaseError("a newer version has changed " + path + "; start that one, or put back a copy from before");
    makeTables(*database);
    return database;
}

std::optional<std::string> forbiddenNames(const std::string &content) {
    const std::string path = content + "Text/IllegalName.txt";
    const auto names = Files::current().read(path);
    if (!names)
        Log::warning("players may choose any name: there is no " + path);
    return names;
}

} // namespace

std::unique_ptr<Database> openDatabase(const std::string &folder, bool mayBeginAnew) {
    Files::current().createFolder(folder);
    const std::string path = folder + std::string(kFile);
    try {
        return opened(path);
    } catch (const DamagedDatabase &error) {
        if (!mayBeginAnew)
            throw DamagedDatabase(std::string(error.what()) + "; put a copy in the place of " + path + ", or move it away to begin anew");
        const std::string aside = path + ".damaged-" + DateTimeWithZoneHK::Now().toText("yyyyMMdd-HHmmss");
        Log::error(std::string(error.what()) + "; it now lies in " + aside + ", and a new one begins");
        for (const std::string_view part : kParts)
            if (const std::string file = path + std::string(part); Files::current().exists(file))
                Files::current().move(file, aside + std::string(part));
        return opened(path);
    }
}

GameServer::GameServer(const ServerOptions &options, const BuildSettings &settings)
    : names_([](const std::string &) { return std::nullopt; }, forbiddenNames(options.content)),
      content_(options.content + "server/"),
      computerNames_(options.content),
      database_(openDatabase(options.data, options.servesOwnDevice)),
      doors_(openDoors(options, settings)),
      rooms_(sockets_, planOf(options, settings, doors_)),
      dispatcher_({*database_, content_, computerNames_, random_, rooms_, tries_, places_, options.isForDevelopers, options.servesOwnDevice}),
      scrambler_(settings),
      frontDoor_(sockets_, dispatcher_, scrambler_, random_) {
    if (!scrambler_.ready())
        throw std::runtime_error("the settings hold no keys of the scrambler");
    upgrade(*database_, content_);
    keepEvents(*database_, content_);
    keepTexts(*database_, content_);
    ShopItemTable::ExtraShopItemList.clear();
    for (const auto &[id, item] : content_.items)
        ShopItemTable::ExtraShopItemList.push_back(std::make_shared<ShopItem>(item));
    for (Socket &door : doors_)
        frontDoor_.listen(std::move(door));
}

void GameServer::turn() {
    constexpr int kLobbyPatience = 10;
    const int patience = frontDoor_.patience();
    sockets_.wait(rooms_.isBusy() ? std::min(patience, kLobbyPatience) : patience);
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
