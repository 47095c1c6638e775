// Questions that the table asks while it waits.
#pragma once

#include "foundation/ui/dialog_box.h"

#include <string>

// However the box closes, one of the two answers runs; without a box it is `no`.
void ask(const std::string &title, const std::string &text, UIMessageBoxButtons buttons, Action yes, Action no);
// In the words of two keys that begin alike: "Message_Box_Quit_Replay_Scene_" with "Title" and "Content" behind it.
void ask(const std::string &start, UIMessageBoxButtons buttons, Action yes, Action no);
