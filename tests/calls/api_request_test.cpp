#include "calls/api_request.h"

#include <gtest/gtest.h>

namespace {

// A request is VERSION#ID#PASSWORD#SESSION$CALL$PAYLOAD. Without an account, the id is -1.
TEST(ApiRequest, IsParsedAndWrittenWithoutChanges) {
    const auto request = ApiRequest::parse("2.00640#-1##0$700$E4-B8-AD#Linux#PC#id");
    ASSERT_TRUE(request);
    EXPECT_EQ(request->playerId, -1);
    EXPECT_EQ(request->func, APIRequestFunc::CreatePlayer);
    EXPECT_EQ(request->payload, "E4-B8-AD#Linux#PC#id");
    EXPECT_EQ(request->text(), "2.00640#-1##0$700$E4-B8-AD#Linux#PC#id");
    for (const char *incomplete : {"", "2.00640#-1##0", "2.00640#-1##0$700", "2.00640#-1$700$", "#1#2#3$700$"})
        EXPECT_FALSE(ApiRequest::parse(incomplete)) << incomplete;
    EXPECT_EQ(APIString::ErrorResponse(APIRequestFunc::Login, APIError::WrongPassword), "2$701$807"); // 2 for a failure, the call, the error
}

} // namespace
