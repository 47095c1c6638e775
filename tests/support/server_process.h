// ServerProcess: a game server for one test, in a process of its own. The test can change its content before it starts, and stop
// and restart it on the same port.
#pragma once

#include <arpa/inet.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

// Lets SIGTERM end the test program. SDL would only turn the signal into an event, which no test handles: `timeout` would then stop the
// game server but not the test, which fails for no visible reason.
inline const int kSigtermEndsProgram = ::setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);

// Runs a program in a process that ends with this one, even if this one crashes.
inline pid_t startChildProcess(std::vector<std::string> programAndArguments) {
    std::vector<char *> arguments;
    for (std::string &argument : programAndArguments)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    const pid_t process = ::vfork(); // does not copy the memory of this process, which would take long with sanitizers
    if (process != 0)
        return process;
    ::prctl(PR_SET_PDEATHSIG, SIGTERM);
    ::execv(arguments[0], arguments.data());
    ::_exit(127);
}

class ServerProcess {
public:
    // The folder receives a copy of the server's content, and the database.
    explicit ServerProcess(std::filesystem::path folder) : folder_(std::move(folder)) {
        std::filesystem::create_directories(folder_ / "content");
        std::filesystem::copy(ASSETS "server", folder_ / "content/server", std::filesystem::copy_options::recursive);
    }
    ~ServerProcess() {
        stop();
        ::close(reservation_);
    }
    ServerProcess(const ServerProcess &) = delete;

    int port() const { return ntohs(localAddress().sin_port); }
    std::string address() const { return "127.0.0.1:" + std::to_string(port()); }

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

    // Starts the server and waits until it accepts connections. Throws an error if the server ends or does not answer in time.
    void start() {
        constexpr std::chrono::seconds kTimeout(60); // on a busy computer, opening the database takes long
        const auto programFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        process_ = startChildProcess({programFolder / "server", "--data", folder_ / "database", "--content", folder_ / "content", "--port", std::to_string(port())});
        const auto end = std::chrono::steady_clock::now() + kTimeout;
        while (!acceptsConnections()) {
            const bool hasEnded = ::waitpid(process_, nullptr, WNOHANG) == process_;
            if (hasEnded)
                process_ = 0;
            if (hasEnded || std::chrono::steady_clock::now() > end)
                throw std::runtime_error("the test's game server " + std::string(hasEnded ? "could not start" : "does not answer") + " on port " + std::to_string(port()));
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }
    void stop() {
        if (process_ <= 0)
            return;
        ::kill(process_, SIGTERM);
        ::waitpid(process_, nullptr, 0);
        process_ = 0;
    }
    // Restarts the server without the file that contains its key, so that it creates a new one.
    void replaceKey() {
        stop();
        std::filesystem::remove(folder_ / "database/tls.pem");
        start();
    }

private:
    // Returns a socket that reserves a free port for the server, even while the server is stopped. The socket itself never listens. With
    // SO_REUSEADDR, the server can use the port as well, but the system does not choose it for any other program.
    static int reservePort() {
        const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const int enabled = 1;
        ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &enabled, sizeof enabled);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        if (::bind(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
            throw std::runtime_error("there is no free port for the test's game server");
        return socket;
    }
    sockaddr_in localAddress() const {
        sockaddr_in address{};
        socklen_t length = sizeof address;
        ::getsockname(reservation_, reinterpret_cast<sockaddr *>(&address), &length);
        return address;
    }
    bool acceptsConnections() const {
        const sockaddr_in address = localAddress();
        const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const bool isConnected = ::connect(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
        ::close(socket);
        return isConnected;
    }

    const std::filesystem::path folder_;
    const int reservation_ = reservePort();
    pid_t process_ = 0;
};
