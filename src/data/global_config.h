// GlobalConfig: the server's configuration (see data/store/config_store.h), as the long-lived object that screens and
// requests reach through Share.
#pragma once

#include "data/store/config_store.h"
#include "engine/scene/share.h"

class GlobalConfig : public Component, public ConfigStore {
public:
    static SharedInstance<GlobalConfig> Share;
    void onCreate() override;
};
