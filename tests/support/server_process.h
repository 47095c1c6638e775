// ServerProcess: a game server for one test, in a process of its own. The test can change its content before it starts, and stop
// and restart it on the same port.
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

// Runs a program in a process that ends with this one, even if this one crashes.
inline pid_t startChildProcess(std::vector<std::string> programAndArguments) {
    std::vector<char *> arguments;
    for (std::string &argument : programAndArguments)
        arguments.push_back(argument.data());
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
    // The folder receives a copy of the server's content, and the database.
    explicit ServerProcess(std::filesystem::path folder) : folder_(std::move(folder)), port_(findFreePort()) {
        std::filesystem::create_directories(folder_ / "content");
        std::filesystem::copy(ASSETS "server", folder_ / "content/server", std::filesystem::copy_options::recursive);
    }
    ~ServerProcess() { stop(); }

    int port() const { return port_; }
    std::string address() const { return "127.0.0.1:" + std::to_string(port_); }

    // These two change a file of the server's content. Call them before start().
    void replaceInFile(const std::string &file, const std::string &text, const std::string &replacement) const {
        const std::filesystem::path path = folder_ / "content/server" / file;
        std::ostringstream buffer;
        buffer << std::ifstream(path).rdbuf();
        std::string content = buffer.str();
        content.replace(content.find(text), text.size(), replacement);
        std::ofstream(path) << content;
    }
    void appendLine(const std::string &file, const std::string &line) const {
        std::ofstream(folder_ / "content/server" / file, std::ios::app) << line << '\n';
    }

    // Starts the server and waits until it accepts connections.
    void start() {
        const auto programFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        process_ = startChildProcess({programFolder / "server", "--data", folder_ / "database", "--content", folder_ / "content", "--port", std::to_string(port_)});
        for (int tries = 0; tries < 1000 && !acceptsConnections(); ++tries)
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
    static sockaddr_in localAddress(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        return address;
    }
    // Returns a port below those that the system assigns automatically. Otherwise another program could be given the port before
    // the server starts, or while it is stopped.
    static int findFreePort() {
        constexpr int kFirstPort = 10'000, kEndPort = 32'000, kPortsPerProcess = 37;
        static int nextPort = kFirstPort + ::getpid() * kPortsPerProcess % (kEndPort - kFirstPort);
        while (nextPort < kEndPort + kPortsPerProcess) {
            const sockaddr_in address = localAddress(nextPort++);
            const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
            const bool isFree = ::bind(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
            ::close(socket);
            if (isFree)
                return ntohs(address.sin_port);
        }
        return 0;
    }
    bool acceptsConnections() const {
        const sockaddr_in address = localAddress(port_);
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        const bool isConnected = ::connect(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
        ::close(socket);
        return isConnected;
    }

    std::filesystem::path folder_;
    int port_;
    pid_t process_ = 0;
};
