#include "game_server/front_door.h"

#include "base/clock.h"
#include "base/log.h"

#include <algorithm>
#include <unordered_map>

namespace {

constexpr std::size_t kLongestRequest = 256 << 10, kShort = 16 << 10, kMostVisitors = 800, kMostTogether = 256;
constexpr std::size_t kCrowd = kMostVisitors / 2;
constexpr int kMostLongPieces = 16; // in each turn
constexpr int kMostMisread = 3;     // each costs a decoding; an honest request looks whole too early once in a blue moon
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
    const auto hasPlace = [this] { return visitors_.size() < kMostVisitors || std::ranges::any_of(visitors_, &Visitor::keepsUsWaiting); };
    for (std::size_t i = 0; i < kMostTogether && hasPlace(); ++i) {
        Socket socket = door.accept();
        if (!socket)
            return;
        std::string household = householdOf(socket.peerAddress());
        if (visitors_.size() >= kMostVisitors)
            dismissSilent(household);
        Visitor &visitor = visitors_.emplace_back();
        visitor.socket = std::move(socket);
        visitor.household = std::move(household);
        visitor.since = now();
        sockets_.watch(visitor.socket.number(), [this, &visitor] { read(visitor); });
        read(visitor); // most requests are there already
    }
}

// When all places are taken, a connection that neither sends nor reads is closed for the next one: its own household's, where
// there is one.
void FrontDoor::dismissSilent(const std::string &household) {
    auto silent = std::ranges::find_if(visitors_, [&](const Visitor &other) { return other.keepsUsWaiting() && other.household == household; });
    if (silent == visitors_.end())
        silent = std::ranges::find_if(visitors_, &Visitor::keepsUsWaiting);
    end(*silent);
    std::erase(unread_, &*silent);
    visitors_.erase(silent);
}

// A piece at a time, so that others get theirs in between.
void FrontDoor::read(Visitor &visitor) {
    const bool isLong = visitor.request.text().size() > kShort;
    if (visitor.looksWhole || visitor.isOver || (isLong && ++longPieces_ > kMostLongPieces))
        return; // the sockets call again
    std::string piece;
    const Socket::Flow flow = visitor.socket.receive(piece);
    if (flow == Socket::Flow::NothingNow)
        return;
    if (flow != Socket::Flow::Some || visitor.request.text().size() + piece.size() > kLongestRequest)
        return end(visitor);
    visitor.request.add(piece);
    visitor.looksWhole = visitor.request.mayBeWhole();
    if (visitor.looksWhole)
        unread_.push_back(&visitor);
}

// Short texts are read at once. A long one takes as much time as hundreds of them: one in each turn.
void FrontDoor::readWhole() {
    longPieces_ = 0;
    bool isLongDone = false;
    std::erase_if(unread_, [&](Visitor *visitor) {
        if (visitor->request.text().size() > kShort && std::exchange(isLongDone, true))
            return false;
        readWhole(*visitor);
        return true;
    });
}

void FrontDoor::readWhole(Visitor &visitor) {
    visitor.arrival = dispatcher_.read(scrambler_.DecodeStr(visitor.request.text()));
    visitor.looksWhole = visitor.arrival.has_value();
    if (!visitor.looksWhole)
        return ++visitor.misread < kMostMisread ? void() : end(visitor);
    visitor.arrival->from = visitor.socket.peerAddress();
    visitor.arrival->reached = visitor.socket.ownAddress();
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
    readWhole();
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
    if (!waiting_.empty() || !unread_.empty())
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
    std::erase_if(unread_, [](const Visitor *visitor) { return visitor->isOver; });
    std::erase_if(visitors_, [](const Visitor &visitor) { return visitor.isOver; });
}
