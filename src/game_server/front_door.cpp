#include "game_server/front_door.h"

#include "base/clock.h"
#include "base/log.h"

#include <algorithm>

namespace {

constexpr std::size_t kLongestRequest = 256 << 10, kMostVisitors = 800, kMostTogether = 256;
constexpr int kMostOfOneHousehold = 4; // passwords at a time
constexpr std::int64_t kPatienceNanoseconds = 10'000'000'000;

} // namespace

FrontDoor::~FrontDoor() {
    for (const Visitor &visitor : visitors_)
        sockets_.forget(visitor.socket.number());
    for (const Socket &door : doors_)
        sockets_.forget(door.number());
}

void FrontDoor::listen(Socket socket) {
    const Socket &door = doors_.emplace_back(std::move(socket));
    sockets_.watch(door.number(), [this, &door] { accept(door); });
}

void FrontDoor::accept(const Socket &door) {
    // Who neither speaks nor listens makes room for others.
    const auto idle = std::ranges::find_if(visitors_, &Visitor::keepsUsWaiting);
    if (visitors_.size() >= kMostVisitors && idle != visitors_.end())
        end(*idle);
    while (visitors_.size() < kMostVisitors) {
        Socket socket = door.accept();
        if (!socket)
            return;
        Visitor &visitor = visitors_.emplace_back();
        visitor.socket = std::move(socket);
        visitor.since = Clock::current().steadyNanoseconds();
        sockets_.watch(visitor.socket.number(), [this, &visitor] { read(visitor); });
        read(visitor); // most requests are there already
    }
}

void FrontDoor::read(Visitor &visitor) {
    while (!visitor.arrival) {
        std::string piece;
        const Socket::Flow flow = visitor.socket.receive(piece);
        if (flow == Socket::Flow::NothingNow)
            return;
        if (flow != Socket::Flow::Some || visitor.request.text().size() + piece.size() > kLongestRequest)
            return end(visitor);
        visitor.request.add(piece);
        readWhole(visitor);
    }
}

void FrontDoor::readWhole(Visitor &visitor) {
    if (!visitor.request.mayBeWhole())
        return;
    visitor.arrival = dispatcher_.read(scrambler_.DecodeStr(visitor.request.text()));
    if (!visitor.arrival)
        return;
    visitor.arrival->from = visitor.socket.peerAddress();
    visitor.arrival->reached = visitor.socket.ownAddress();
    sockets_.forget(visitor.socket.number()); // the rest of the call is ours
    if (auto password = dispatcher_.chosenPassword(*visitor.arrival); !password)
        waiting_.push_back(&visitor);
    else if (isStretching(visitor, std::move(*password)))
        stretching_.push_back(&visitor);
    else
        end(visitor);
}

bool FrontDoor::isStretching(Visitor &visitor, ChosenPassword password) {
    const std::string household = householdOf(visitor.arrival->from);
    const auto isOfHousehold = [&](const Visitor *other) { return householdOf(other->arrival->from) == household; };
    if (std::ranges::count_if(stretching_, isOfHousehold) < kMostOfOneHousehold)
        visitor.stretched = stretcher_.begin(std::move(password));
    return visitor.stretched.valid();
}

void FrontDoor::takeStretched() {
    std::erase_if(stretching_, [this](Visitor *visitor) {
        if (visitor->stretched.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return false;
        try {
            visitor->arrival->stretched = visitor->stretched.get();
            waiting_.push_back(visitor);
        } catch (const std::runtime_error &error) {
            Log::error(error.what());
            end(*visitor);
        }
        return true;
    });
}

void FrontDoor::answerArrived() {
    takeStretched();
    const std::vector<Visitor *> ready = std::exchange(waiting_, {});
    for (std::size_t from = 0; from < ready.size(); from += kMostTogether) {
        const std::size_t to = std::min(ready.size(), from + kMostTogether);
        std::vector<Arrival> arrivals;
        for (std::size_t i = from; i < to; ++i)
            arrivals.push_back(std::move(*ready[i]->arrival));
        const std::vector<std::string> answers = dispatcher_.answer(arrivals);
        for (std::size_t i = from; i < to; ++i)
            reply(*ready[i], answers[i - from]);
    }
    dismiss();
}

void FrontDoor::reply(Visitor &visitor, const std::string &answer) {
    if (answer.empty())
        return end(visitor);
    visitor.reply = scrambler_.EncodeStr(answer, random_) + Scrambler::kEnd;
    write(visitor);
}

void FrontDoor::write(Visitor &visitor) {
    while (!visitor.reply.empty()) {
        const Socket::Flow flow = visitor.socket.send(visitor.reply);
        if (flow == Socket::Flow::NothingNow)
            return sockets_.watchForRoom(visitor.socket.number(), [this, &visitor] {
                sockets_.forget(visitor.socket.number());
                write(visitor);
            });
        if (flow != Socket::Flow::Some)
            break;
    }
    end(visitor);
}

void FrontDoor::end(Visitor &visitor) {
    sockets_.forget(visitor.socket.number());
    visitor.isOver = true;
}

void FrontDoor::dismiss() {
    const std::int64_t latest = Clock::current().steadyNanoseconds() - kPatienceNanoseconds;
    for (Visitor &visitor : visitors_)
        if (visitor.keepsUsWaiting() && visitor.since <= latest)
            end(visitor);
    std::erase_if(visitors_, [](const Visitor &visitor) { return visitor.isOver; });
}
