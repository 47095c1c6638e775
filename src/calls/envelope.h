// The texts of a request and a reply, for the game and for its server. Fields are joined by "$", a payload's own by "#".
//
//     VERSION#ID#PASSWORD#SESSION$CODE$PAYLOAD         1$CODE$PAYLOAD         2$CODE$ERROR$TEXT
//
// A request's text holds the player's password: it reaches no log.
#pragma once

#include "calls/call_codes.h"

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

struct ApiRequest {
    std::string version, password, session = "0";
    std::int32_t playerId = -1;
    APIRequestFunc func = APIRequestFunc::Unknown;
    std::string payload;

    std::string text() const;
    // None while the text is no whole request.
    static std::optional<ApiRequest> read(std::string_view text);
};

// Reply texts.
class APIString {
public:
    static std::string SuccessResponse(APIRequestFunc func, std::string_view payload = {});
    static std::string ErrorResponse(APIRequestFunc func, APIError error, std::string_view text = {});
};

// A payload's fields, joined; numbers in decimal, kinds by their number.
inline std::string payloadPart(std::string_view text) { return std::string(text); }
template <std::integral Number>
std::string payloadPart(Number number) { return std::to_string(number); }
template <class Kind>
    requires std::is_enum_v<Kind>
std::string payloadPart(Kind kind) { return std::to_string(static_cast<std::int64_t>(kind)); }
template <class First, class... More>
std::string payloadOf(const First &first, const More &...more) {
    return (payloadPart(first) + ... + ("#" + payloadPart(more)));
}
std::string payloadOf(); // of a call without fields
std::string joinedIds(const std::vector<std::int32_t> &ids); // by ","
