// The game server; docs/server.md is for those who run one.
//
// `--port 0` is for a game that starts its own server: it takes a free port, tells it on standard output, and ends when its
// standard input closes.
#include "base/files.h"
#include "base/log.h"
#include "base/program_files.h"
#include "foundation/core/build_settings.h"
#include "game_server/game_server.h"
#include "game_server/log_limit.h"

#include <unistd.h>

#include <charconv>
#include <csignal>
#include <iostream>

namespace {

constexpr const char *kHelp = R"(server --data FOLDER [OPTIONS]

  --data FOLDER     where it keeps its players' accounts: one server for each folder
  --address A       of this machine, where others reach it: 0.0.0.0 for all that it has; nobody else does without it
  --port N          every call arrives there, and the friend rooms take the ports behind it; all ports of the settings without it
  --content FOLDER  its folder "server" holds prices, dates and texts; the game's own without it
  --settings FILE   keys and ports; the games need the same keys
  --developer       answers the developers' tools, too
  --help            prints this
)";

volatile std::sig_atomic_t ends = 0;

struct Words {
    ServerOptions options;
    std::string settings = assetsFolder() + "settings.txt";
    std::string wrong; // what cannot be understood
    bool wantsHelp = false;
};

Words readWords(int count, char **words) {
    Words read;
    read.options.content = assetsFolder();
    for (int i = 1; i < count; ++i) {
        const std::string_view name = words[i];
        if (name == "--developer" || name == "--help") {
            (name == "--help" ? read.wantsHelp : read.options.isForDevelopers) = true;
            continue;
        }
        const std::string value = i + 1 < count ? words[++i] : "";
        int port = -1;
        const bool isPort = std::from_chars(value.data(), value.data() + value.size(), port).ptr == value.data() + value.size() &&
                            port >= 0 && port < 65536;
        if (value.empty() || (name == "--port" && !isPort))
            read.wrong = name;
        else if (name == "--data")
            read.options.data = value;
        else if (name == "--address")
            read.options.address = value;
        else if (name == "--port")
            read.options.port = port;
        else if (name == "--content")
            read.options.content = value.ends_with('/') ? value : value + "/";
        else if (name == "--settings")
            read.settings = value;
        else
            read.wrong = name;
    }
    if (read.options.data.empty() && read.wrong.empty())
        read.wrong = "--data";
    return read;
}

// A server that nobody's terminal should end, as under `nohup`, goes on.
void endOn(int signal) {
    if (std::signal(signal, [](int) { ends = 1; }) == SIG_IGN)
        std::signal(signal, SIG_IGN);
}

int serve(Words words) {
    if (!Files::current().exists(words.settings))
        throw std::runtime_error("there are no settings " + words.settings);
    const BuildSettings settings = BuildSettings::fromFile(words.settings);
    BuildSettings::setCurrent(&settings);
    const bool isChild = words.options.port == 0;
    words.options.servesOwnDevice = isChild;
    const LogLimit limit;
    GameServer server(words.options, settings);
    if (isChild)
        std::cout << server.port() << std::endl;
    else
        Log::info("the server listens on " + words.options.address + ", port " + std::to_string(server.port()));
    server.run(ends, isChild ? STDIN_FILENO : -1);
    return 0;
}

} // namespace

int main(int count, char **words) {
    const Words read = readWords(count, words);
    if (read.wantsHelp) {
        std::cout << kHelp;
        return 0;
    }
    if (!read.wrong.empty()) {
        std::cerr << "server: " << read.wrong << " is missing, unknown or has no sound value\n\n" << kHelp;
        return 2;
    }
    std::signal(SIGPIPE, SIG_IGN);
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        endOn(signal);
    try {
        return serve(read);
    } catch (const std::exception &error) {
        Log::error(std::string("the server cannot start: ") + error.what());
        return 1;
    }
}
