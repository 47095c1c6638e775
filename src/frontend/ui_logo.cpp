// UI_Logo: the first scene. It shows the same background as the login scene, which it loads at once.
#include "engine/scene/scene_class.h"
#include "foundation/ui/loading_root.h"

class UI_Logo : public Component {
public:
    void onStart() override { LoadingRoot::Share->LoadScene(std::string(enumName(SceneName::Scene_Login))); }
};
SCENE_CLASS(UI_Logo)
