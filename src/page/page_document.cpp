#include "page/page_document.h"

#include "page/page_painter.h"

#include <curl/curl.h>
#include <gumbo.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <memory>
#include <memory_resource>

namespace {

// The default look of a page's elements. The page's own styles come on top of it.
constexpr const char *kStyles = R"(
html, body, div, p, h1, h2, h3, h4, h5, h6, ul, ol, dl, dt, dd, pre, blockquote, center, form, hr, address, article, aside,
figure, figcaption, footer, header, main, nav, section, fieldset { display: block }
head, script, style, title, meta, link, base, noscript, template, input, button, select, textarea, iframe, object, video, audio,
canvas, svg { display: none }
body { margin: 12px; color: #3a2418 }
p, ul, ol, dl, pre, blockquote, figure { margin: 12px 0 }
h1 { font-size: 28px; font-weight: bold; margin: 10px 0 }
h2 { font-size: 24px; font-weight: bold; margin: 12px 0 }
h3 { font-size: 20px; font-weight: bold; margin: 12px 0 }
h4, h5, h6 { font-weight: bold; margin: 12px 0 }
b, strong, th { font-weight: bold }
i, em, cite { font-style: italic }
u, ins { text-decoration: underline }
s, strike, del { text-decoration: line-through }
a { color: #a5281c; text-decoration: underline }
small { font-size: 14px }
big { font-size: 20px }
center { text-align: center }
blockquote, dd { margin-left: 32px }
ul, ol { padding-left: 32px }
ul { list-style-type: disc }
ol { list-style-type: decimal }
li { display: list-item }
pre { white-space: pre }
hr { border-top: 1px solid #b98f4a; margin: 12px 0 }
table { display: table; border-collapse: separate; border-spacing: 2px; box-sizing: border-box }
thead { display: table-header-group } tbody { display: table-row-group } tfoot { display: table-footer-group }
tr { display: table-row; vertical-align: inherit }
td, th { display: table-cell; padding: 4px; vertical-align: inherit }
th { text-align: center }
caption { display: table-caption; text-align: center }
col { display: table-column } colgroup { display: table-column-group }
img, br { display: inline-block }
)";

// Parses a page within a fixed memory, because a short page can ask for more elements than a device can hold. The parser
// cannot be told to stop: when the memory is used up, a jump leaves it.
class ParsedPage {
public:
    ParsedPage(const std::string &html, const PagePatience &patience) : patience_(patience), document_(parse(html.c_str())) {}

    bool isTooIntricate() const {
        struct Place {
            const GumboNode *node;
            int depth, tables;
            bool inStyle;
        };
        int rules = 0;
        std::vector<Place> open{{document_, 0, 0, false}};
        while (!open.empty()) {
            const auto [node, depth, tables, inStyle] = open.back();
            open.pop_back();
            if (!node || depth > PageDocument::kDeepest || tables > PageDocument::kDeepestTables)
                return true;
            if (inStyle && (node->type == GUMBO_NODE_TEXT || node->type == GUMBO_NODE_CDATA))
                rules += PageDocument::rulesIn(node->v.text.text);
            const GumboVector children = childrenOf(*node);
            for (unsigned i = 0; i < children.length; ++i) {
                const auto *child = static_cast<const GumboNode *>(children.data[i]);
                open.push_back({child, depth + 1, tables + isElement(*child, GUMBO_TAG_TABLE), inStyle || isElement(*child, GUMBO_TAG_STYLE)});
            }
        }
        return rules > PageDocument::kMostRules;
    }

private:
    static bool isElement(const GumboNode &node, GumboTag tag) { return node.type == GUMBO_NODE_ELEMENT && node.v.element.tag == tag; }
    static GumboVector childrenOf(const GumboNode &node) {
        if (node.type == GUMBO_NODE_DOCUMENT)
            return node.v.document.children;
        return node.type == GUMBO_NODE_ELEMENT || node.type == GUMBO_NODE_TEMPLATE ? node.v.element.children : kGumboEmptyVector;
    }
    static void *allocate(void *page, std::size_t size) {
        auto &self = *static_cast<ParsedPage *>(page);
        if (size > self.room_ || self.patience_.isOver())
            std::longjmp(self.wayOut_, 1);
        self.room_ -= size;
        return self.memory_.allocate(size);
    }
    const GumboNode *parse(const char *html) {
        GumboOptions options = kGumboDefaultOptions;
        options.userdata = this;
        options.allocator = allocate;
        options.deallocator = [](void *, void *) {}; // all of it goes with the page
        return setjmp(wayOut_) != 0 ? nullptr : gumbo_parse_with_options(&options, html, std::strlen(html))->document;
    }

    const PagePatience &patience_;
    std::pmr::monotonic_buffer_resource memory_;
    std::size_t room_ = 32 << 20; // more than twice what the longest page of plain paragraphs needs
    std::jmp_buf wayOut_;
    const GumboNode *document_; // null: the page needs too much memory or time
};

struct FreeUrl {
    void operator()(CURLU *url) const { curl_url_cleanup(url); }
};

std::string partOf(CURLU *url, CURLUPart part) {
    char *text = nullptr;
    if (curl_url_get(url, part, &text, 0) != CURLUE_OK)
        return {};
    std::string kept(text);
    curl_free(text);
    return kept;
}

std::string folderOf(std::string_view address) {
    return std::string(address.substr(0, address.rfind('/') + 1));
}

} // namespace

int PageDocument::rulesIn(std::string_view styles) {
    return static_cast<int>(std::ranges::count_if(styles, [](char sign) { return sign == '{' || sign == ','; }));
}

std::string PageDocument::resolve(std::string_view address, std::string_view from) {
    const std::unique_ptr<CURLU, FreeUrl> url(curl_url());
    const auto take = [&url](std::string_view text) {
        return curl_url_set(url.get(), CURLUPART_URL, std::string(text).c_str(), CURLU_URLENCODE) == CURLUE_OK;
    };
    if (address.empty() || address.front() == '#' || (!from.empty() && !take(from)) || !take(address))
        return {};
    const std::string scheme = partOf(url.get(), CURLUPART_SCHEME), whole = partOf(url.get(), CURLUPART_URL);
    // Only a page that came with the game may lead to files.
    const bool neighbour = scheme == "file" && folderOf(whole).starts_with(folderOf(from)) && !from.empty();
    return scheme == "http" || scheme == "https" || neighbour ? whole : std::string();
}

std::optional<PageDocument> PageDocument::layOut(const PageSource &source, const PagePatience &patience) {
    if (source.html.size() > kLongest || ParsedPage(source.html, patience).isTooIntricate())
        return std::nullopt;
    PageDocument document;
    try {
        PagePainter painter(document, source, patience);
        const litehtml::document::ptr page = readPage(source.html.c_str(), painter, kStyles);
        if (!page || !page->root())
            return std::nullopt;
        page->render(painter.width());
        const litehtml::position all(0, 0, page->width(), page->height());
        page->draw(0, 0, 0, &all);
        painter.collectLinks(*page->root());
        document.size = Vec2(page->width(), page->height()) * kScale;
    } catch (const PagePainter::TooIntricate &) {
        return std::nullopt;
    }
    return document;
}

const PageDocument::Link *PageDocument::linkAt(Vec2 place) const {
    const auto found = std::ranges::find_if(links, [place](const Link &link) {
        return std::ranges::any_of(link.areas, [place](const Area &area) { return area.contains(place); });
    });
    return found == links.end() ? nullptr : &*found;
}
