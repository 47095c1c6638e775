#include "engine/scene/scene_class.h"
#include "engine/scene/scenes.h"

namespace {

// A scene that only leads on to the table: "Result" in scene files.
class ResultScene : public Component {
public:
    void onStart() override { start(goOn()); }

private:
    Task goOn() {
        co_await seconds(1);
        if (Scenes *scenes = World::current().system<Scenes>())
            scenes->loadBehindFade("Playing", 0.5f, 0.5f);
    }
};

[[maybe_unused]] const SceneClass &sceneClass = SceneClass::of<ResultScene>("Result");

} // namespace
