#include "table/engine/protocol.h"

#include "foundation/core/string_extension.h"

int Message::number(std::size_t index) const {
    return index < fields.size() ? StringExtension::ToInt32(fields[index], 0) : 0;
}

// Parses, for example, "2::5#3": a DISCARD with the fields 5 and 3.
Message Message::parse(std::string_view text) {
    Message message;
    const std::size_t separator = text.find("::");
    const int kind = StringExtension::ToInt32(text.substr(0, separator), 0);
    if (kind > 0 && kind <= static_cast<int>(networkHeader::RESUME_FROM_BUG_REPORT))
        message.kind = static_cast<networkHeader>(kind);
    if (separator == text.npos)
        return message;
    message.body = text.substr(separator + 2);
    for (std::string_view rest = message.body;;) {
        const std::size_t end = rest.find('#');
        message.fields.push_back(rest.substr(0, end));
        if (end == rest.npos)
            return message;
        rest.remove_prefix(end + 1);
    }
}

std::string messageText(networkHeader kind, std::string_view body) {
    return std::to_string(static_cast<int>(kind)) + "::" + std::string(body);
}

// Parses the answer of a seat that could claim a tile: a digit for the action, and a number that says how. Anything else is a pass.
ClaimAnswer ClaimAnswer::parse(std::string_view text) {
    const auto action = text.empty() ? ACTION::UNKNOWN : static_cast<ACTION>(text[0] - '0');
    switch (action) {
    case ACTION::CANCEL:
    case ACTION::CHI:
    case ACTION::PON:
    case ACTION::KAN:
    case ACTION::REACH:
    case ACTION::AGARI:
        return {action, StringExtension::ToInt32(text.substr(1), 0)};
    case ACTION::UNKNOWN:
        break;
    }
    return {ACTION::CANCEL, 0}; // also for a character that stands for no action
}

std::string ClaimAnswer::text() const {
    return std::to_string(static_cast<int>(action)) + std::to_string(extension);
}
