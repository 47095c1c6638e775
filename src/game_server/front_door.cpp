#include "game_server/front_door.h"

#include "base/clock.h"
#include "base/log.h"

#include <algorithm>
#include <unordered_map>

namespace {

constexpr std::size_t kLongestRequest = 256 << 10, kMostVisitors = 800, kMostTogether = 256;
constexpr std::size_t kCrowd = kMostVisitors / 2;
constexpr int kMostOfOnePlayer = 8; // whose game asks one thing after the other
constexpr int kMostOfOneHousehold = 200, kMostPasswordsOfOne = 4;
constexpr std::int64_t kMillisecond = 1'000'000, kPatience = 10'000 * kMillisecond, kTurn = 10 * kMillisecond;

std::int64_t now() { return Clock::current().steadyNanoseconds(); }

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
    // When all places are taken, a connection that neither sends nor reads is closed for the next one.
    const auto idle = std::ranges::find_if(visitors_, &Visitor::keepsUsWaiting);
    if (visitors_.size() >= kMostVisitors && idle != visitors_.end())
        end(*idle);
    while (visitors_.size() < kMostVisitors) {
        Socket socket = door.accept();
        if (!socket)
            return;
        Visitor &visitor = visitors_.emplace_back();
        visitor.socket = std::move(socket);
        visitor.since = now();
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
    visitor.household = householdOf(visitor.arrival->from);
    sockets_.forget(visitor.socket.number()); // the rest of the call is ours
    if (!hasPlace(visitor))
        end(visitor);
    else if (auto password = dispatcher_.chosenPassword(*visitor.arrival); !password)
        waiting_.push_back(&visitor);
    else if (isStretching(visitor, std::move(*password)))
        stretching_.push_back(&visitor);
    else
        end(visitor);
}

bool FrontDoor::hasPlace(const Visitor &visitor) const {
    const std::int32_t player = visitor.arrival->request.playerId;
    const auto isOfHousehold = [&](const Visitor *other) { return other->household == visitor.household; };
    const auto isOfPlayer = [&](const Visitor *other) { return other->arrival->request.playerId == player && isOfHousehold(other); };
    if (player > 0 && std::ranges::count_if(waiting_, isOfPlayer) >= kMostOfOnePlayer)
        return false;
    return waiting_.size() < kCrowd || std::ranges::count_if(waiting_, isOfHousehold) < kMostOfOneHousehold;
}

bool FrontDoor::isStretching(Visitor &visitor, ChosenPassword password) {
    if (std::ranges::count(stretching_, visitor.household, &Visitor::household) < kMostPasswordsOfOne)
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

// The first one of each household, then the second one of each.
void FrontDoor::takeTurns() {
    std::unordered_map<std::string_view, int> before;
    for (Visitor *visitor : waiting_)
        visitor->turn = before[visitor->household]++;
    std::ranges::stable_sort(waiting_, {}, &Visitor::turn);
}

void FrontDoor::answerArrived() {
    takeStretched();
    takeTurns();
    std::vector<Arrival> arrivals;
    for (std::size_t i = 0; i < std::min(waiting_.size(), kMostTogether); ++i)
        arrivals.push_back(std::move(*waiting_[i]->arrival));
    const std::vector<std::string> answers = dispatcher_.answer(arrivals, now() + kTurn);
    for (std::size_t i = 0; i < answers.size(); ++i)
        reply(*waiting_[i], answers[i]);
    for (std::size_t i = answers.size(); i < arrivals.size(); ++i)
        waiting_[i]->arrival = std::move(arrivals[i]);
    waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<std::ptrdiff_t>(answers.size()));
    dismiss();
}

int FrontDoor::patience() const {
    if (!waiting_.empty())
        return 0;
    if (!stretching_.empty())
        return 5;
    return visitors_.empty() ? 1000 : 250;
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
    const std::int64_t latest = now() - kPatience;
    for (Visitor &visitor : visitors_)
        if (visitor.keepsUsWaiting() && visitor.since <= latest)
            end(visitor);
    std::erase_if(visitors_, [](const Visitor &visitor) { return visitor.isOver; });
}
