#include "foundation/ui/tab.h"

#include "engine/graphics/palette.h"
#include "engine/widgets/label.h"

void showTab(Button &tab, bool open) {
    tab.target->setSpriteName(open ? "tab_on" : "tab");
    for (Label *caption : tab.object().componentsBelow<Label>())
        caption->setColor(open ? namedColor("redInk") : namedColor("cream"));
}
