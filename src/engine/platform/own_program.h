// OwnProgram: another program of the game's own that it starts for itself, such as its game server. It ends with this
// object if it has not ended before. There are devices where no program can start another.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

class OwnProgram {
public:
    OwnProgram() = default;
    OwnProgram(const OwnProgram &) = delete;
    OwnProgram &operator=(const OwnProgram &) = delete;
    ~OwnProgram() { end(); }

    // Its path comes first, then its options. It reads from the one open file and writes to the other. False: the reason is
    // in the log.
    bool start(std::vector<std::string> words, int input, int output);
    bool isRunning();
    bool wentWell() const; // it has ended by itself and says so
    void end();            // at once

private:
    pid_t process_ = -1;
    int result_ = -1;
};
