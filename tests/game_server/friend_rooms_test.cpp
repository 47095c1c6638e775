// Friend rooms: their seats, and the lobby, through which the devices in a room send each other messages.
#include "tests/game_server/in_process_server.h"

#include "calls/lobby_message.h"
#include "data/records/account_records.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>

namespace {

using std::chrono::seconds;
using testing::ElementsAre, testing::IsEmpty;
using enum FR_Con_Fuc; // the codes of the messages

// Messages as the devices receive them: code;;;payload.
constexpr char kRoomHasChanged[] = "1;;;", kRoomHasClosed[] = "2;;;", kGuestHasConnected[] = "3;;;1"; // in seat 1

struct FriendRoomsTest : testing::Test {
    InProcessServer server;
    InProcessClient ann{server, "Ann"}, bob{server, "Bob"}, cid{server, "Cid"};
    std::string room; // of Ann, the host
    int lobbyPort = 0;

    FriendRoomsTest() { openRoom(); }
    void openRoom() {
        const auto numberAndPort = StringExtension::split(ann.call(F::OpenRoom), ";");
        room = numberAndPort.at(0);
        lobbyPort = std::stoi(numberAndPort.at(1));
    }
    // Lets the server do everything that is due.
    void runServer() {
        for (int turn = 0; turn < 4; ++turn) {
            server.clock.advance(50); // the server sends one message to each device in this time
            server.runOnce();
        }
    }
    void wait(seconds time) {
        server.wait(time);
        runServer();
    }
    // Returns the error if the player cannot join.
    std::string join(InProcessClient &client, F func = F::FriendJoinRoom) {
        const std::string reply = client.call(func, room);
        return reply.starts_with("error") ? reply : "";
    }
    void leave(InProcessClient &client, int seat) { client.call(F::LeaveFriendRoom, room + "#" + std::to_string(seat)); }
    void chooseVariant(InProcessClient &client, MJ_TYPE variant) { client.call(F::UpdateFriendRoom_Mjtype, room + "#" + fieldText(variant)); }
    db_ply_friendroom describe() { return ann.fetch<db_ply_friendroom>(F::UpdateFriendRoomProgress, room); }
    bool isOpen() { return ann.call(F::UpdateFriendRoomProgress, room) != kNoSuchRoom; }
    // Returns the names of the players in the four seats. A free seat has an empty name.
    std::array<std::string, 4> seats() {
        const db_ply_friendroom record = describe();
        return {record.FRD_HOST_PLY_Name.text(), record.FRD_PLAYER_2_PLY_Name.text(), record.FRD_PLAYER_3_PLY_Name.text(), record.FRD_PLAYER_4_PLY_Name.text()};
    }
};

// The connection of a player's device to the lobby of a room. The seats have the numbers 0 (the host) to 3.
class LobbyDevice {
public:
    LobbyDevice(FriendRoomsTest &test, const InProcessClient &player, int seat, bool hasSmallBuffer = false)
        : test_(test), socket_(openConnection(test.lobbyPort, player.address.c_str(), hasSmallBuffer)) {
        test.runServer();
        send(stid, std::to_string(seat)); // which seat the device has
        EXPECT_THAT(received(), ElementsAre(LobbyMessage{stid, std::to_string(seat)}.text()));
    }
    ~LobbyDevice() { disconnect(); }
    LobbyDevice(const LobbyDevice &) = delete;
    void disconnect() {
        if (socket_ >= 0)
            ::close(std::exchange(socket_, -1));
        test_.runServer();
    }
    void sendText(const std::string &text) {
        (void)!::write(socket_, text.data(), text.size());
        test_.runServer();
    }
    void send(FR_Con_Fuc code, const std::string &payload = {}) { sendText(LobbyMessage{code, payload}.text()); }
    std::string receivedText() {
        test_.runServer();
        std::string text;
        char buffer[1024];
        for (ssize_t length; (length = ::recv(socket_, buffer, sizeof buffer, MSG_DONTWAIT)) > 0;)
            text.append(buffer, static_cast<std::size_t>(length));
        return text;
    }
    // Returns the messages that have arrived since the last call, as code;;;payload.
    std::vector<std::string> received() {
        std::vector<std::string> messages;
        for (const LobbyMessage &message : LobbyMessage::parse(receivedText()))
            messages.push_back(message.text());
        return messages;
    }

private:
    FriendRoomsTest &test_;
    int socket_;
};

TEST_F(FriendRoomsTest, HaveFourSeatsForPlayersAndOneForADeviceThatServesAsTheirTable) {
    InProcessClient dan(server, "Dan"), eve(server, "Eve");
    for (InProcessClient *client : {&bob, &cid, &dan, &bob}) // who joins again keeps the seat
        EXPECT_EQ(join(*client), "");
    EXPECT_THAT(seats(), ElementsAre("Ann", "Bob", "Cid", "Dan"));
    EXPECT_EQ(join(eve), kRoomsFull);
    EXPECT_EQ(join(eve, F::TableJoinRoom), "") << "the fifth seat is free";
    const LobbyDevice table(*this, eve, Rooms::kTable);
    EXPECT_EQ(describe().FRD_PORT_5, lobbyPort) << "the device is connected";
    EXPECT_EQ(join(dan, F::TableJoinRoom), kSeatTaken);
    EXPECT_EQ(bob.call(F::FriendJoinRoom, "99999"), kNoSuchRoom);
    leave(bob, 1);
    EXPECT_EQ(join(eve), "");
    EXPECT_THAT(seats(), ElementsAre("Ann", "Eve", "Cid", "Dan")) << "the next player should get the free seat";
}

TEST_F(FriendRoomsTest, OnlyTheHostChangesTheRoom) {
    join(bob);
    chooseVariant(ann, MJ_TYPE::CANTON);
    chooseVariant(bob, MJ_TYPE::TAIWAN);
    leave(bob, 0); // Ann's seat
    bob.call(F::DisbandFriendRoom, room);
    EXPECT_EQ(describe().FRD_MJTYPE, MJ_TYPE::CANTON);
    EXPECT_THAT(seats(), ElementsAre("Ann", "Bob", "", ""));
    ann.call(F::DisbandFriendRoom, room);
    EXPECT_FALSE(isOpen());
    for (const F func : {F::UpdateFriendRoom_Mjtype, F::LeaveFriendRoom, F::DisbandFriendRoom, F::StartFriendRoomGame})
        EXPECT_EQ(bob.call(func, room + "#1"), "") << "these calls must not fail, although the room is closed: " << fieldText(func);
    openRoom();
    EXPECT_EQ(describe().FRD_MJTYPE, MJ_TYPE::Korvane);
    EXPECT_THAT(seats(), ElementsAre("Ann", "", "", "")) << "the next room should begin empty";
}

TEST_F(FriendRoomsTest, TheLobbyPassesMessagesOnToEverybodyInTheRoom) {
    join(bob);
    LobbyDevice host(*this, ann, 0), guest(*this, bob, 1);
    EXPECT_THAT(host.received(), ElementsAre(kGuestHasConnected));
    EXPECT_EQ(describe().FRD_PORT_2, lobbyPort) << "the guest is connected";
    guest.send(mess, "Bob:hello");
    host.send(plrd, "0#0"); // ready
    for (LobbyDevice *device : {&host, &guest})
        EXPECT_THAT(device->received(), ElementsAre("0;;;Bob:hello", "6;;;0#0"));
    leave(bob, 1);
    for (LobbyDevice *device : {&host, &guest})
        EXPECT_THAT(device->received(), ElementsAre(kRoomHasChanged));
    EXPECT_EQ(describe().FRD_PORT_2, 0);
    ann.call(F::DisbandFriendRoom, room);
    runServer();
    host.send(clrm); // the room has closed
    EXPECT_THAT(guest.received(), ElementsAre(kRoomHasClosed)) << "the lobby should still pass on the host's last message";
}

TEST_F(FriendRoomsTest, TheLobbyIgnoresMessagesThatADeviceMayNotSend) {
    join(bob);
    LobbyDevice host(*this, ann, 0), guest(*this, bob, 1);
    EXPECT_THAT(host.received(), ElementsAre(kGuestHasConnected));
    guest.send(clrm);                                            // only the host can close the room
    guest.send(stga);                                            // or begin the match
    guest.send(plrd, "0#0");                                     // the player in the other seat is ready
    guest.sendText("12;;;");                                     // two of these in a row would contain "2;;;", which closes the room
    const int stranger = openConnection(lobbyPort, "127.0.0.2"); // at an address from which nobody has joined the room
    runServer();
    (void)!::write(stranger, "0;;;X:hello", 11);
    EXPECT_THAT(host.received(), IsEmpty());
    host.send(mess, "Ann:hello");
    char byte;
    EXPECT_LE(::recv(stranger, &byte, 1, MSG_DONTWAIT), 0) << "strangers should not hear anything, either";
    ::close(stranger);
    leave(bob, 1);
    EXPECT_THAT(host.received(), ElementsAre("0;;;Ann:hello", kRoomHasChanged));
    guest.send(plrd, "1#0"); // the seat now belongs to nobody, and later perhaps to another player
    EXPECT_THAT(host.received(), IsEmpty());
}

// A lobby only accepts devices from the address from which a member has joined.
TEST_F(FriendRoomsTest, TheServerNotesFromWhichAddressAPlayerJoins) {
    bob.address = "127.0.0.2";
    server.replyOverConnection(bob.request(F::FriendJoinRoom, room), bob.address.c_str());
    LobbyDevice(*this, bob, 1); // checks that it can connect
}

TEST_F(FriendRoomsTest, GuestsLearnThatTheRoomHasClosedWhileTheHostsDeviceWasAway) {
    join(bob);
    LobbyDevice guest(*this, bob, 1);
    ann.call(F::DisbandFriendRoom, room);
    EXPECT_THAT(guest.received(), ElementsAre(kRoomHasClosed));
}

// The system accepts about 20 messages of this length for a device that does not read. The lobby keeps the others.
TEST_F(FriendRoomsTest, ADeviceThatReadsSlowlyGetsWholeMessages) {
    LobbyDevice device(*this, ann, 0, /*hasSmallBuffer=*/true);
    const std::string message = LobbyMessage{mess, std::string(900, 'x')}.text();
    std::string sent, received;
    for (int count = 0; count < 80; ++count) {
        device.sendText(message);
        sent += message;
    }
    for (int turn = 0; turn < 100 && received.size() < sent.size(); ++turn)
        received += device.receivedText();
    EXPECT_TRUE(received == sent) << received.size() << " of " << sent.size() << " bytes";
}

// A player whose device is not in the lobby loses the seat 30 seconds after joining for the last time.
TEST_F(FriendRoomsTest, APlayerWhoDisappearsLosesTheSeat) {
    join(bob);
    join(cid);
    wait(seconds(20));
    for (InProcessClient *client : {&ann, &bob})
        EXPECT_EQ(join(*client), "");
    wait(seconds(20));
    EXPECT_THAT(seats(), ElementsAre("Ann", "Bob", "", ""));
    LobbyDevice guest(*this, bob, 1);
    wait(seconds(11));
    EXPECT_FALSE(isOpen()) << "the host has disappeared, too";
    EXPECT_THAT(guest.received(), ElementsAre(kRoomHasClosed));
}

// A phone gets another address when it changes from Wi-Fi to the mobile network.
TEST_F(FriendRoomsTest, AHostWhoseAddressHasChangedKeepsTheRoom) {
    ann.address = "127.0.0.2";
    EXPECT_EQ(join(ann), "");
    LobbyDevice lost(*this, ann, 0), device(*this, ann, 0);
    lost.disconnect(); // the server only notices this after the device has connected again
    for (int time = 0; time < 2; ++time) {
        wait(seconds(60)); // longer than a host can be away
        EXPECT_TRUE(isOpen());
        join(ann); // again, although the device is still connected
    }
    device.disconnect();
    wait(seconds(20));
    EXPECT_TRUE(isOpen()) << "the host should have time to connect again";
    wait(seconds(20));
    EXPECT_FALSE(isOpen());
}

} // namespace
