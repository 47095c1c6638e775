#include "foundation/ui/box_content.h"

#include "engine/platform/localisation.h"
#include "engine/graphics/palette.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <cstdlib>

SCENE_FIELDS(BoxContent, Frame, Plaque, Tray, Paper, Picture, Topic, Title_text, Info_text, Lead, Note, Code, Branch, Gift, GiftPicture, GiftText, Row, RowText, RowCount, Tick, width, maxHeight, lowerEdge)

namespace {

constexpr float kButtonHeight = 112, kMargin = 48; // around the content
constexpr float kPictureWidth = 300, kMinHeight = 264;
constexpr float kGiftWidth = 300, kGiftHeight = 276, kGiftPictureY = 100; // from the top of the gift to the middle of its picture
constexpr float kRowHeight = 76, kCodeHeight = 120, kGap = 24;

struct {
    const char *text, *picture;
} constexpr kPictures[] = {
    {"System_Shop_FreeCoin_Title", "coins2"},
    {"System_Shop_FreeCoin_Finish_Watch_The_ADS_MessageBox_Title", "coins2"},
    {"System_GameMode_CoinNotEnough_Title", "coins2"},
    {"System_NotEnoughSourceAmount_Title", "coins2"},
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
    {"Playing.Abandon_Title", "leave"},
    {"Friends.Leave", "leave"},
    {"Tutorial_Skip_Question", "leave"},
    {"UI_Message_TransferCode_Code", "key"},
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
                      Gift,    // an amount, such as "500 coins": a large picture above the text
                      Progress, // such as "Finish first: 1/2": a row
                      Code };   // such as "U6DV7CQY", which the player has to write down: large letters
    Kind kind = Kind::Text;
    std::string text, count;
    const char *picture = nullptr;
    bool isDone = false;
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
        line.isDone = std::atoi(line.count.c_str()) >= std::atoi(line.count.c_str() + line.count.find('/') + 1);
        line.text = trimmed(StringExtension::replaced(line.text.substr(0, start), "：", ":"), " :");
    } else if (isCode(text)) {
        line.kind = Line::Kind::Code;
    }
    return line;
}

void place(Widget &widget, Vec2 centre, Vec2 size) {
    widget.setSize(size);
    widget.object().setLocalPosition(Vec3(centre, 0));
}

// Breaks the text into lines of this width. Letters become smaller if it would be higher than allowed. Returns its height.
float fitText(Label &label, float width, float maxHeight) {
    label.setOverflow(TextOverflow::Wrap);
    label.setWidth(width);
    label.fitSize();
    if (label.height() > maxHeight) {
        label.setOverflow(TextOverflow::Shrink);
        label.setHeight(maxHeight);
    }
    return label.height();
}

} // namespace

