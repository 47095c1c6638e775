// LoadingRoot: changes the scene. It covers the screen, shows the loading box, loads the scene, uncovers the screen, waits until
// the new scene's main object exists, applies the player's settings again and closes the box.
//
//     LoadingRoot::Share->ExtraFinishLoad_.push_back([] { … }); // runs once, in the new scene
//     LoadingRoot::Share->LoadScene("Playing");
#pragma once

#include "base/enum_names.h"
#include "engine/scene/shared_instance.h"
#include "engine/scene/tween.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

enum class SceneName { Scene_Logo, Scene_Login, Scene_Main, Playing, Playing_For_test_Replay };
ENUM_NAMES(SceneName, Scene_Logo, Scene_Login, Scene_Main, Playing, Playing_For_test_Replay)

class LoadingRoot : public Component {
public:
    static SharedInstance<LoadingRoot> Share;
    Ref<Tween> LoadingObjectTweening; // covers the screen when it plays forward

    using Actions = std::vector<std::function<void()>>;
    Actions ExtraBeforeLoad_, ExtraFinishLoad_; // run once, at the start and the end of the next load

    // If another scene is being loaded, this one follows it, with the actions that were added for it. Of several scenes that are
    // requested meanwhile, only the last one is loaded.
    void LoadScene(const std::string &sceneName);
    bool ISLoading() const { return IsLoading_; }
    // Set by ConnectionManager: returns whether the player still has to wait for a reply of the game server. The loading box then
    // stays open at the end of a load, until ConnectionManager closes it.
    static inline std::function<bool()> isLoadingBoxStillNeeded;

    void onCreate() override;

private:
    struct SceneChange {
        std::string scene;
        Actions beforeLoad, afterLoad;
    };
    void startLoad(SceneChange change);
    void Show();
    void Close();
    Task Load_(std::string sceneName);
    Task waitForCoverTween(); // until the cover has finished appearing or disappearing
    void takeNewFinishActions();
    static void run(const Actions &actions);

    float delay_ = 1; // seconds between the start of a load and the earliest change to the new scene
    bool IsLoading_ = false;
    SceneChange currentLoad_;
    std::optional<SceneChange> queuedLoad_;
};
