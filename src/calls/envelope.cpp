#include "calls/envelope.h"

#include "foundation/core/string_extension.h"

namespace {

std::string codeOf(APIRequestFunc func) {
    return std::to_string(static_cast<std::int32_t>(func));
}

} // namespace

std::string ApiRequest::text() const {
    return payloadOf(version, playerId, password, session) + "$" + codeOf(func) + "$" + payload;
}

std::optional<ApiRequest> ApiRequest::read(std::string_view text) {
    const std::size_t first = text.find('$'), second = first == text.npos ? text.npos : text.find('$', first + 1);
    if (second == text.npos)
        return std::nullopt;
    const std::vector<std::string> credentials = StringExtension::split(text.substr(0, first), "#");
    if (credentials.size() != 4 || credentials[0].empty())
        return std::nullopt;
    ApiRequest request;
    request.version = credentials[0];
    request.playerId = StringExtension::ToInt32(credentials[1], -1);
    request.password = credentials[2];
    request.session = credentials[3];
    request.func = static_cast<APIRequestFunc>(StringExtension::ToInt32(text.substr(first + 1, second - first - 1), 0));
    request.payload = text.substr(second + 1);
    return request;
}

std::string APIString::SuccessResponse(APIRequestFunc func, std::string_view payload) {
    return "1$" + codeOf(func) + (payload.empty() ? "" : "$") + std::string(payload);
}

std::string APIString::ErrorResponse(APIRequestFunc func, APIError error, std::string_view text) {
    return "2$" + codeOf(func) + "$" + std::to_string(static_cast<std::int32_t>(error)) + (text.empty() ? "" : "$") + std::string(text);
}

std::string payloadOf() {
    return {};
}

std::string joinedIds(const std::vector<std::int32_t> &ids) {
    std::string joined;
    for (const std::int32_t id : ids)
        joined += (joined.empty() ? "" : ",") + std::to_string(id);
    return joined;
}
