#include "results/details.h"

#include "engine/graphics/palette.h"
#include "engine/platform/localisation.h"
#include "engine/widgets/sprite.h"

void showDetails(Label &label, const std::string &introduction, const std::vector<Detail> &details, const std::string &note) {
    const Color captionColor = namedColor("fadedInk");
    std::string text = introduction.empty() ? "" : introduction + "\n\n";
    for (std::size_t i = 0; i < details.size(); ++i)
        text += (i > 0 ? "\n" : "") + coloredText(localised(details[i].caption), captionColor) + "\t" + details[i].value;
    label.setText(note.empty() ? text : text + "\n" + note);

    const TextLayout &layout = label.layout();
    const Vec2 origin = label.textOrigin();
    const float scale = layout.letterSize / label.fontSize();
    std::size_t row = 0; // a caption ends where its colour does
    for (std::size_t i = 1; i + 1 < layout.letters.size() && row < details.size(); ++i) {
        const bool endsCaption = layout.letters[i - 1].color == captionColor && layout.letters[i].color != captionColor;
        SceneObject *picture = endsCaption ? label.object().child(row) : nullptr;
        if (!picture)
            continue;
        const Vec2 value = layout.letters[i + 1].position; // after the tab
        picture->setLocalPosition({origin.x + value.x, origin.y - value.y - layout.letterSize / 2, 0});
        picture->setLocalScale({scale, scale, 1});
        picture->component<Sprite>()->setSpriteName(details[row++].picture);
    }
    for (std::size_t i = 0; SceneObject *picture = label.object().child(i); ++i)
        picture->setActive(i < row);
}
