#include "engine/platform/own_program.h"

#include "base/log.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>

extern char **environ;

bool OwnProgram::start(std::vector<std::string> words, int input, int output) {
    end();
    std::signal(SIGCHLD, SIG_DFL); // some launchers hand on that it is ignored: then nobody learns how a program ended
    std::vector<char *> arguments;
    for (std::string &word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
    const int failure = ::posix_spawn(&process_, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (failure == 0)
        return true;
    process_ = -1;
    Log::warning("cannot start " + words.front() + ": " + std::strerror(failure));
    return false;
}

bool OwnProgram::isRunning() {
    if (process_ > 0 && ::waitpid(process_, &result_, WNOHANG) != 0)
        process_ = -1;
    return process_ > 0;
}

bool OwnProgram::wentWell() const {
    return process_ < 0 && WIFEXITED(result_) && WEXITSTATUS(result_) == 0;
}

void OwnProgram::end() {
    if (!isRunning())
        return;
    ::kill(process_, SIGKILL);
    ::waitpid(process_, &result_, 0);
    process_ = -1;
}
