#include "data/data_root.h"

#include "data/player_data.h"
#include "engine/scene/scene_class.h"

SCENE_CLASS(DataRoot)
SCENE_CLASS(ClientDataRoot)

SharedInstance<DataRoot> DataRoot::Share{"DataRoot"};
SharedInstance<ClientDataRoot> ClientDataRoot::Share{"ClientDataRoot"};

void DataRoot::onCreate() {
    Share.registerFirstComponent(*this);
}

std::shared_ptr<db_nametourment_activeevent> activeTournament() {
    const DataRoot *root = DataRoot::Share;
    const PlayerData *player = PlayerData::Share;
    if (!root || !player || !root->isPlayingEvent(SingleGameModeType::EventMatch))
        return nullptr;
    return player->Get_Nametourment_ActiveEvent(root->event_id);
}

void ClientDataRoot::DestroyBeforeLogin() {
    if (ClientDataRoot *root = Share) {
        root->object().setName(root->object().name() + "Destory");
        root->object().destroy();
    }
}
