#include "calls/lobby_message.h"

#include "foundation/core/string_extension.h"

std::string LobbyMessage::text() const {
    return std::to_string(static_cast<int>(code)).append(S).append(payload);
}

int LobbyMessage::number(std::size_t index) const {
    const auto fields = StringExtension::split(payload, "#");
    return index < fields.size() ? StringExtension::ToInt32(fields[index], 0) : -1;
}

// Splits a text into the messages that have arrived together. A message consists of a code, ";;;" and the payload. Nothing marks its
// end, so the digit before the next ";;;" is taken as the code of the next message. For example, "0;;;Ann:hello6;;;2" contains
// the message 0 with the payload "Ann:hello", and the message 6 with the payload "2".
std::vector<LobbyMessage> LobbyMessage::parse(std::string_view received) {
    const auto hasCodeBefore = [received](std::size_t separator) {
        return separator != received.npos && separator > 0 && received[separator - 1] >= '0' && received[separator - 1] <= '9';
    };
    std::vector<LobbyMessage> messages;
    for (std::size_t separator = received.find(S); separator != received.npos; separator = received.find(S, separator + S.size())) {
        const bool isFirst = messages.empty();
        if (!isFirst && !hasCodeBefore(separator))
            continue; // a payload contained the separator: it ends there, and the rest of it is ignored
        // The first code is everything before the separator. Later ones can only have one digit, since the payload before them has no end.
        const std::string_view code = isFirst ? received.substr(0, separator) : received.substr(separator - 1, 1);
        const std::size_t begin = separator + S.size(), next = received.find(S, begin);
        const std::size_t end = hasCodeBefore(next) ? next - 1 : next;
        messages.push_back({static_cast<FR_Con_Fuc>(StringExtension::ToInt32(code, 0)), std::string(received.substr(begin, end - begin))});
    }
    return messages;
}
