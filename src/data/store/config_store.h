// The configuration that the game server sent last. Until it arrives there are no switches, which reads as off, and no
// server record, which checks nothing; the game's numbers are there from the start, with their defaults.
#pragma once

#include "data/records/configuration.h"

class ConfigStore {
public:
    static std::string Version(); // this client's

    std::shared_ptr<::Config_Server> Config_Server;
    std::shared_ptr<::Config_FuncOnOff> Config_FuncOnOff;
    std::shared_ptr<::Config_Game> Config_Game = std::make_shared<::Config_Game>();

    bool IOSstoreFunctionClose() const { return false; }
    bool FaceBookFunctionOpen() const { return Config_FuncOnOff && Config_FuncOnOff->Facebook == 1; }
};
