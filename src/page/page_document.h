// PageDocument: a laid-out web page, as a list of boxes, texts and pictures with their positions. Scripts do not run. Laying
// out a page fetches nothing: the document lists the missing style sheets and pictures. The caller can fetch them and lay out
// the page again. All functions can run on any thread.
#pragma once

#include "engine/graphics/color.h"
#include "engine/graphics/picture_size.h"
#include "engine/graphics/text_layout.h"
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
    // The files that have been fetched, by address.
    std::map<std::string, std::string> styles;
    std::map<std::string, PictureSize> pictures; // 0 x 0 if the picture cannot be shown
};

// Limits the time that the layout of a page can take. Can be cancelled when nobody needs the page any more.
class PageDeadline {
public:
    explicit PageDeadline(std::chrono::milliseconds time = std::chrono::seconds(5)) : end_(std::chrono::steady_clock::now() + time) {}
    void cancel() { cancelled_ = true; } // from any thread
    bool hasPassed() const { return cancelled_ || std::chrono::steady_clock::now() > end_; }

private:
    std::atomic<bool> cancelled_ = false;
    std::chrono::steady_clock::time_point end_;
};

class PageDocument {
public:
    // Pages beyond these limits are not laid out.
    static constexpr std::size_t kMaxBytes = 200 << 10;
    static constexpr int kMaxDepth = 300;       // of nested elements
    static constexpr int kMaxTableDepth = 8;    // each nested table more than doubles the time
    static constexpr int kMaxStyleRules = 1000; // the library compares each rule with each element

    static constexpr float kScale = 2; // canvas units per pixel of the page

    // Positions are canvas units from the top left of the page, y down.
    struct Area {
        Vec2 position{0}, size{0};
        bool contains(Vec2 point) const {
            return point.x >= position.x && point.y >= position.y && point.x < position.x + size.x && point.y < position.y + size.y;
        }
    };
    struct Box : Area { // a coloured rectangle or a picture
        Color color;
        std::string picture; // address, or empty
    };
    struct Text : Area {
        std::string words;
        float letterSize = 0; // as TextStyle::size
        bool bold = false;
        Typeface typeface = Typeface::Text;
        Color color;
    };
    struct Link {
        std::string address;
        std::vector<Area> areas; // a link that continues on the next line has an area for each line
    };
    struct Item { // a box or a text
        enum { Box, Text } kind;
        std::size_t index; // in `boxes` or `texts`
    };

    // Returns nullopt if the page exceeds the limits or the deadline.
    static std::optional<PageDocument> layOut(const PageSource &source, const PageDeadline &deadline = PageDeadline());

    bool empty() const { return items.empty() && missingPictures.empty(); }

    Vec2 size{0};
    Color background = Color::clear(); // transparent if the page sets none
    std::vector<Box> boxes;
    std::vector<Text> texts;
    std::vector<Item> items; // in drawing order
    std::vector<Link> links;
    std::set<std::string> missingStyles, missingPictures; // addresses that the page uses but PageSource does not contain

    // Returns nullptr if there is no link.
    const Link *linkAt(Vec2 position) const;

    // Returns the address of a page that is a file of the game. The path can contain any characters.
    static std::string addressOfFile(std::string_view path);
    // Returns the full address of a link on the page `base`, or an empty string if the page must not link there.
    static std::string resolve(std::string_view address, std::string_view base);
    // Returns the approximate number of rules in a style sheet, counting one for each selector.
    static int countRules(std::string_view styles);
};
