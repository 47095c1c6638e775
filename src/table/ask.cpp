#include "table/ask.h"

#include "engine/platform/localisation.h"
#include "foundation/ui/message_boxes.h"

void ask(const std::string &title, const std::string &text, UIMessageBoxButtons buttons, Action yes, Action no) {
    UI_MessageBox *box = UI_MessageBox::Share;
    if (!box)
        return no();
    box->Show(title, text, buttons, std::move(yes), no);
    box->OnClosedWithoutAnswer(std::move(no));
}

void ask(const std::string &start, UIMessageBoxButtons buttons, Action yes, Action no) {
    const Localisation &words = Localisation::current();
    ask(words.text(start + "Title"), words.text(start + "Content"), buttons, std::move(yes), std::move(no));
}
