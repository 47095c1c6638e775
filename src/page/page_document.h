// PageDocument: a web page laid out for a width, as the boxes, texts and pictures that stand on it from top to bottom.
// Scripts do not run. It fetches nothing: it names the styles and pictures that the page asks for, and whoever fetches them
// lays the page out again with them. Any thread may do it.
#pragma once

#include "engine/graphics/color.h"
#include "engine/graphics/picture_extent.h"
#include "engine/scene/math.h"

#include <atomic>
#include <chrono>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

struct PageSource {
    std::string html, address, language;
    float width = 0; // canvas units
    // What was fetched, by its address.
    std::map<std::string, std::string> styles;
    std::map<std::string, PictureExtent> pictures; // 0 x 0: there is none
};

// How long the layout of a page may take; whoever no longer wants the page ends it earlier.
class PagePatience {
public:
    explicit PagePatience(std::chrono::milliseconds time = std::chrono::seconds(5)) : end_(std::chrono::steady_clock::now() + time) {}
    void lose() { lost_ = true; } // from any thread
    bool isOver() const { return lost_ || std::chrono::steady_clock::now() > end_; }

private:
    std::atomic<bool> lost_ = false;
    std::chrono::steady_clock::time_point end_;
};

class PageDocument {
public:
    static constexpr std::size_t kLongest = 200 << 10; // bytes of a page; a longer one is not laid out
    static constexpr int kDeepest = 300;               // elements within each other
    static constexpr int kDeepestTables = 8;           // each one more than doubles the time
    static constexpr int kMostRules = 1000;            // of style: each is tried on each element
    static constexpr float kScale = 2;                 // canvas units for a page's pixel

    // All places are canvas units from the page's top left, y down.
    struct Area {
        Vec2 place{0}, size{0};
        bool contains(Vec2 point) const { return point.x >= place.x && point.y >= place.y && point.x < place.x + size.x && point.y < place.y + size.y; }
    };
    struct Box : Area { // filled with a colour, or with a picture
        Color color;
        std::string picture; // its address
    };
    struct Text : Area {
        std::string words;
        float letterSize = 0; // from one line to the next
        bool bold = false;
        Color color;
    };
    struct Link {
        std::string address;
        std::vector<Area> areas; // one for each line that it runs through
    };
    struct Item { // in the order in which they cover each other
        enum { Filled, Written } kind;
        std::size_t index;
    };

    // None: it is too long, too deep or too intricate.
    static std::optional<PageDocument> layOut(const PageSource &source, const PagePatience &patience = PagePatience());

    bool empty() const { return items.empty() && wantedPictures.empty(); }

    Vec2 size{0};
    Color background = Color::clear(); // the page's own, if it has one
    std::vector<Box> boxes;
    std::vector<Text> texts;
    std::vector<Item> items;
    std::vector<Link> links;
    std::set<std::string> wantedStyles, wantedPictures; // addresses that were not among the supplies

    const Link *linkAt(Vec2 place) const;

    // The full address of a link on a page; empty when a page may not lead there.
    static std::string resolve(std::string_view address, std::string_view from);
    static int rulesIn(std::string_view styles); // one for each selector
};
