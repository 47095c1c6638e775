// TableAdvice: the help that a player can ask for, each time at the price of one advice: what the computer player would do
// with the hand, and the patterns that the hand may still become.
#pragma once

#include <optional>

class Playing;
enum class Offer;

class TableAdvice {
public:
    explicit TableAdvice(Playing &table) : table_(table) {}

    bool AISuggestion = false; // shown at every decision while it is on
    bool patternPaid = false;  // for this turn

    int getAdvice() const; // what is left
    bool hasAdvice() const;
    void useAdvice();
    // What the buttons show, and what the keys obey as well. With keys the patterns are free, also for whoever has no advice
    // left; their button is not there then.
    bool offersAdvice() const;
    bool offersPatterns() const;

    bool toggleAISuggestion(int enable); // -1: the other way round, 1: on
    void suggestionEvent();
    void showSuggestion();
    void decided(); // an advice lasts for one decision

    void patternEvent();
    void showPatternSuggestion();
    void hidePatternSuggestion();

private:
    bool isOffered() const;
    bool mustDiscard() const;
    void adviseDiscard();
    std::optional<Offer> markAdvised(); // tints the tiles of the advised action and names its button

    Playing &table_;
    int tile_selected_backup = -1;
};
