#include "foundation/ui/box_content.h"

#include "engine/graphics/palette.h"
#include "engine/platform/localisation.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <cstdlib>
#include <regex>

SCENE_FIELDS(BoxContent, Frame, Plaque, Tray, Paper, Tail, Picture, Topic, Title_text, Info_text, Lead, Note, Code)
SCENE_FIELDS(BoxContent, GiftLight, Gift, GiftPicture, GiftText, Row, RowText, RowCount, RowBar, Tick, width, maxHeight, lowerEdge)

namespace {

constexpr float kButtonHeight = 112, kMargin = 44; // around the content
constexpr float kPictureWidth = 360, kMinHeight = 344;
constexpr float kMinPaperWidth = 480, kPaperMargin = 56; // left and right of the text
constexpr float kPaperInset = 12;                        // from the tray's edge to the paper, whose sprite adds as much for its shadow
constexpr float kGiftWidth = 420, kMinTrayWidth = 840;
constexpr float kGiftHeight = 436, kGiftPictureY = 166; // from the top of the gift to the middle of its picture
constexpr float kRowHeight = 98, kRowWidth = 600, kCodeHeight = 128, kGap = 22;

struct {
    const char *text, *picture;
} constexpr kPictures[] = {
    {"System_Shop_FreeCoin_Title", "coins2"},
    {"System_Shop_FreeCoin_Finish_Watch_The_ADS_MessageBox_Title", "coins2"},
    {"System_GameMode_CoinNotEnough_Title", "coins2"},
    {"System_NotEnoughSourceAmount_Title", "gold2"},
    {"System_NoteBeforeStart_Title", "mode_advance"},
    {"System_ContinueLastGame_Title", "table"},
    {"LoginSingleQuickGame_WarningMessage", "mode_free"},
    {"Message_Box_Save_Replay_Title", "camera"},
    {"Message_Box_NO_Ads_Save_Replay_Title", "camera"},
    {"Message_Box_Save_Replay_Over_Record_Capacity_Title", "camera"},
    {"Message_Box_Save_Replay_Record_Capacity_Warning_Title", "camera"},
    {"Message_Box_Quit_Replay_Scene_Title", "leave"},
    {"System_Quit_Title", "leave"},
    {"System_BackToLogin_Title", "leave"},
    {"Playing.Abandon_Title", "warning"},
    {"Friends.Leave", "leave"},
    {"Tutorial_Skip_Question", "leave"},
    {"UI_Message_TransferCode_Code", "two_phones"},
    {"Message_Box_Replay_Saved_Title", "camera"},
    {"Message_Box_BUGReport_Info_Title", "mail"},
    {"Message_Box_BUGReport_Confirm_Title", "mail"},
    {"System_Mail_Cannot_Delete", "gift"},
    {"UI_NameTourmant_EnterTourment_MessageA", "tournament"},
    {"UI_NameTourmant_EnterTourment_MessageB", "tournament"},
    {"System_ConnectionFail", "warning"},
    {"Account.Unsaved_Title", "warning"},
    {"Account.Damaged_Title", "warning"},
    {"Playing.HandDamaged", "warning"},
    {"Replay.Damaged", "warning"},
};

// Returns the text before its first placeholder, such as XX or {N}.
std::string_view fixedStart(std::string_view text) {
    const std::size_t end = std::min({text.find("XX"), text.find("TTTT"), text.find('{')});
    return text.substr(0, end);
}

// Returns the picture for a title or text that belongs to one of the keys above. Other messages come from the host of the tea house.
const char *pictureFor(const std::string &title, const std::string &text) {
    for (const auto &each : kPictures) {
        const std::string full = localised(each.text);
        const std::string_view start = fixedStart(full);
        if (!start.empty() && (title.starts_with(start) || text.starts_with(start)))
            return each.picture;
    }
    return "host";
}

// What a line of the text is shown as.
struct Line {
    enum class Kind { Text,
                      Gift,     // an amount, such as "500 coins": a large picture above the text
                      Progress, // such as "Finish first: 1/2": a row
                      Code };   // such as "U6DV7CQY", which the player has to write down: large letters
    Kind kind = Kind::Text;
    std::string text, count;
    const char *picture = nullptr;
    float progress = 0; // 1: done
};

constexpr std::string_view kDigits = "0123456789";

// Returns the picture of "500 coins" or another amount, or nullptr for other texts.
const char *giftPicture(std::string_view text) {
    const std::size_t numberEnd = text.find_first_not_of(kDigits);
    if (numberEnd == 0 || numberEnd == text.npos)
        return nullptr;
    for (const auto &[unit, picture] : {std::pair("System_Coin", "coins2"), {"System_Gold", "gold2"}, {"System_Tips", "event"}})
        if (trimmed(text.substr(numberEnd)) == localised(unit))
            return picture;
    return nullptr;
}

// Returns where a progress such as "1/2" begins at the end of the text, or npos if there is none. A date is no progress.
std::size_t progressStart(std::string_view text) {
    const std::size_t slash = text.rfind('/');
    if (slash == text.npos || slash + 1 == text.size() || text.find_first_not_of(kDigits, slash + 1) != text.npos)
        return text.npos;
    const std::size_t beforeCount = text.substr(0, slash).find_last_not_of(kDigits);
    const bool isProgress = beforeCount != text.npos && beforeCount + 1 < slash && text[beforeCount] != '/';
    return isProgress ? beforeCount + 1 : text.npos;
}

bool isCode(std::string_view text) {
    constexpr std::size_t kMinLength = 8;
    return text.size() >= kMinLength && text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789") == text.npos;
}

Line parseLine(std::string_view text) {
    Line line{.text = std::string(text), .count = {}};
    if (const char *picture = giftPicture(text)) {
        line.kind = Line::Kind::Gift;
        line.picture = picture;
    } else if (const std::size_t start = progressStart(text); start != text.npos) {
        line.kind = Line::Kind::Progress;
        line.count = text.substr(start);
        const int goal = std::atoi(line.count.c_str() + line.count.find('/') + 1);
        line.progress = std::min(static_cast<float>(std::atoi(line.count.c_str())) / static_cast<float>(std::max(goal, 1)), 1.0f);
        line.text = trimmed(StringExtension::replaced(line.text.substr(0, start), "：", ":"), " :");
    } else if (isCode(text)) {
        line.kind = Line::Kind::Code;
    }
    return line;
}

// Returns where the first sentence of a text ends, which becomes its headline. Without a second sentence, this is the end of the text.
std::size_t headlineEnd(std::string_view text) {
    constexpr std::size_t kMinLength = 12; // "No. 5" is no sentence
    for (std::size_t end = kMinLength; end < text.size(); ++end) {
        const std::string_view start = text.substr(0, end), rest = text.substr(end);
        const bool endsInLatin = std::string_view(".!?:").find(start.back()) != std::string_view::npos && (rest.front() == ' ' || rest.front() == '\n');
        const bool endsInChinese = (start.ends_with("。") || start.ends_with("！") || start.ends_with("？") || start.ends_with("：")) && !rest.starts_with("」");
        if (endsInLatin || endsInChinese)
            return end;
    }
    return text.size();
}

// Begins a new line after each Chinese or Japanese sentence. Otherwise, their lines would break in the middle of words.
std::string withSentencesApart(std::string text) {
    for (std::size_t end = headlineEnd(text); end < text.size(); end += 1 + headlineEnd(std::string_view(text).substr(end + 1)))
        if (text[end] != ' ' && text[end] != '\n' && !std::string_view(text).substr(0, end).ends_with("："))
            text.insert(end, "\n");
    return text;
}

// Prints negative numbers in red. The hyphens of "4-5-6" and of a date are no signs.
std::string withRedLosses(const std::string &text) {
    static const std::regex loss("(^|[^0-9A-Za-z-])(-[0-9]+)");
    return std::regex_replace(text, loss, "$1" + coloredText("$2", namedColor("redInk")));
}

void place(Widget &widget, Vec2 centre, Vec2 size) {
    widget.setSize(size);
    widget.object().setLocalPosition(Vec3(centre, 0));
}

// Breaks the text into lines of similar length, which are not longer than `maxWidth`. Letters become smaller if it would be higher than
// allowed. Returns its size.
Vec2 fitText(Label &label, float maxWidth, float maxHeight) {
    if (label.text().empty())
        return {0, 0};
    const auto heightAt = [&label](float width) {
        label.setWidth(width);
        label.fitSize();
        return label.height();
    };
    label.setOverflow(TextOverflow::Wrap);
    const float height = heightAt(maxWidth);
    if (height > maxHeight) {
        label.setOverflow(TextOverflow::Shrink);
        label.setHeight(maxHeight);
        return {maxWidth, maxHeight};
    }
    constexpr float kStep = 12;
    float width = maxWidth;
    while (width > 240 && heightAt(width - kStep) <= height)
        width -= kStep;
    heightAt(width);
    return {width, height};
}

// The text of a box, in the order from top to bottom. In the middle are either gifts or rows or a code, or nothing.
struct Parts {
    std::string before;
    std::vector<Line> gifts, rows;
    std::string code;
    std::string after;

