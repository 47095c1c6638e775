// QuickHand: whether a press answers what could be read. The second one of a quick hand still means what was asked before,
// until the new question has stood for a moment; a single press counts at once, unless the question has come by itself. The
// table and each scene's windows tell it when they ask something new; that a wait has ended it sees for itself. And a Space
// or Return in the middle of a text is part of the text, whatever has come up over it.
#pragma once

class QuickHand {
public:
    void frame(); // before the presses of this frame are answered
    void asksAnew() { askedAt_ = now(); }
    void interrupt() { pressedAt_ = now(); } // the question has changed by itself: a press may have been on its way to the old one
    bool isMeant() const;                    // the press of this frame answers what is asked

private:
    static double now();
    double askedAt_ = 0, pressedAt_ = -1, wroteAt_ = -1;
    bool isQuick_ = false, writesOn_ = false, waits_ = false;
};
