#pragma once

#include <functional>

class Label;

// Sets what a button of the developers' panel does. Does nothing if there is no button with this name. The callback receives the button's
// caption, or nullptr if it has none.
void bindPanelButton(const char *name, std::function<void(Label *caption)> onClick);
