// Tab buttons along the upper edge of a page (the scene template `tab`).
#pragma once

#include "engine/widgets/button.h"

// Shows a tab as open, in the colours of the page, or as closed, in those of the frame behind the page.
void showTab(Button &tab, bool open);
