// ServerProcess: a game server of its own for a test, on one port: it can be away for a while, and offers what the test
// writes into its content.
#pragma once

#include <arpa/inet.h>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

// Runs a program beside the test, and never longer: it ends with one that crashes, too.
inline pid_t startBeside(std::vector<std::string> words) {
    std::vector<char *> arguments;
    for (std::string &word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    const pid_t process = ::fork();
    if (process != 0)
        return process;
    ::prctl(PR_SET_PDEATHSIG, SIGTERM);
    ::execv(arguments[0], arguments.data());
    ::_exit(127);
}

class ServerProcess {
public:
    explicit ServerProcess(std::filesystem::path place) : folder_(std::move(place)), port_(freePort()) {
        std::filesystem::create_directories(folder_ / "content");
        std::filesystem::copy(ASSETS "server", folder_ / "content/server", std::filesystem::copy_options::recursive);
    }
    ~ServerProcess() { stop(); }

    int port() const { return port_; }
    std::string address() const { return "127.0.0.1:" + std::to_string(port_); }

    // In the content, before the start.
    void replace(const std::string &file, const std::string &text, const std::string &by) const {
        const std::filesystem::path path = folder_ / "content/server" / file;
        std::ostringstream content;
        content << std::ifstream(path).rdbuf();
        std::string changed = content.str();
        changed.replace(changed.find(text), text.size(), by);
        std::ofstream(path) << changed;
    }
    void add(const std::string &file, const std::string &line) const {
        std::ofstream(folder_ / "content/server" / file, std::ios::app) << line << '\n';
    }

    void start() {
        process_ = startBeside({std::filesystem::read_symlink("/proc/self/exe").parent_path() / "server",
                                "--data", folder_ / "books", "--content", folder_ / "content", "--port", std::to_string(port_)});
        for (int tries = 0; tries < 1000 && !listens(); ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    void stop() {
        if (process_ <= 0)
            return;
        ::kill(process_, SIGTERM);
        ::waitpid(process_, nullptr, 0);
        process_ = 0;
    }

private:
    static sockaddr_in loopback(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        return address;
    }
    // Below those that the system gives to whoever needs one: such a port may be gone before the server has it, or while it is away.
    static int freePort() {
        constexpr int kFirst = 10'000, kEnd = 32'000, kForEachTest = 37;
        static int next = kFirst + ::getpid() * kForEachTest % (kEnd - kFirst);
        while (next < kEnd + kForEachTest) {
            const sockaddr_in address = loopback(next++);
            const int line = ::socket(AF_INET, SOCK_STREAM, 0);
            const bool isFree = ::bind(line, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
            ::close(line);
            if (isFree)
                return ntohs(address.sin_port);
        }
        return 0;
    }
    bool listens() const {
        const sockaddr_in address = loopback(port_);
        const int line = ::socket(AF_INET, SOCK_STREAM, 0);
        const bool answers = ::connect(line, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
        ::close(line);
        return answers;
    }

    std::filesystem::path folder_;
    int port_;
    pid_t process_ = 0;
};
