// Label: a text. It shows either what code gives it or, with a key, the words for that key, and then follows the
// language. What happens to a long text is its overflow:
//     free    one line as long as it needs; the label takes its size (the default)
//     wrap    lines of the label's width; its height follows
//     shrink  smaller letters, until it fits the label's width and height
//     clip    one line that ends at the label's edge
#pragma once

#include "engine/graphics/text_layout.h"
#include "engine/widgets/widget.h"

class Localisation;

class Label : public Widget {
public:
    const std::string &text() const { return text_; }
    void setText(const std::string &text); // ends the tie to a key
    const std::string &key() const { return key_; }
    void setKey(const std::string &key);

    float fontSize() const { return style_.size; }
    void setFontSize(float size);
    Typeface font() const { return style_.font; }
    void setFont(Typeface font);
    bool bold() const { return style_.bold; }
    void setBold(bool bold);
    TextEffect effect() const { return style_.effect; }
    void setEffect(TextEffect effect);
    Color effectColor() const { return style_.effectColor; }
    void setEffectColor(Color color);
    float lineGap() const { return style_.lineGap; }
    void setLineGap(float gap);
    bool markup() const { return style_.markup; }
    void setMarkup(bool markup);
    TextOverflow overflow() const { return box_.overflow; }
    void setOverflow(TextOverflow overflow);
    int maxLines() const { return box_.maxLines; }
    void setMaxLines(int lines);
    float align() const { return box_.alignX; } // 0 left, 0.5 middle, 1 right
    void setAlign(float align);

    // Laid out now, if anything has changed: its size is right at once.
    const TextLayout &layout();
    void fitSize() override { layout(); }
    Vec2 textSize() { return layout().size; }
    // The address of the link at a place on the canvas; empty when there is none.
    std::string linkAt(Vec2 canvasPlace);
    // From the text's own top left to its place around the object.
    Vec2 textOrigin();

    void onEnable() override;
    void onDestroy() override;

protected:
    void build(std::vector<WidgetQuad> &quads) override;
    void restsAt(float scale) override;
    std::optional<Vec2> sharpPoint() override { return textOrigin(); }

private:
    void textChanged();
    void takeKey(Localisation &words);
    std::string text_, key_;
    TextStyle style_;
    TextBox box_;
    TextLayout layout_;
    bool laidOut_ = false, listening_ = false;
    float scale_ = 1; // at which it is drawn
    Vec2 laidOutFor_{0};
    std::uint32_t fontsVersion_ = 0;
};

ENUM_NAMES(TextOverflow, Free, Wrap, Shrink, Clip)
ENUM_NAMES(Typeface, Text, Title)
ENUM_NAMES(TextEffect, None, Shadow, Outline)
