#include "calls/lobby_message.h"

#include "foundation/core/string_extension.h"

std::string LobbyMessage::text() const {
    return std::to_string(static_cast<int>(code)).append(S).append(payload);
}

int LobbyMessage::number(std::size_t index) const {
    const auto fields = StringExtension::split(payload, "#");
    return index < fields.size() ? StringExtension::ToInt32(fields[index], 0) : -1;
}

std::vector<LobbyMessage> LobbyMessage::read(std::string_view arrived) {
    const auto beginsOne = [arrived](std::size_t separator) {
        return separator != arrived.npos && separator > 0 && arrived[separator - 1] >= '0' && arrived[separator - 1] <= '9';
    };
    std::vector<LobbyMessage> messages;
    for (std::size_t separator = arrived.find(S); separator != arrived.npos; separator = arrived.find(S, separator + S.size())) {
        if (!messages.empty() && !beginsOne(separator))
            continue; // it only cuts a payload short
        const std::string_view code = messages.empty() ? arrived.substr(0, separator) : arrived.substr(separator - 1, 1);
        const std::size_t begin = separator + S.size(), next = arrived.find(S, begin), end = beginsOne(next) ? next - 1 : next;
        messages.push_back({static_cast<FR_Con_Fuc>(StringExtension::ToInt32(code, 0)), std::string(arrived.substr(begin, end - begin))});
    }
    return messages;
}
