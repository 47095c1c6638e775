// VisibilityCheck: reports texts, controls and pictures in lists that are cut off or partly covered although nothing moves, and texts that
// have shrunk to less than half of their size.
#pragma once

#include "engine/graphics/fonts.h"
#include "engine/platform/resources.h"
#include "engine/widgets/backdrop.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "engine/widgets/popup_list.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/sprite.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/widget_system.h"
#include "tools/random_player/anomaly_log.h"

#include <algorithm>
#include <cmath>
#include <map>

class VisibilityCheck {
public:
    // Reports the faults that three calls in a row have found at the same position. Some frames should lie between the calls.
    void check(const World &world, AnomalyLog &log, const std::string &place) {
        const Faults previousFaults = std::exchange(faults_, {});
        if (!PopupList::opened())
            findFaults(world);
        for (auto &[fault, calls] : faults_) {
            const auto previous = previousFaults.find(fault);
            calls = previous == previousFaults.end() ? 1 : previous->second + 1;
            if (calls == 3)
                log.report(fault.first, fault.second, place);
        }
    }

private:
    using Faults = std::map<std::pair<std::string, std::string>, int>; // the kind and what is affected; how many calls in a row found it
    // A text, or the picture of a control.
    struct VisibleItem {
        std::string description;
        const SceneObject *control = nullptr;
        std::vector<Rect> parts{}; // letters or opaque parts of the picture, on the canvas; without those that something covers
        std::size_t minParts = 0;  // fewer are a fault, unless something covers all of them
        std::string cover{};       // the last picture that covers a part
    };
    static constexpr float kTolerance = 4; // in canvas units

    // Looks at all widgets from back to front.
    void findFaults(const World &world) {
        order_.refresh(world);
        order_.updateClips();
        order_.updateAlphas();
        items_.clear();
        const Vec2 halfScreen = WidgetSystem::current()->canvasSize() / 2.f;
        const Rect screen{-halfScreen, halfScreen};
        for (const int index : order_.drawOrder()) {
            const WidgetOrder::Item &item = order_.items()[index];
            if (item.alpha < 0.9f)
                continue;
            const Rect view = order_.groupOf(item).clip.intersection(screen);
            if (auto *label = dynamic_cast<Label *>(item.widget)) {
                addText(*label, view);
            } else if (hidesEverythingBehind(*item.widget, screen)) {
                items_.clear();
                faults_.clear();
            } else if (const auto *sprite = dynamic_cast<const Sprite *>(item.widget)) {
                coverItems(*sprite, view);
                // Elsewhere, pictures may be cut off on purpose, by the edge of the screen or by a panel around a part of them.
                if (isControl(sprite->object()) || ScrollView::above(sprite->object()))
                    addPicture(*sprite, view);
            }
        }
        for (const VisibleItem &item : items_)
            if (!item.parts.empty() && item.parts.size() < item.minParts)
                addFault("partly covered", item.description + " by " + item.cover);
    }
    // A backdrop shows everything behind a window out of focus.
    static bool hidesEverythingBehind(const Widget &widget, const Rect &screen) {
        const bool isPhotograph = dynamic_cast<const TextureWidget *>(&widget);
        return dynamic_cast<const Backdrop *>(&widget) || (isPhotograph && areaOf(widget).grownBy(1).intersection(screen) == screen);
    }
    void addFault(const std::string &kind, const std::string &description) { faults_[{kind, description}] = 0; }

    void addText(Label &label, const Rect &view) {
        VisibleItem text{.description = describe(label, '"' + label.text() + '"')};
        TextStyle style; // without effects
        style.font = label.font();
        style.bold = label.bold();
        const Vec2 origin = label.textOrigin();
        for (const PlacedGlyph &glyph : Fonts::current().renderGlyphs(label.layout(), style, 1)) {
            const Vec2 topLeft = origin + glyph.topLeft * Vec2(1, -1);
            text.parts.push_back(onCanvas(label.object(), topLeft, topLeft + glyph.size * Vec2(1, -1)));
        }
        text.minParts = text.parts.size();
        if (!isInFullView(text, view, ScrollView::above(label.object())))
            return;
        if (label.layout().letterSize < label.fontSize() / 2)
            addFault("less than half as large as intended", text.description);
        for (const VisibleItem &other : items_) {
            const bool isCaption = other.control && label.object().isInTreeOf(*other.control);
            const auto liesOnOther = [&](const Rect &letter) {
                return std::ranges::any_of(other.parts, [&](const Rect &below) { return letter.overlaps(below.grownBy(-kTolerance)); });
            };
            if (!isCaption && std::ranges::any_of(text.parts, liesOnOther))
                addFault("a text lies on something else", text.description + " on " + other.description);
        }
        items_.push_back(std::move(text));
    }

    static bool isControl(const SceneObject &object) {
        return object.component<Button>() || object.component<Slider>() || object.component<ScrollBar>() || object.component<PopupList>() || object.component<TextInput>();
    }
    void addPicture(const Sprite &sprite, const Rect &view) {
        const SceneObject &object = sprite.object();
        VisibleItem picture{.description = describe(sprite, sprite.spriteName()), .control = &object};
        constexpr int kPartsPerSide = 8;
        for (int i = 0; i < kPartsPerSide * kPartsPerSide; ++i) {
            const Vec2 low = Vec2(i % kPartsPerSide, i / kPartsPerSide) / static_cast<float>(kPartsPerSide), high = low + 1.f / kPartsPerSide;
            if (isOpaqueAt(sprite, (low + high) / 2.f))
                picture.parts.push_back(onCanvas(object, glm::mix(sprite.low(), sprite.high(), low), glm::mix(sprite.low(), sprite.high(), high)));
        }
        picture.minParts = picture.parts.size() * 2 / 3; // a badge or the focus pointer may lie on the rest
        if (isInFullView(picture, view, ScrollView::above(object)) && isControl(object))
            items_.push_back(std::move(picture));
    }

