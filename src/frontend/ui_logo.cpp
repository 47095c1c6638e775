// UI_Logo: the first scene. It hands over to the login scene at once, behind the same picture.
#include "engine/scene/scene_class.h"
#include "foundation/ui/loading_root.h"

class UI_Logo : public Component {
public:
    void onStart() override { LoadingRoot::Share->LoadScene(std::string(enumName(SceneName::Scene_Login))); }
};
SCENE_CLASS(UI_Logo)
