#include "data/data_root.h"

#include "engine/scene/scene_class.h"

SCENE_CLASS(DataRoot)
SCENE_CLASS(ClientDataRoot)

SharedInstance<DataRoot> DataRoot::Share{"DataRoot"};
SharedInstance<ClientDataRoot> ClientDataRoot::Share{"ClientDataRoot"};

void DataRoot::onCreate() {
    Share.registerFirstComponent(*this);
}

void ClientDataRoot::DestroyBeforeLogin() {
    if (ClientDataRoot *root = Share) {
        root->object().setName(root->object().name() + "Destory");
        root->object().destroy();
    }
}
