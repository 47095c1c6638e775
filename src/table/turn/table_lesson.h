// TableLesson: the tutorial, a hand with a fixed wall in eight steps. Each shows a box and allows only the move that it
// teaches; in every other match everything is allowed.
#pragma once

class Playing;

class TableLesson {
public:
    explicit TableLesson(Playing &table) : table_(table) {}

    int tutorialStep = 0;

    void tutorialSetStep(int step);
    void again() { tutorialSetStep(tutorialStep); } // after a move that it does not allow
    void turnBegins();
    void claimOffered();
    bool handScored(); // true: it has a last word

    // --- What the step allows.
    bool refusesDiscard(int index) const;
    bool refusesPick(int index) const; // of the run's tiles
    bool refusesWay(int way) const;
    bool refusesPass() const;
    bool allowsAdvice() const;
    bool allowsPatterns() const;

    bool tutorialBoxIsOpen() const;
    void tutorialBoxClose();

private:
    bool at(int step) const;
    Playing &table_;
};
