#include "settings/page/page_document.h"

#include "settings/page/page_painter.h"

#include <curl/curl.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <memory>

namespace {

// How the elements of a page look that says nothing else.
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
img { display: inline-block }
)";

std::string lowerCase(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
    return lower;
}

// Elements that hold nothing, and those that the next one of their kind ends.
bool endsByItself(std::string_view element) {
    constexpr std::array kNames = {"area", "base", "br", "col", "dd", "dt", "hr", "img", "input", "li", "link", "meta", "option", "p", "source",
                                   "tbody", "td", "tfoot", "th", "thead", "tr", "wbr"};
    return std::ranges::find(kNames, element) != kNames.end();
}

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

bool PageDocument::isTooIntricate(std::string_view html) {
    std::vector<std::string> open;
    int rules = 0;
    for (std::size_t at = html.find('<'); at != std::string_view::npos; at = html.find('<', at)) {
        ++at;
        const bool ends = at < html.size() && html[at] == '/';
        const std::size_t first = at + (ends ? 1 : 0);
        std::size_t last = first;
        while (last < html.size() && std::isalnum(static_cast<unsigned char>(html[last])))
            ++last;
        const std::string element = lowerCase(html.substr(first, last - first));
        if (element.empty() || endsByItself(element))
            continue;
        if (ends) {
            if (const auto begun = std::find(open.rbegin(), open.rend(), element); begun != open.rend())
                open.erase(std::prev(begun.base()), open.end());
        } else if (element == "script" || element == "style") {
            at = std::min(html.find("</" + element, last), html.size()); // what looks like elements there is none
            rules += element == "style" ? rulesIn(html.substr(last, at - last)) : 0;
        } else if (open.push_back(element); open.size() > static_cast<std::size_t>(kDeepest) ||
                                            (element == "table" && std::ranges::count(open, element) > kDeepestTables)) {
            return true;
        }
    }
    return rules > kMostRules;
}

std::string PageDocument::resolve(std::string_view address, std::string_view from) {
    const std::unique_ptr<CURLU, FreeUrl> url(curl_url());
    const auto take = [&url](std::string_view text) {
        return curl_url_set(url.get(), CURLUPART_URL, std::string(text).c_str(), CURLU_URLENCODE) == CURLUE_OK;
    };
    if (address.empty() || address.front() == '#' || (!from.empty() && !take(from)) || !take(address))
        return {};
    const std::string scheme = partOf(url.get(), CURLUPART_SCHEME), whole = partOf(url.get(), CURLUPART_URL);
    // A page that came with the game leads to its neighbours; one from outside never to a file.
    const bool neighbour = scheme == "file" && folderOf(whole).starts_with(folderOf(from)) && !from.empty();
    return scheme == "http" || scheme == "https" || neighbour ? whole : std::string();
}

std::optional<PageDocument> PageDocument::layOut(const PageSource &source, const PagePatience &patience) {
    if (source.html.size() > kLongest || isTooIntricate(source.html))
        return std::nullopt;
    PageDocument document;
    try {
        PagePainter painter(document, source, patience);
        litehtml::context context;
        context.load_master_stylesheet(kStyles);
        const litehtml::document::ptr page = litehtml::document::createFromUTF8(source.html.c_str(), &painter, &context);
        if (!page || !page->root())
            return std::nullopt;
        page->render(painter.width());
        page->draw(0, 0, 0, nullptr);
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
