// TableInput: what the player's fingers, mouse or keys do at the table. Whichever was used last leads: with a pointer tiles
// are touched, with keys one tile or button has the focus.
//
// Only a press that began on the table itself counts there. Where a touch anywhere will do, the newest one counts. In the
// hand one finger chooses: a thumb that rests beside it neither counts nor stands in its way, and two fingers on the hand
// choose nothing until both are gone.
#pragma once

#include "engine/platform/input.h"
#include "foundation/ui/quick_hand.h"

#include <functional>

class TableInput {
public:
    struct Press {
        long long id = 0;
        int number = 0; // presses are counted; 0: it began somewhere else
        Vec2 place{0};
        bool rests = false; // beside the hand
        bool idle = false;  // it chooses nothing any more, however long it lasts
    };
    // What a press would answer. Any change of it has to be read first.
    struct Question {
        const void *box = nullptr, *window = nullptr;
        bool looks = false, placings = false, locked = false, mayDiscard = false;
        bool showsFocus = false; // for keys
        int turn = 0, offers = 0, choice = 0, picked = 0;
        bool operator==(const Question &) const = default;
    };
    bool keyControl = false; // the keys lead
    bool keyConfirm = false; // a confirm key was pressed in this frame, and nobody has taken it yet

    void frame();
    void asks(const Question &question);
    void interrupt() { hand_.interrupt(); }
    bool isMeant() const { return hand_.isMeant(); }
    // Then, who points at the hand; none: nobody does.
    void findPointing(const std::function<bool(Vec2)> &isOnHand);
    const Press *pointing() const { return pointing_ < presses_.size() ? &presses_[pointing_] : nullptr; }
    void idlePresses(); // those of this moment choose nothing
    bool wasCanceled() const { return canceled_; } // the system has taken a press away in this frame

    const Press *newest() const { return presses_.empty() ? nullptr : &presses_.back(); }
    int pressCount() const { return count_; } // since the beginning

    void beginStep(); // something new is shown: what was pressed before does not lead on from it
    bool goNext();    // one press leads on by one step, however long it is held

private:
    std::vector<Press> presses_; // newest last
    std::size_t pointing_ = 0;
    int count_ = 0, usedUp_ = 0;
    Question question_;
    QuickHand hand_;
    bool canceled_ = false;
};
