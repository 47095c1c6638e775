// Tab buttons along the upper edge of a page or on its left (the scene templates `tab` and `side_tab`), and switches with several
// values (`option`).
#pragma once

#include "engine/widgets/button.h"

// Shows a tab as open or closed. The sprite of an open tab has the ending "_on".
void showTab(Button &tab, bool open);
