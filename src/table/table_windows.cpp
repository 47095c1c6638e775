#include "table/table_windows.h"

#include "engine/scene/scene_class.h"

SCENE_OPTIONAL(UI_Manager_For_Playing, UI_BUGReport_Panel)
