#include "settings/page/page_view.h"

#include "base/files.h"
#include "engine/graphics/fonts.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/widget_system.h"

#include <curl/curl.h>

#include <algorithm>

SCENE_CLASS(PageView)

namespace {

constexpr std::string_view kFile = "file://";
constexpr std::size_t kMostSupplies = 40, kLargestSupply = 2 << 20;
constexpr double kPatience = 15;
constexpr float kStep = 240; // units that a key scrolls
constexpr Color kInk{0.647f, 0.157f, 0.11f, 1};

WebCallRef ask(const std::string &address, std::size_t limit) {
    return Network::current().fetch({.address = address, .timeout = kPatience, .limit = limit});
}

bool wentWell(const WebReply &reply) {
    return reply.error.empty() && reply.status < 400;
}

std::optional<std::string> readFile(std::string_view address) {
    const std::string path(address.substr(kFile.size()));
    int length = 0;
    const std::unique_ptr<char, decltype(&curl_free)> plain(curl_easy_unescape(nullptr, path.c_str(), static_cast<int>(path.size()), &length), &curl_free);
    return Files::current().read({plain.get(), static_cast<std::size_t>(length)});
}

TextureRef textureOf(std::string_view file) {
    std::optional<Picture> picture = Picture::decode(file);
    return picture ? Renderer::current().createTexture(*picture) : nullptr;
}

} // namespace

void PageView::onCreate() {
    setPivot({0.5f, 1});
    if (!component<BoxCollider>())
        object().add<BoxCollider>();
}

void PageView::onDisable() {
    Widget::onDisable();
    ++turn_; // its tasks have ended with it
    if (state_ == State::Loading)
        state_ = State::Failed;
}

// --- Pages and their history.

void PageView::open(const std::string &address) {
    visited_.resize(visited_.empty() ? 0 : step_ + 1);
    visited_.push_back(address);
    step_ = visited_.size() - 1;
    load(address);
}

void PageView::clear() {
    ++turn_;
    visited_.clear();
    step_ = 0;
    address_.clear();
    supplies_ = {};
    show("");
    state_ = State::Empty;
}

void PageView::goBack() {
    if (canGoBack())
        load(visited_[--step_]);
}

void PageView::goForward() {
    if (canGoForward())
        load(visited_[++step_]);
}

void PageView::load(const std::string &address) {
    ++turn_;
    address_ = address;
    supplies_ = {};
    state_ = State::Loading;
    start(fetchPage(address));
}

Task PageView::fetchPage(std::string address) {
    const std::uint32_t turn = turn_;
    std::optional<std::string> html;
    if (address.starts_with(kFile)) {
        html = readFile(address);
    } else {
        const WebCallRef call = ask(address, PageDocument::kLongest);
        const auto done = [call] { return call->done(); }; // named: GCC 12 destroys what an awaited lambda holds twice
        co_await until(done);
        if (wentWell(call->reply()))
            html = call->reply().body;
    }
    if (turn != turn_)
        co_return;
    if (!html) {
        finish(State::Failed);
        co_return;
    }
    show(*html);
    finish(page_.empty() ? State::Failed : State::Shown);
    start(fetchSupplies());
}

// Style sheets may name pictures: what is still wanted after one round is fetched in the next.
Task PageView::fetchSupplies() {
    constexpr int kRounds = 3;
    const std::uint32_t turn = turn_;
    std::size_t asked = 0;
    for (int round = 0; round < kRounds; ++round) {
        std::vector<std::pair<std::string, WebCallRef>> styles, pictures;
        bool came = false;
        const auto want = [&](const std::set<std::string> &addresses, auto &calls, auto keep) {
            for (const std::string &address : addresses)
                if (address.starts_with(kFile)) {
                    const auto file = readFile(address);
                    keep(address, file.value_or(""));
                    came = true;
                } else if (asked++ < kMostSupplies) {
                    calls.emplace_back(address, ask(address, kLargestSupply));
                }
        };
        const auto keepStyle = [this](const std::string &address, const std::string &text) { supplies_.styles[address] = text; };
        const auto keepPicture = [this](const std::string &address, const std::string &file) { supplies_.pictures[address] = textureOf(file); };
        want(page_.wantedStyles, styles, keepStyle);
        want(page_.wantedPictures, pictures, keepPicture);
        const auto take = [](auto &calls, auto keep) {
            for (const auto &[address, call] : calls)
                keep(address, wentWell(call->reply()) ? call->reply().body : std::string());
        };
        const auto allDone = [&styles, &pictures] {
            const auto done = [](const auto &each) { return each.second->done(); };
            return std::ranges::all_of(styles, done) && std::ranges::all_of(pictures, done);
        };
        came |= !styles.empty() || !pictures.empty();
        if (!came)
            co_return;
        co_await until(allDone);
        if (turn != turn_)
            co_return;
        take(styles, keepStyle);
        take(pictures, keepPicture);
        layOut();
    }
}

void PageView::show(const std::string &html) {
    html_ = html;
    focused_ = -1;
    layOut();
    if (ScrollView *view = window())
        view->setDragAmount(Vec2(0));
}

