// Friend rooms: opening, joining and leaving them.
#include "game_server/call.h"
#include "game_server/rooms.h"

namespace {

Rooms::Guest caller(const Call &call) { return {call.id(), call.player.profile.Name, call.arrival.from}; }

// A number is quickly guessed by somebody who may guess for ever. Who sits in the room guesses nothing: others' guesses do
// not drive him out.
Answer answered(Call &call, Rooms::Joined (*join)(Call &call)) {
    Rooms::Joined joined{APIError::RoomCodeInputError, {}};
    const auto isThere = [&] {
        joined = join(call);
        return joined.error != APIError::RoomCodeInputError;
    };
    if (call.rooms.hasSeat(call.number(0), call.id()))
        isThere();
    else
        call.tries.isRight(call.guesses("room numbers"), isThere);
    return joined.error == APIError::NoError ? Answer(std::move(joined.record)) : Answer(joined.error);
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::OpenRoom, Who::Reads, // asked again, it opens another one: the first may be gone by then
     [](Call &call) -> Answer {
         std::string opened = call.rooms.open(caller(call), call.random);
         return opened.empty() ? Answer(APIError::RoomMaximumMember) : Answer(std::move(opened));
     }},
    {APIRequestFunc::FriendJoinRoom, Who::Reads,
     [](Call &call) { return answered(call, [](Call &own) { return own.rooms.join(own.number(0), caller(own)); }); }},
    {APIRequestFunc::TableJoinRoom, Who::Reads,
     [](Call &call) { return answered(call, [](Call &own) { return own.rooms.joinAsTable(own.number(0), caller(own)); }); }},
    {APIRequestFunc::UpdateFriendRoomProgress, Who::Reads,
     [](Call &call) { return answered(call, [](Call &own) { return own.rooms.look(own.number(0)); }); }},
    {APIRequestFunc::UpdateFriendRoom_Mjtype, Who::Reads,
     [](Call &call) -> Answer {
         call.rooms.setVariant(call.number(0), call.id(), call.kind(1, MJ_TYPE::Korvane));
         return "";
     }},
    {APIRequestFunc::LeaveFriendRoom, Who::Reads,
     [](Call &call) -> Answer {
         call.rooms.leave(call.number(0), call.id(), call.number(1));
         return "";
     }},
    {APIRequestFunc::DisbandFriendRoom, Who::Reads,
     [](Call &call) -> Answer {
         call.rooms.close(call.number(0), call.id());
         return "";
     }},
    {APIRequestFunc::StartFriendRoomGame, Who::Reads, [](Call &) -> Answer { return ""; }},
};

} // namespace

const AnswerRows kRoomCalls = kRows;
