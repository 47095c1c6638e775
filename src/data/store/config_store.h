// ConfigStore: the configuration that the game server has sent. Until it arrives, Config_Server and Config_FuncOnOff are nullptr
// (all features count as switched off), and Config_Game contains default values.
#pragma once

#include "data/records/configuration.h"

class ConfigStore {
public:
    static std::string Version(); // the version of this client

    std::shared_ptr<::Config_Server> Config_Server;
    std::shared_ptr<::Config_FuncOnOff> Config_FuncOnOff;
    std::shared_ptr<::Config_Game> Config_Game = std::make_shared<::Config_Game>();

    bool IOSstoreFunctionClose() const { return false; }
    bool FaceBookFunctionOpen() const { return Config_FuncOnOff && Config_FuncOnOff->Facebook == 1; }
};
