// ServiceStub: the common part of the stubs that replace external services, such as advertisements, on devices without them.
// Tests use the same stubs: they plan the outcomes of the next calls and observe the calls. A stub never runs a callback inside
// the call that received it, just like a real service.
#pragma once

#include "base/replaceable.h"

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

enum class Outcome { Succeeds,
                     Fails,
                     SucceedsLate,
                     ClosedEarly,
                     NeverReplies }; // ClosedEarly: the player has closed the service's screen

// The outcomes of the next calls of one kind, and the outcome of all calls after them.
struct PlannedOutcomes {
    std::deque<Outcome> next;
    Outcome afterwards;

    Outcome take() {
        if (next.empty())
            return afterwards;
        const Outcome outcome = next.front();
        next.pop_front();
        return outcome;
    }
};

class ServiceStub {
public:
    static constexpr double kLateSeconds = 10;

    std::function<void(std::string_view call)> onCall; // for tests: receives a description of each call

protected:
    void notifyOfCall(const std::string &call) const {
        if (onCall)
            onCall(call);
    }
    // Runs the callback in the next frame, after kLateSeconds (SucceedsLate) or never (NeverReplies).
    static void replyLater(Outcome outcome, std::function<void()> callback);
};
