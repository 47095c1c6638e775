// Rooms: friends meet in a room by its number, with up to three guests and one table device. Each room has a lobby, a port
// over which its seats speak with each other: what one sends, all hear, the sender too.
#pragma once

#include "calls/call_codes.h"
#include "calls/lobby_message.h"
#include "data/records/hex_name.h"
#include "game_server/sockets.h"
#include "rules/tile.h"

#include <array>
#include <cstdint>
#include <deque>
#include <list>
#include <memory>
#include <string>
#include <vector>

class Random;

struct PortPlan {
    std::string address = "127.0.0.1";
    int first = 0, range = 1; // where calls arrive, as line 600 tells it
    int firstLobby = 0;       // 0: any free port
};

class Rooms {
public:
    static constexpr int kPlayers = 4, kTable = 4, kSeats = 5, kNoSeat = -1;

    Rooms(Sockets &sockets, PortPlan plan) : sockets_(sockets), plan_(std::move(plan)) {}
    ~Rooms();

    int firstPort() const { return plan_.first; }
    int portRange() const { return plan_.range; }

    struct Guest {
        std::int32_t id = 0;
        HexName name;
        std::string address;
    };

    // "NUMBER;PORT". The host's earlier room closes. Empty: there is no place for one more.
    std::string open(Guest host, Random &random);
    // The room's record, with the caller seated; NoError, or why not.
    struct Joined {
        APIError error = APIError::NoError;
        std::string record;
    };
    Joined join(int number, Guest guest);
    Joined joinAsTable(int number, Guest table);
    Joined look(int number) const;
    bool hasSeat(int number, std::int32_t caller) const;
    // These change nothing in a room that is gone, and nothing that is not the caller's.
    void setVariant(int number, std::int32_t caller, MJ_TYPE variant);
    void leave(int number, std::int32_t caller, int seat);
    void close(int number, std::int32_t caller);

    void turn(); // sends what is due, and clears the seats of those who stay away
    bool isBusy() const;

private:
    struct Line { // one device's connection to the lobby
        Socket socket;
        std::string address;
        int seat = kNoSeat;
        std::deque<std::string> waiting;
        std::int64_t free = 0; // when the next message may go out
        bool isOver = false;
    };
    struct Room {
        int number = 0;
        std::string household; // of who has opened it
        MJ_TYPE variant = MJ_TYPE::Korvane;
        std::array<Guest, kSeats> seats;
        std::array<bool, kSeats> isHere{}; // has told its seat
        std::array<std::int64_t, kSeats> awaySince{};
        Socket lobby;
        std::list<Line> lines;
        std::int64_t closedSince = 0; // 0: open
    };

    Room *find(int number);
    const Room *find(int number) const { return const_cast<Rooms *>(this)->find(number); }
    static std::string record(const Room &room);
    static void seat(Room &room, int seat, Guest guest);
    void freeSeat(Room &room, int seat);
    template <class Which>
    bool makePlace(std::size_t most, Which which);
    Socket freePort() const;
    void accept(Room &room);
    void hear(Room &room, Line &line);
    static bool mayBeSaid(Room &room, Line &line, const LobbyMessage &message);
    static void say(Room &room, const LobbyMessage &message);
    void clearSeats(Room &room, std::int64_t now);
    void sendDue(Room &room, std::int64_t now);
    void forget(Room &room);

    Sockets &sockets_;
    PortPlan plan_;
    std::list<Room> rooms_;
};
