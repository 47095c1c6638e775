// Buttons of the developers' panel are found by name: each tool looks after its own, and one that is missing is skipped.
#pragma once

#include <functional>

class Label;

// The click gets the button's caption, if it has one.
void bindPanelButton(const char *object, std::function<void(Label *caption)> click);
