// GlobalConfig: the configuration that the game server has sent (see data/store/config_store.h). The object stays when the
// scene changes and can be accessed everywhere through Share.
#pragma once

#include "data/store/config_store.h"
#include "engine/scene/shared_instance.h"

class GlobalConfig : public Component, public ConfigStore {
public:
    static SharedInstance<GlobalConfig> Share;
    void onCreate() override;
};
