#include "data/global_config.h"

#include "engine/scene/scene_class.h"
#include "foundation/core/build_settings.h"

SCENE_CLASS(GlobalConfig)

SharedInstance<GlobalConfig> GlobalConfig::Share{"GlobalConfig"};

std::string GlobalConfig::Version() {
    return BuildSettings::current().text("app.version");
}

void GlobalConfig::onCreate() {
    Share.registerFirstComponent(*this);
}