void PageView::layOut() {
    page_.layOut(html_, address_, width(), supplies_);
    focused_ = std::min(focused_, static_cast<int>(page_.links.size()) - 1);
    setHeight(page_.size.y);
    Widget::changed();
}

void PageView::finish(State state) {
    state_ = state;
    changed();
}

// --- Links.

void PageView::follow(const PageDocument::Link &link) {
    open(std::string(link.address)); // a page's links go with it
}

void PageView::onClick() {
    const WidgetSystem *widgets = WidgetSystem::current();
    if (!widgets)
        return;
    const Vec2 local = Vec2(glm::inverse(object().worldMatrix()) * Vec4(widgets->pointerPlace(), 0, 1));
    if (const PageDocument::Link *link = page_.linkAt({local.x - low().x, high().y - local.y}))
        follow(*link);
}

ScrollView *PageView::window() const {
    return ScrollView::above(object());
}

PageDocument::Area PageView::shownArea() const {
    const ScrollView *view = window();
    if (!view)
        return {Vec2(0), size()};
    const Vec2 place = Vec2(object().localPosition()), topLeft(view->panel()->clipLow().x, view->panel()->clipHigh().y);
    return {{topLeft.x - place.x - low().x, high().y + place.y - topLeft.y}, view->panel()->viewSize()};
}

bool PageView::focusNext(int by) {
    const PageDocument::Area shown = shownArea();
    const auto isShown = [&](const PageDocument::Link &link) {
        const PageDocument::Area &area = link.areas.front();
        return area.place.y >= shown.place.y && area.place.y + area.size.y <= shown.place.y + shown.size.y;
    };
    const int count = static_cast<int>(page_.links.size());
    const bool keeps = focused_ >= 0 && isShown(page_.links[static_cast<std::size_t>(focused_)]);
    for (int next = keeps ? focused_ + by : by > 0 ? 0 : count - 1; next >= 0 && next < count; next += by)
        if (isShown(page_.links[static_cast<std::size_t>(next)])) {
            focused_ = next;
            Widget::changed();
            return true;
        }
    return false;
}

bool PageView::InputHandle(KeyCode key) {
    if (key == KeyCode::KeypadEnter && focused_ >= 0) {
        follow(page_.links[static_cast<std::size_t>(focused_)]);
        return true;
    }
    const int by = key == KeyCode::DownArrow ? 1 : key == KeyCode::UpArrow ? -1 : 0;
    ScrollView *view = window();
    if (by == 0 || !view)
        return false;
    if (focusNext(by))
        return true;
    const float before = view->dragAmount().y;
    if (!view->canScroll() || before == (by > 0 ? 1.0f : 0.0f))
        return false;
    view->moveBy({0, kStep * static_cast<float>(by)});
    view->restrict(true);
    return true;
}

Vec3 PageView::focusPlace() const {
    const ScrollView *view = window();
    if (focused_ < 0)
        return view ? view->panel()->object().position() : object().position();
    const PageDocument::Area &area = page_.links[static_cast<std::size_t>(focused_)].areas.front();
    return Vec3(object().worldMatrix() * Vec4(low().x + area.place.x + area.size.x / 2, high().y - area.place.y - area.size.y / 2, 0, 1));
}

// --- Drawing.

void PageView::build(std::vector<WidgetQuad> &quads) {
    for (const PageDocument::Item &item : page_.items)
        if (item.kind == PageDocument::Item::Filled)
            buildBox(page_.boxes[item.index], quads);
        else
            buildText(page_.texts[item.index], quads);
    if (focused_ < 0)
        return;
    constexpr float kFrame = 4;
    for (const PageDocument::Area &area : page_.links[static_cast<std::size_t>(focused_)].areas)
        for (const float edge : {-kFrame, area.size.y})
            buildBox({{area.place + Vec2(0, edge), {area.size.x, kFrame}}, kInk, nullptr}, quads);
}

void PageView::buildBox(const PageDocument::Box &box, std::vector<WidgetQuad> &quads) const {
    const Vec2 topLeft(low().x + box.place.x, high().y - box.place.y);
    quads.push_back(WidgetQuad::rectangle(box.picture.get(), topLeft - Vec2(0, box.size.y), topLeft + Vec2(box.size.x, 0), {0, 0, 1, 1}, box.color));
}

void PageView::buildText(const PageDocument::Text &text, std::vector<WidgetQuad> &quads) {
    TextStyle style;
    style.size = text.letterSize;
    style.bold = text.bold;
    style.color = text.color;
    style.markup = false;
    Fonts &fonts = Fonts::current();
    fonts.layOut(text.words, style, {}, layout_);
    const WidgetSystem *system = WidgetSystem::current();
    const Vec2 corner(low().x + text.place.x, high().y - text.place.y);
    for (const PlacedGlyph &glyph : fonts.draw(layout_, style, system ? system->density() : 1)) {
        const Vec2 topLeft(corner.x + glyph.topLeft.x, corner.y - glyph.topLeft.y);
        quads.push_back(WidgetQuad::rectangle(glyph.texture, topLeft - Vec2(0, glyph.size.y), topLeft + Vec2(glyph.size.x, 0), glyph.uv, glyph.color));
    }
}
