// The tabs on a sheet's upper edge (the template `tab`): the open one is a piece of the sheet, the others belong to the
// frame behind it.
#pragma once

#include "engine/widgets/button.h"

void showTab(Button &tab, bool open);
