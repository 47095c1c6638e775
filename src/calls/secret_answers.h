// What a server's answer may look like in a log or on a terminal, where others can read it.
#pragma once

#include "calls/call_codes.h"

#include <string>

// The functions from 700 to 799 are those of an account: they answer with its password, its session or a code that opens it.
inline std::string withoutSecrets(APIRequestFunc func, const std::string &answer) {
    return static_cast<int>(func) / 100 == 7 ? std::to_string(answer.size()) + " bytes about an account, not shown" : answer;
}
