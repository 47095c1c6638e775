#include "engine/scene/scene_class.h"
#include "engine/scene/scene_loader.h"

namespace {

// The component "Result" of scene files. Its scene only waits a moment and then loads the table's scene.
class ResultScene : public Component {
public:
    void onStart() override { start(loadTableScene()); }

private:
    Task loadTableScene() {
        co_await seconds(1);
        if (SceneLoader *scenes = World::current().system<SceneLoader>())
            scenes->loadWithFade("Playing", 0.5f, 0.5f);
    }
};

[[maybe_unused]] const SceneClass &sceneClass = SceneClass::of<ResultScene>("Result");

} // namespace
