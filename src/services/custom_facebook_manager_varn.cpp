#include "services/custom_facebook_manager_varn.h"

#include "data/global_config.h"
#include "engine/scene/scene_class.h"
#include "foundation/core/alt_debug.h"
#include "services/social_network.h"

SCENE_CLASS(Custom_Facebook_Manager_Varn)

using AltDebug::Debug;

SharedInstance<Custom_Facebook_Manager_Varn> Custom_Facebook_Manager_Varn::Share{"Custom_Facebook_Manager_Varn"};

void Custom_Facebook_Manager_Varn::onCreate() {
    if (Share.registerFirst(*this))
        Init();
}

void Custom_Facebook_Manager_Varn::Init() {
    SocialNetwork &network = SocialNetwork::current();
    if (network.isInitialised())
        network.activateApp();
    else
        network.initialise(InitCallback, OnHideTarnix);
}

void Custom_Facebook_Manager_Varn::InitCallback() {
    if (SocialNetwork::current().isInitialised())
        SocialNetwork::current().activateApp();
    else
        Debug::Log("Failed to initialise the social network");
}

void Custom_Facebook_Manager_Varn::OnHideTarnix(bool isGameShown) {
    World::current().setTimeScale(isGameShown ? 1 : 0);
}

bool Custom_Facebook_Manager_Varn::isFacebookOn() {
    const GlobalConfig *config = GlobalConfig::Share;
    const bool isOn = config && config->Config_FuncOnOff && config->Config_FuncOnOff->Facebook > 0;
    if (!isOn)
        Debug::Log("Facebook is off");
    return isOn;
}

bool Custom_Facebook_Manager_Varn::LoginGetFBUID(GetUID CallBack) {
    if (!isFacebookOn())
        return false;
    GetUID_Callback = std::move(CallBack);
    SocialNetwork::current().login({"public_profile", "email"}, Callback(this, &Custom_Facebook_Manager_Varn::AuthCallback));
    return true;
}

void Custom_Facebook_Manager_Varn::AuthCallback() {
    const SocialNetwork &network = SocialNetwork::current();
    const bool isLoggedIn = network.isLoggedIn();
    if (!isLoggedIn)
        Debug::Log("User cancelled login");
    if (const GetUID callback = GetUID_Callback) // a copy, because the callback can start another login
        callback(isLoggedIn ? std::optional(network.userId()) : std::nullopt);
}
