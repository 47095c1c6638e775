// ReferenceSyanten: calculates the same number as Syanten in a slow but simple way, by a search over the ways to divide the
// hand into groups. Syanten must always return the same result.
#pragma once

#include "rules/rule.h"
#include "rules/tile.h"

#include <array>
#include <vector>

class ReferenceSyanten {
public:
    static int count(const std::vector<Tile> &hand, const std::array<int, 34> &unseen, const Rule &rule);

private:
    void init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype);
    int count34() const;
    void scanChiitoiKokushi(const Rule &rule);
    void scanNiguniguKokushiBuda();
    void removeJihai(int nc);
    void scanNormal(int init_mentsu); // sets and a pair; `init_mentsu` is the number of melds
    // Divides the number tiles from `kind` on into groups. Each of the functions below handles a kind by its number of tiles.
    void search(int kind);
    void searchSingle(int kind);
    void searchPair(int kind);
    void searchTriplet(int kind);
    void searchFour(int kind);
    enum class Group { Single, Pair, Triplet, Run, Adjacent, Gapped }; // Gapped: such as 1 and 3
    template <class Search>
    void withGroup(Group group, int kind, Search continueSearch);
    void withGroup(Group group, int kind, int nextKind); // continues with search(nextKind)
    void updateResult();
    int bestGroupProgress() const;
    int sixteenUnrelated() const;
    int thirteenWithMeld();

    // Returns the copies of the kind that is `steps` ranks higher, or 0 if the suit ends before it.
    int copiesAbove(int kind, int steps) const { return kind % 9 + steps < 9 ? copies_[kind + steps] : 0; }

    int min_syanten = 8;
    MJ_TYPE mj_type_ = MJ_TYPE::Korvane;
    int maxHand_ = 14;
    std::array<int, 34> copies_{}, unseen_{}; // by kind: tiles in the hand, and tiles that the seat has not seen
    int sets_ = 0, partialSets_ = 0, pairs_ = 0; // found so far; a partial set lacks one tile of a run
    int completeHonourKinds_ = 0; // honours of which the hand holds all four copies; one less if a discard comes next
    // Bit masks: kinds of which the hand holds all four copies, and kinds with a tile outside of all groups. Bit 27 stands for
    // the honours.
    unsigned completeKinds_ = 0, singleKinds_ = 0;
};