    bool isOnTray() const { return !gifts.empty(); } // other texts are on paper
    float middleHeight() const {
        return (isOnTray() ? kGiftHeight : 0) + kRowHeight * static_cast<float>(rows.size()) + (code.empty() ? 0 : kCodeHeight);
    }
};

Parts splitText(const std::string &text, std::size_t maxGifts, std::size_t maxRows) {
    Parts parts;
    for (const std::string &each : StringExtension::split(text, "\n")) {
        const Line line = parseLine(trimmed(each));
        if (line.kind == Line::Kind::Gift && parts.gifts.size() < maxGifts) {
            parts.gifts.push_back(line);
        } else if (line.kind == Line::Kind::Progress && parts.rows.size() < maxRows) {
            parts.rows.push_back(line);
        } else if (line.kind == Line::Kind::Code && parts.code.empty()) {
            parts.code = line.text;
        } else if (!line.text.empty()) {
            std::string &plainText = parts.middleHeight() == 0 ? parts.before : parts.after;
            plainText += (plainText.empty() ? "" : "\n") + line.text;
        }
    }
    if (!parts.isOnTray() && parts.code.empty()) {
        const std::size_t end = headlineEnd(parts.before);
        parts.after = trimmed(parts.before.substr(end) + "\n" + parts.after);
        parts.before.resize(end);
    }
    return parts;
}

void showTexts(const BoxContent &box, const Parts &parts) {
    const bool isOnTray = parts.isOnTray();
    box.Lead->setText(isOnTray ? parts.before : withRedLosses(parts.before));
    box.Lead->setColor(isOnTray ? namedColor("cream") : namedColor("ink"));
    box.Lead->setEffect(isOnTray ? TextEffect::Outline : TextEffect::None);
    box.Note->setText(isOnTray ? parts.after : withRedLosses(withSentencesApart(parts.after)));
    box.Note->setColor(isOnTray ? namedColor("cream") : namedColor("ink"));
    box.Note->setEffect(isOnTray ? TextEffect::Outline : TextEffect::None);
    box.Code->setText(parts.code);
}

struct TextSizes {
    Vec2 lead, note;
    float width; // of everything that is written
};

// Fits the texts into the width and the box's greatest height. A long headline has smaller letters.
TextSizes fitTexts(const BoxContent &box, const Parts &parts, float maxWidth) {
    constexpr float kHeadlineSize = 62, kLongHeadlineSize = 54, kManyLines = 2.5f;
    Label &lead = *box.Lead, &note = *box.Note;
    lead.setFontSize(kHeadlineSize);
    lead.setAlign(0.5f);
    note.setAlign(0.5f);
    const Vec2 noteSize = fitText(note, maxWidth, box.maxHeight / 2);
    constexpr float kTwoLines = 140, kOneLine = 70;
    const float heightOfOthers = parts.middleHeight() + (parts.after.empty() ? 0 : noteSize.y + kGap);
    const float maxLeadHeight = parts.isOnTray() ? kTwoLines : std::max(box.maxHeight - heightOfOthers, kOneLine);
    Vec2 leadSize = fitText(lead, maxWidth, maxLeadHeight);
    if (leadSize.y > kManyLines * kHeadlineSize || !parts.rows.empty()) {
        lead.setFontSize(kLongHeadlineSize);
        leadSize = fitText(lead, maxWidth, maxLeadHeight);
    }
    const float width = std::max({leadSize.x, noteSize.x, parts.code.empty() ? 0 : box.Code->textSize().x, parts.rows.empty() ? 0 : kRowWidth});
    if (noteSize.y > kManyLines * note.fontSize()) { // a long text is easier to read if its lines begin below each other
        for (Label *label : {&lead, &note}) {
            label->setAlign(0);
            label->setWidth(width);
        }
    }
    return {leadSize, noteSize, width};
}

// Shows the gifts side by side. If there are many, they are smaller.
void placeGifts(const BoxContent &box, const std::vector<Line> &gifts, float top, float width) {
    const auto count = static_cast<float>(gifts.size());
    const float distance = std::min(width / std::max(count, 1.0f), kGiftWidth), scale = distance / kGiftWidth;
    for (std::size_t i = 0; i < box.Gift.size(); ++i) {
        SceneObject &gift = *box.Gift[i];
        gift.setActive(i < gifts.size());
        if (i >= gifts.size())
            continue;
        const Vec2 centre((static_cast<float>(i) - (count - 1) / 2) * distance, top - kGiftPictureY);
        gift.setLocalPosition(Vec3(centre, 0));
        gift.setLocalScale(Vec3(scale));
        box.GiftPicture[i]->setSpriteName(gifts[i].picture);
        box.GiftText[i]->setText(gifts[i].text);
    }
}

// Shows the rows below each other. `top` is the middle of the first one's upper edge.
void placeRows(const BoxContent &box, const std::vector<Line> &rows, Vec2 top, float width) {
    constexpr float kBarWidth = 420, kTickWidth = 56; // the tick stands above the end of the bar
    for (std::size_t i = 0; i < box.Row.size(); ++i) {
        box.Row[i]->object().setActive(i < rows.size());
        if (i >= rows.size())
            continue;
        place(*box.Row[i], {top.x, top.y - kRowHeight * (static_cast<float>(i) + 0.5f)}, {width, kRowHeight - 8});
        box.RowText[i]->setText(rows[i].text);
        box.RowText[i]->setWidth(rows[i].progress < 1 ? kBarWidth : kBarWidth - kTickWidth);
        box.RowCount[i]->setText(rows[i].count);
        box.RowBar[i]->setValue(rows[i].progress);
        box.Tick[i]->setActive(rows[i].progress >= 1);
    }
}

} // namespace

