// Makes a server's reply safe for logs and terminals, where others could read it.
#pragma once

#include "calls/call_codes.h"

#include <string>

// The functions 700 to 799 are about accounts. Their replies can contain passwords, session keys or codes that give access.
inline std::string redactSecrets(APIRequestFunc func, const std::string &reply) {
    const bool isAboutAccount = static_cast<int>(func) / 100 == 7;
    return isAboutAccount ? std::to_string(reply.size()) + " bytes about an account, not shown" : reply;
}
