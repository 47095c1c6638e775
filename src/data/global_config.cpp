#include "data/global_config.h"

#include "engine/scene/scene_class.h"

SCENE_CLASS(GlobalConfig)

SharedInstance<GlobalConfig> GlobalConfig::Share{"GlobalConfig"};

void GlobalConfig::onCreate() {
    Share.registerFirstComponent(*this);
}