void BoxContent::arrange(float buttonY, bool hasButtons) {
    std::vector<Line> gifts, rows;
    std::string code, before, after; // the plain text before and after the special lines
    for (const std::string &each : StringExtension::split(Info_text->text(), "\n")) {
        const Line line = parseLine(trimmed(each));
        if (line.kind == Line::Kind::Gift && gifts.size() < Gift.size()) {
            gifts.push_back(line);
        } else if (line.kind == Line::Kind::Progress && rows.size() < Row.size()) {
            rows.push_back(line);
        } else if (line.kind == Line::Kind::Code && code.empty()) {
            code = line.text;
        } else if (!line.text.empty()) {
            std::string &text = gifts.empty() && rows.empty() && code.empty() ? before : after;
            text += (text.empty() ? "" : "\n") + line.text;
        }
    }
    const bool isPlain = gifts.empty() && rows.empty() && code.empty(), isOnTray = !gifts.empty(), hasTitle = !Title_text->text().empty();
    Info_text->object().setActive(isPlain);
    Lead->object().setActive(!isPlain && !before.empty());
    Note->object().setActive(!after.empty());
    Code->object().setActive(!code.empty());
    Lead->setText(before);
    Note->setText(after);
    Code->setText(code);
    Label &firstText = isPlain ? *Info_text : *Lead;
    for (Label *label : {&firstText, Note.get()})
        label->setColor(isOnTray ? namedColor("cream") : namedColor("ink"));

    // From top to bottom, the content is a text, gifts or rows or a code, and another text.
    const float areaWidth = width - 2 * kMargin, paperLeft = kPictureWidth - areaWidth / 2, paperRight = areaWidth / 2 - 4;
    const float x = isOnTray ? 0 : (paperLeft + paperRight) / 2, textWidth = isOnTray ? areaWidth - 80 : paperRight - paperLeft - 124;
    const float middleHeight = (isOnTray ? kGiftHeight : 0) + kRowHeight * static_cast<float>(rows.size()) + (code.empty() ? 0 : kCodeHeight);
    const float afterHeight = after.empty() ? 0 : fitText(*Note, textWidth, maxHeight / 3) + kGap;
    const float beforeHeight = before.empty() ? 0 : fitText(firstText, textWidth, maxHeight - middleHeight - afterHeight) + (isPlain ? 0 : kGap);
    const float contentHeight = beforeHeight + middleHeight + afterHeight;

    const float areaHeight = std::max(contentHeight + (isOnTray ? 72 : 100), kMinHeight);
    const float areaBottom = hasButtons ? buttonY + kButtonHeight / 2 + 30 : buttonY - kButtonHeight / 2, areaMiddle = areaBottom + areaHeight / 2;
    const bool hasPaper = !isOnTray && contentHeight > 0;
    place(*Tray, {0, areaMiddle}, {areaWidth, areaHeight});
    Branch->setActive(isOnTray);
    Paper->object().setActive(hasPaper);
    place(*Paper, {x, areaMiddle}, {paperRight - paperLeft, areaHeight - 8});
    Topic->setActive(!isOnTray);
    Topic->setLocalPosition({hasPaper ? (kPictureWidth - areaWidth) / 2 : 0, areaMiddle, 0});
    Picture->setSpriteName(pictureFor(Title_text->text(), Info_text->text()));

    float y = areaMiddle + contentHeight / 2;
    firstText.object().setLocalPosition({x, y - firstText.height() / 2, 0});
    y -= beforeHeight;
    Code->object().setLocalPosition({x, y - kCodeHeight / 2, 0});
    for (std::size_t i = 0; i < Gift.size(); ++i) {
        Gift[i]->setActive(i < gifts.size());
        if (i >= gifts.size())
            continue;
        const float distance = std::min(kGiftWidth, areaWidth / static_cast<float>(gifts.size()));
        Gift[i]->setLocalPosition({(static_cast<float>(i) - static_cast<float>(gifts.size() - 1) / 2) * distance, y - kGiftPictureY, 0});
        GiftPicture[i]->setSpriteName(gifts[i].picture);
        GiftText[i]->setText(gifts[i].text);
    }
    for (std::size_t i = 0; i < Row.size(); ++i) {
        Row[i]->object().setActive(i < rows.size());
        if (i >= rows.size())
            continue;
        place(*Row[i], {x, y - kRowHeight * (static_cast<float>(i) + 0.5f)}, {paperRight - paperLeft - 76, kRowHeight - 8});
        RowText[i]->setText(rows[i].text);
        RowCount[i]->setText(rows[i].count);
        Tick[i]->setAlpha(rows[i].isDone ? 1 : 0.15f);
    }
    Note->object().setLocalPosition({x, y - middleHeight - kGap - Note->height() / 2, 0});

    // The frame around all of it.
    const float frameTop = areaBottom + areaHeight + (hasTitle ? 84 : kMargin), frameBottom = buttonY - kButtonHeight / 2 - 44;
    const float visibleTop = frameTop + (hasTitle ? 56 : 0);
    place(*Frame, {0, (frameTop + frameBottom) / 2}, {width, frameTop - frameBottom});
    Plaque->object().setActive(hasTitle);
    place(*Plaque, {0, frameTop - 4}, {std::clamp(Title_text->textSize().x + 180, 440.0f, width - 160), 120});
    object().setLocalPosition({0, lowerEdge != 0 ? lowerEdge - frameBottom : -(visibleTop + frameBottom) / 2, 0});
}