    // Returns whether players see the whole item and would not scroll it first. Reports an item that is cut off where they cannot scroll.
    bool isInFullView(const VisibleItem &item, const Rect &view, const ScrollView *list) {
        if (item.parts.empty())
            return false;
        Rect area = item.parts.front();
        for (const Rect &part : item.parts)
            area = {glm::min(area.low, part.low), glm::max(area.high, part.high)};
        if (!area.overlaps(view))
            return false;
        const Vec2 hidden = area.size() - area.intersection(view).size();
        const Vec2 unreachable = list && list->canScroll() ? hidden - list->alongAxis(hidden) : hidden;
        if (std::max(unreachable.x, unreachable.y) > kTolerance)
            addFault("cut off", item.description);
        const Rect readingArea = list ? withoutScrollableEdges(view, *list) : view;
        return readingArea.grownBy(kTolerance).intersection(area) == area;
    }
    // Returns the view of a list without the edges from which the player can scroll its content towards the middle.
    static Rect withoutScrollableEdges(const Rect &view, const ScrollView &list) {
        const Rect bounds = list.bounds().value_or(Rect{}), content = onCanvas(list.object(), bounds.low, bounds.high);
        const auto edge = [&](Vec2 hiddenLength) { return list.alongAxis(glm::clamp(hiddenLength, 0.f, 40.f)); };
        return {view.low + edge(view.low - content.low), view.high - edge(content.high - view.high)};
    }

    // Removes the parts of all items that an opaque part of the sprite covers.
    void coverItems(const Sprite &sprite, const Rect &view) {
        const Rect area = areaOf(sprite), visibleArea = area.intersection(view);
        const auto isCovered = [&](const Rect &part) {
            constexpr Vec2 kPoints[] = {Vec2(0.5f), Vec2(0.2f), Vec2(0.8f), Vec2(0.2f, 0.8f), Vec2(0.8f, 0.2f)}; // its middle and near its corners
            return std::ranges::any_of(kPoints, [&](Vec2 fraction) {
                const Vec2 point = glm::mix(part.low, part.high, fraction);
                return visibleArea.contains(point) && isOpaqueAt(sprite, (point - area.low) / area.size());
            });
        };
        for (VisibleItem &item : items_) {
            const bool isPartOfControl = item.control && sprite.object().isInTreeOf(*item.control);
            if (!isPartOfControl && std::erase_if(item.parts, isCovered) > 0)
                item.cover = describe(sprite, sprite.spriteName());
        }
    }
    // The position is a fraction of the sprite's size, from the bottom left.
    static bool isOpaqueAt(const Sprite &sprite, Vec2 position) {
        static std::map<std::string, std::optional<Atlas::File>> files; // without a screen, the game does not load the pixels
        const auto [file, isNew] = files.try_emplace(sprite.atlasName());
        if (const auto path = isNew ? Resources::current().find("atlas/" + sprite.atlasName(), {".atlas"}) : std::nullopt)
            file->second = Atlas::loadFile(*path);
        const AtlasSprite *picture = sprite.atlas() ? sprite.atlas()->find(sprite.spriteName()) : nullptr;
        if (!file->second || !picture)
            return false;
        // The borders of a sprite keep their size. What lies between them is stretched, and looks the same everywhere.
        const auto inPicture = [](float fraction, float length, float pixels, float firstBorder, float lastBorder) {
            const float fromStart = fraction * length, fromEnd = length - fromStart;
            if (firstBorder + lastBorder == 0)
                return fraction;
            return fromStart < firstBorder ? fromStart / pixels : fromEnd < lastBorder ? 1 - fromEnd / pixels
                                                                                       : 0.5f;
        };
        const Vec4 border = picture->border; // left, right, top, bottom
        const Vec2 part{inPicture(position.x, sprite.width(), picture->size.x, border.x, border.y),
                        inPicture(1 - position.y, sprite.height(), picture->size.y, border.z, border.w)};
        const Picture &pixels = file->second->picture;
        const Vec2 uv = Vec2(picture->uv.x, picture->uv.y) + part * Vec2(picture->uv.z, picture->uv.w);
        const Vec2 pixel = uv * Vec2(pixels.width - 1, pixels.height - 1);
        return pixels.pixels[(static_cast<std::size_t>(pixel.y) * pixels.width + static_cast<std::size_t>(pixel.x)) * 4 + 3] > 200;
    }

    static Rect onCanvas(const SceneObject &object, Vec2 low, Vec2 high) {
        const Mat4 &world = object.worldMatrix();
        return Rect::ofCorners(Vec2(world * Vec4(low, 0, 1)), Vec2(world * Vec4(high, 0, 1)));
    }
    static Rect areaOf(const Widget &widget) { return onCanvas(widget.object(), widget.low(), widget.high()); }
    static std::string describe(const Widget &widget, const std::string &content) {
        const Vec2 position = Vec2(widget.object().position());
        const std::string parent = widget.object().parent() ? widget.object().parent()->name() + "/" : "";
        return content + " (" + parent + widget.object().name() + " at " + std::to_string(std::lround(position.x)) + " " + std::to_string(std::lround(position.y)) + ")";
    }

    WidgetOrder order_;
    std::vector<VisibleItem> items_; // those behind the current one
    Faults faults_;
};
