// Calls to a game server that wait for the reply. They are for tools, tests and benchmarks; the game itself must not wait, because
// it has to draw the next frame.
#pragma once

#include "calls/scrambler.h"

#include <string>

constexpr const char *kThisDevice = "127.0.0.1";

// Opens a TCP connection and returns its socket, or -1 if that fails. `localAddress` can be any address from 127.0.0.1 to
// 127.0.0.255, so that a test can simulate several devices.
int openConnection(int port, const std::string &host = kThisDevice, const char *localAddress = nullptr);
// Sends a request and returns the complete reply, or an empty text if there was none.
std::string callAndWait(int port, const Scrambler &scrambler, Random &random, std::string_view request, const std::string &host = kThisDevice);
