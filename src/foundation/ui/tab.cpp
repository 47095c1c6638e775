#include "foundation/ui/tab.h"

#include "engine/graphics/palette.h"
#include "engine/widgets/label.h"

void showTab(Button &tab, bool open) {
    constexpr std::string_view kOpen = "_on";
    std::string look = tab.target->spriteName();
    if (look.ends_with(kOpen))
        look.resize(look.size() - kOpen.size());
    tab.target->setSpriteName(open ? look.append(kOpen) : look);
    for (Label *caption : tab.object().componentsBelow<Label>())
        caption->setColor(open ? namedColor("redInk") : namedColor("cream"));
}
