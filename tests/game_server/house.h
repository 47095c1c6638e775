// A server without sockets: its own folder, a clock that stands still, and players who ask it.
#pragma once

#include "base/clock.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/string_extension.h"
#include "game_server/game_server.h"

#include <filesystem>

struct House {
    // Tuesday, 5 May 2026, 12:00 in Hong Kong.
    static constexpr std::int64_t kNoon = 1'777'953'600'000;

    House() {
        static int count = 0;
        folder = std::filesystem::temp_directory_path() / ("house-" + std::to_string(getpid()) + "-" + std::to_string(++count));
        open();
    }
    ~House() {
        server.reset();
        std::filesystem::remove_all(folder);
    }
    void open() {
        server.reset();
        ServerOptions options;
        options.data = folder;
        options.content = ASSETS;
        options.port = 0;
        options.isForDevelopers = isForDevelopers;
        options.servesOwnDevice = servesOwnDevice;
        server = std::make_unique<GameServer>(options, settings);
    }

    std::string text(const std::string &text, const std::string &from = "127.0.0.1") { return server->dispatcher().answer(text, from); }
    void wait(std::chrono::seconds time) { clock.advance(time / std::chrono::milliseconds(1)); }

    std::filesystem::path folder;
    bool isForDevelopers = false, servesOwnDevice = true;
    ManualClock clock{kNoon};
    Replaced<Clock> hung{clock};
    BuildSettings settings = BuildSettings::fromFile(ASSETS "settings.txt");
    Replaced<const BuildSettings> own{settings};
    std::unique_ptr<GameServer> server;
};

struct Guest {
    House &house;
    std::string id = "-1", password, session = "0", from = "127.0.0.1";

    Guest(House &house, const std::string &name) : house(house) {
        keep(ask(700, StringExtension::UTF8Encode(name) + "#Linux#PC#device-" + name));
    }
    void keep(const std::string &profile) {
        const auto fields = StringExtension::split(StringExtension::split(profile, "$").back(), ";");
        if (fields.size() == 34) {
            id = fields[0];
            password = fields[1];
            session = fields[3];
        }
    }
    std::string request(int code, const std::string &payload) const {
        return "2.00640#" + id + "#" + password + "#" + session + "$" + std::to_string(code) + "$" + payload;
    }
    // The answer without its head, or "refused" and the error's number.
    std::string ask(int code, const std::string &payload = {}) {
        const std::string answer = house.text(request(code, payload), from);
        const std::string head = "1$" + std::to_string(code);
        if (answer == head)
            return "";
        return answer.starts_with(head + "$") ? answer.substr(head.size() + 1) : "refused " + answer.substr(head.size() + 1);
    }
    std::string field(int number) { // of the profile, counted from 1
        return StringExtension::split(ask(707, id), ";")[static_cast<std::size_t>(number - 1)];
    }
};