void BoxContent::setPicture(const std::string &sprite) {
    Picture->setSpriteName(sprite);
    Tail->setActive(sprite == "host");
}

void BoxContent::arrange(float buttonY, bool hasButtons) {
    const Parts parts = splitText(Info_text->text(), Gift.size(), Row.size());
    const bool isOnTray = parts.isOnTray(), hasTitle = !Title_text->text().empty();
    const float maxAreaWidth = width - 2 * kMargin, paperStart = isOnTray ? 0 : kPictureWidth, inset = isOnTray ? 0 : kPaperInset;
    showTexts(*this, parts);
    const TextSizes texts = fitTexts(*this, parts, maxAreaWidth - paperStart - inset - 2 * kPaperMargin);

    // The area within the frame: a tray with gifts, or a picture beside a sheet of paper.
    const float middleHeight = parts.middleHeight();
    const float beforeHeight = texts.lead.y + (middleHeight == 0 || parts.before.empty() ? 0 : kGap);
    const float contentHeight = beforeHeight + middleHeight + (parts.after.empty() ? 0 : texts.note.y + kGap);
    const float giftsWidth = kGiftWidth * static_cast<float>(parts.gifts.size()) + 2 * kMargin, textWidth = texts.width + 2 * kPaperMargin;
    const float neededWidth = isOnTray ? std::max({kMinTrayWidth, giftsWidth, textWidth}) : kPictureWidth + std::max(kMinPaperWidth, textWidth) + inset;
    const float plaqueWidth = std::max(Title_text->textSize().x + 180, 440.0f);
    const float areaWidth = std::min(std::max(neededWidth, hasTitle ? plaqueWidth + 100 : 0), maxAreaWidth);
    const float areaHeight = std::max(contentHeight + 88 + 2 * inset, kMinHeight);
    const float areaBottom = hasButtons ? buttonY + kButtonHeight / 2 + 24 : buttonY - kButtonHeight / 2, areaMiddle = areaBottom + areaHeight / 2;
    const bool hasPaper = !isOnTray && contentHeight > 0;
    const float paperWidth = areaWidth - paperStart - inset, x = (paperStart - inset) / 2; // of the middle of the texts
    place(*Tray, {0, areaMiddle}, {areaWidth, areaHeight});
    Paper->object().setActive(hasPaper);
    place(*Paper, {x, areaMiddle}, {paperWidth, areaHeight - 2 * inset});
    setPicture(pictureFor(Title_text->text(), Info_text->text()));
    Topic->setActive(!isOnTray);
    GiftLight->setActive(isOnTray);
    Topic->setLocalPosition({hasPaper ? (kPictureWidth + inset - areaWidth) / 2 : 0, areaMiddle, 0});

    // The texts, from top to bottom.
    const float top = areaMiddle + contentHeight / 2, middleTop = top - beforeHeight;
    Lead->object().setLocalPosition({x, top - texts.lead.y / 2, 0});
    Code->object().setLocalPosition({x, middleTop - kCodeHeight / 2, 0});
    placeGifts(*this, parts.gifts, middleTop, areaWidth);
    placeRows(*this, parts.rows, {x, middleTop}, paperWidth - 72);
    Note->object().setLocalPosition({x, middleTop - middleHeight - kGap - texts.note.y / 2, 0});

    // The frame around all of it.
    const float frameWidth = areaWidth + 2 * kMargin;
    const float frameTop = areaBottom + areaHeight + (hasTitle ? 80 : kMargin), frameBottom = buttonY - kButtonHeight / 2 - 32;
    const float visibleTop = frameTop + (hasTitle ? 56 : 0);
    place(*Frame, {0, (frameTop + frameBottom) / 2}, {frameWidth, frameTop - frameBottom});
    Plaque->object().setActive(hasTitle);
    place(*Plaque, {0, frameTop - 4}, {std::min(plaqueWidth, frameWidth - 160), 120});
    object().setLocalPosition({0, lowerEdge != 0 ? lowerEdge - frameBottom : -(visibleTop + frameBottom) / 2, 0});
}
