#include "data/store/config_store.h"

#include "foundation/core/build_settings.h"

std::string ConfigStore::Version() {
    return BuildSettings::current().text("app.version");
}
