// ApiRequest and APIString: the texts of requests and replies between the game and its server. "$" separates their parts, and "#"
// separates the fields of a part.
//
//     VERSION#ID#PASSWORD#SESSION$CODE$PAYLOAD         a request; CODE is an APIRequestFunc
//     1$CODE$PAYLOAD                                   the reply if it succeeds
//     2$CODE$ERROR$TEXT                                the reply if it fails; ERROR is an APIError
//
// Never log a request: it contains the player's password.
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
    // Returns nothing if the text is not a complete request.
    static std::optional<ApiRequest> parse(std::string_view text);
};

// Creates the texts of replies.
class APIString {
public:
    static std::string SuccessResponse(APIRequestFunc func, std::string_view payload = {});
    static std::string ErrorResponse(APIRequestFunc func, APIError error, std::string_view text = {});
};

// fieldText() returns a value as the text of a payload's field. Enumerations are written as numbers.
inline std::string fieldText(std::string_view text) { return std::string(text); }
template <std::integral Number>
std::string fieldText(Number number) { return std::to_string(number); }
template <class Enum>
    requires std::is_enum_v<Enum>
std::string fieldText(Enum value) { return std::to_string(static_cast<std::int64_t>(value)); }
// Joins the fields of a payload with "#".
template <class First, class... More>
std::string joinPayload(const First &first, const More &...more) {
    return (fieldText(first) + ... + ("#" + fieldText(more)));
}
std::string joinPayload(); // returns an empty payload
std::string joinIds(const std::vector<std::int32_t> &ids); // with "," between them
