// PageDocument: a web page laid out for a width, as the boxes, texts and pictures that stand on it from top to bottom.
// Scripts do not run. It needs nothing but the fonts: what the page asks for besides its text, it names, and whoever
// fetches that lays the page out once more.
#pragma once

#include "engine/graphics/color.h"
#include "engine/graphics/texture.h"
#include "engine/scene/math.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// What came for the addresses that a page named: its style sheets and pictures.
struct PageSupplies {
    std::map<std::string, std::string> styles;
    std::map<std::string, TextureRef> pictures;
};

class PageDocument {
public:
    static constexpr std::size_t kLongest = 200 << 10; // bytes of a page; a longer one is not laid out
    static constexpr int kDeepest = 300;               // elements within each other
    static constexpr float kScale = 2;                 // canvas units for a page's pixel

    // All places are canvas units from the page's top left, y down.
    struct Area {
        Vec2 place{0}, size{0};
        bool contains(Vec2 point) const { return point.x >= place.x && point.y >= place.y && point.x < place.x + size.x && point.y < place.y + size.y; }
    };
    struct Box : Area { // filled with a colour, or with a picture
        Color color;
        TextureRef picture;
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

    // False: it is too long or too deep, and nothing is shown.
    bool layOut(const std::string &html, std::string_view address, float width, const PageSupplies &supplies);

    bool empty() const { return items.empty() && wantedPictures.empty(); }

    Vec2 size{0};
    Color background = Color::clear(); // the page's own, if it has one
    std::vector<Box> boxes;
    std::vector<Text> texts;
    std::vector<Item> items;
    std::vector<Link> links;
    std::set<std::string> wantedStyles, wantedPictures; // addresses that were not among the supplies

    const Link *linkAt(Vec2 place) const;

    // An address as a page at another one means it; empty when it leads nowhere that a page may lead to.
    static std::string resolve(std::string_view address, std::string_view from);
    static bool isTooDeep(std::string_view html);
};
