#include "page/page_document.h"

#include "page/page_document_builder.h"

#include <curl/curl.h>
#include <gumbo.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <memory>
#include <memory_resource>

namespace {

// The default style sheet. The styles of a page override it.
constexpr const char *kDefaultStyles = R"(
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

// Parses a page to check whether it exceeds the limits. The memory for this is limited, because even a short page can contain
// more elements than fit into a device's memory. As the parser has no way to stop, longjmp leaves it when the memory is used
// up.
class ParsedPage {
public:
    ParsedPage(const std::string &html, const PageDeadline &deadline) : deadline_(deadline), document_(parse(html.c_str())) {}

    // Returns whether the layout library would need too long for the page. This looks at all elements without recursion,
    // because they can be nested so deeply that the stack would overflow.
    bool exceedsLimits() const {
        struct Entry {
            const GumboNode *node;
            int depth, tableDepth;
            bool isInStyle;
        };
        int rules = 0;
        std::vector<Entry> pending{{document_, 0, 0, false}};
        while (!pending.empty()) {
            const auto [node, depth, tableDepth, isInStyle] = pending.back();
            pending.pop_back();
            if (!node || depth > PageDocument::kMaxDepth || tableDepth > PageDocument::kMaxTableDepth)
                return true;
            if (isInStyle && (node->type == GUMBO_NODE_TEXT || node->type == GUMBO_NODE_CDATA))
                rules += PageDocument::countRules(node->v.text.text);
            const GumboVector children = childrenOf(*node);
            for (unsigned i = 0; i < children.length; ++i) {
                const auto *child = static_cast<const GumboNode *>(children.data[i]);
                const bool isTable = isElement(*child, GUMBO_TAG_TABLE), isStyle = isElement(*child, GUMBO_TAG_STYLE);
                pending.push_back({child, depth + 1, tableDepth + isTable, isInStyle || isStyle});
            }
        }
        return rules > PageDocument::kMaxStyleRules;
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
        if (size > self.freeBytes_ || self.deadline_.hasPassed())
            std::longjmp(self.outOfMemory_, 1);
        self.freeBytes_ -= size;
        return self.memory_.allocate(size);
    }
    const GumboNode *parse(const char *html) {
        GumboOptions options = kGumboDefaultOptions;
        options.userdata = this;
        options.allocator = allocate;
        options.deallocator = [](void *, void *) {}; // memory_ frees everything at once
        return setjmp(outOfMemory_) != 0 ? nullptr : gumbo_parse_with_options(&options, html, std::strlen(html))->document;
    }

    const PageDeadline &deadline_;
    std::pmr::monotonic_buffer_resource memory_;
    std::size_t freeBytes_ = 32 << 20; // more than twice what the longest allowed page of plain paragraphs needs
    std::jmp_buf outOfMemory_;
    const GumboNode *document_; // nullptr if the page needs too much memory or time
};

struct FreeUrl {
    void operator()(CURLU *url) const { curl_url_cleanup(url); }
};

// Returns an empty string if the address has no such part.
std::string partOf(CURLU *url, CURLUPart part) {
    char *text = nullptr;
    if (curl_url_get(url, part, &text, 0) != CURLUE_OK)
        return {};
    std::string result(text);
    curl_free(text);
    return result;
}

std::string folderOf(std::string_view address) {
    return std::string(address.substr(0, address.rfind('/') + 1));
}

} // namespace

int PageDocument::countRules(std::string_view styles) {
    return static_cast<int>(std::ranges::count_if(styles, [](char character) { return character == '{' || character == ','; }));
}

std::string PageDocument::addressOfFile(std::string_view path) {
    std::string address = "file://";
    for (const char character : path) {
        const std::unique_ptr<char, decltype(&curl_free)> encoded(curl_easy_escape(nullptr, &character, 1), &curl_free);
        address += character == '/' ? "/" : encoded.get();
    }
    return address;
}

// Returns the full address of a link on the page `base`. Returns an empty string if the link leads to a place on the same page,
// or if the page must not link there.
std::string PageDocument::resolve(std::string_view address, std::string_view base) {
    const std::unique_ptr<CURLU, FreeUrl> url(curl_url());
    const auto apply = [&url](std::string_view text) {
        return curl_url_set(url.get(), CURLUPART_URL, std::string(text).c_str(), CURLU_URLENCODE) == CURLUE_OK;
    };
    // The library completes a relative address with the one that was applied before.
    if (address.empty() || address.front() == '#' || (!base.empty() && !apply(base)) || !apply(address))
        return {};
    const std::string scheme = partOf(url.get(), CURLUPART_SCHEME), fullAddress = partOf(url.get(), CURLUPART_URL);
    // A page from the web must not link to files of this device. A page that is itself a file may link to those in its folder.
    const bool isInFolderOfPage = !base.empty() && folderOf(fullAddress).starts_with(folderOf(base));
    const bool isAllowed = scheme == "http" || scheme == "https" || (scheme == "file" && isInFolderOfPage);
    return isAllowed ? fullAddress : std::string();
}

// Lays out a page with the library litehtml. The library believes that it draws the page, but the builder collects what it
// draws in the document. Returns nullopt if the page needs too much time or memory.
std::optional<PageDocument> PageDocument::layOut(const PageSource &source, const PageDeadline &deadline) {
    if (source.html.size() > kMaxBytes || ParsedPage(source.html, deadline).exceedsLimits())
        return std::nullopt;
    PageDocument document;
    try {
        PageDocumentBuilder builder(document, source, deadline);
        const litehtml::document::ptr page = parsePage(source.html.c_str(), builder, kDefaultStyles);
        if (!page || !page->root())
            return std::nullopt;
        page->render(builder.width());
        const litehtml::position wholePage(0, 0, page->width(), page->height());
        page->draw(0, 0, 0, &wholePage);
        builder.collectLinks(*page->root());
        document.size = Vec2(page->width(), page->height()) * kScale;
    } catch (const PageDocumentBuilder::LimitExceeded &) {
        return std::nullopt;
    }
    return document;
}

const PageDocument::Link *PageDocument::linkAt(Vec2 position) const {
    const auto found = std::ranges::find_if(links, [position](const Link &link) {
        return std::ranges::any_of(link.areas, [position](const Area &area) { return area.contains(position); });
    });
    return found == links.end() ? nullptr : &*found;
}
