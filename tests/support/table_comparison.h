// TableComparison: what TableCheck and ResultsCheck need to compare the visible table with the table server.
#pragma once

#include "engine/platform/audio.h"
#include "table/hud/table_hud.h"
#include "table/playing.h"

#include <charconv>
#include <optional>
#include <set>
#include <sstream>

// Counts the sounds that the game plays, by their names. Create it before the game, which loads them.
class SoundCounter : public Audio {
public:
    SoundCounter() : replacement_(*this) {}
    // Returns how many sounds have a name that starts like this, such as "f8pon" for women who say "pon".
    int count(std::string_view start) const {
        return static_cast<int>(std::ranges::count_if(names_, [=](const std::string &name) { return name.starts_with(start); }));
    }
    void clear() { names_.clear(); }

private:
    int play(AudioClip &clip, float, bool) override {
        names_.push_back(clip.name());
        return 0;
    }
    std::vector<std::string> names_;
    ScopedReplacement<Audio> replacement_;
};

class TableComparison {
protected:
    TableComparison(Playing &table, SoundCounter *sounds) : table_(table), server_(table.server), sounds_(sounds) {}

    // --- Texts.

    static std::string difference(std::string_view what, const auto &visible, const auto &expected, int seat = -1) {
        std::ostringstream text;
        text << what << ": " << visible << " instead of " << expected;
        if (seat >= 0)
            text << " at seat " << seat;
        return text.str();
    }
    // Returns the first digits in a text as a number, such as 1 for "rank1", or nothing.
    static std::optional<int> firstDigitsIn(std::string_view text) {
        const std::size_t start = text.find_first_of("0123456789");
        int number = 0;
        if (start == text.npos)
            return {};
        std::from_chars(text.data() + start, text.data() + text.size(), number);
        return number;
    }
    // Returns the number with which a text begins, such as -300, or 0.
    static int toNumber(const std::string &text) { return std::atoi(text.c_str()); }
    static std::string namesOf(const std::set<int> &values) {
        std::string names;
        for (const int value : values)
            names += " " + Tile(value).print();
        return names;
    }

    // --- The score board.

    std::string boardText(int seat, const char *name) const { return table_.hud->players->PlayerInfoPanel[seat]->child(name)->component<Label>()->text(); }
    int boardPlace(int seat) const { return firstDigitsIn(table_.hud->players->PlayerInfoPanel[seat]->child("PlayerRank")->component<Sprite>()->spriteName()).value_or(0); }
    // Seats with more points have better places, and higher rows.
    std::string boardPlaceDifference() const {
        std::set<int> places;
        for (int seat = 0; seat < 4; ++seat) {
            places.insert(boardPlace(seat));
            for (int other = 0; other < 4; ++other) {
                const bool hasMorePoints = toNumber(boardText(seat, "PlayerScore")) > toNumber(boardText(other, "PlayerScore"));
                if (hasMorePoints && boardPlace(seat) > boardPlace(other))
                    return difference("place on the score board", boardPlace(seat), "one before that of a seat with fewer points", seat);
                const auto &rows = table_.hud->players->PlayerInfoPanel;
                if (boardPlace(seat) < boardPlace(other) && rows[seat]->localPosition().y <= rows[other]->localPosition().y)
                    return "the rows of the score board are not in the order of the places";
            }
            const bool isGolden = table_.hud->players->PlayerInfoPanel[seat]->component<Sprite>()->spriteName() == "sheet_row_first";
            const bool leads = boardPlace(seat) == 1 && toNumber(boardText(seat, "PlayerScore")) > 0;
            if (isGolden != leads)
                return difference("row on the score board", isGolden ? "golden" : "normal", leads ? "golden" : "normal", seat);
        }
        return places == std::set{1, 2, 3, 4} ? "" : "two seats have the same place on the score board";
    }

    Playing &table_;
    const Server &server_;
    SoundCounter *sounds_; // nullptr in the random player, which does not count them
};
