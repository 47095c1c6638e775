#include "calls/api_request.h"

#include "foundation/core/string_extension.h"

namespace {

std::string codeText(APIRequestFunc func) {
    return std::to_string(static_cast<std::int32_t>(func));
}

} // namespace

std::string ApiRequest::text() const {
    return joinPayload(version, playerId, password, session) + "$" + codeText(func) + "$" + payload;
}

// Parses a request of the form VERSION#ID#PASSWORD#SESSION$CODE$PAYLOAD. The code stands for the function that is called.
std::optional<ApiRequest> ApiRequest::parse(std::string_view text) {
    const std::size_t credentialsEnd = text.find('$');
    if (credentialsEnd == text.npos)
        return std::nullopt;
    const std::size_t codeEnd = text.find('$', credentialsEnd + 1);
    if (codeEnd == text.npos)
        return std::nullopt;
    const std::vector<std::string> credentials = StringExtension::split(text.substr(0, credentialsEnd), "#");
    const std::string_view code = text.substr(credentialsEnd + 1, codeEnd - credentialsEnd - 1);
    if (credentials.size() != 4 || credentials[0].empty())
        return std::nullopt;
    ApiRequest request;
    request.version = credentials[0];
    request.playerId = StringExtension::ToInt32(credentials[1], -1);
    request.password = credentials[2];
    request.session = credentials[3];
    request.func = static_cast<APIRequestFunc>(StringExtension::ToInt32(code, 0));
    request.payload = text.substr(codeEnd + 1);
    return request;
}

std::string APIString::SuccessResponse(APIRequestFunc func, std::string_view payload) {
    return "1$" + codeText(func) + (payload.empty() ? "" : "$") + std::string(payload);
}

std::string APIString::ErrorResponse(APIRequestFunc func, APIError error, std::string_view text) {
    return "2$" + codeText(func) + "$" + std::to_string(static_cast<std::int32_t>(error)) + (text.empty() ? "" : "$") + std::string(text);
}

std::string joinPayload() {
    return {};
}

std::string joinIds(const std::vector<std::int32_t> &ids) {
    std::string joined;
    for (const std::int32_t id : ids)
        joined += (joined.empty() ? "" : ",") + std::to_string(id);
    return joined;
}
