// LoadingRoot: every change of scene goes through it. It covers the picture, shows the loading box, loads the scene,
// uncovers, waits until the new scene's root is there, applies the settings again and closes the box.
//
//     LoadingRoot::Share->ExtraFinishLoad_.push_back([] { … });   // once, when the new scene stands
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
    Ref<Tween> LoadingObjectTweening; // on the cover: forward covers the picture

    using Actions = std::vector<std::function<void()>>;
    Actions ExtraBeforeLoad_, ExtraFinishLoad_; // each runs once

    // Called while a load runs, the newest scene follows it, with the actions added for it.
    void LoadScene(const std::string &sceneName);
    bool ISLoading() const { return IsLoading_; }
    // Who else waits behind the loading box registers here: it stays up then, and they close it.
    static inline std::function<bool()> othersWait;

    void onCreate() override;

private:
    struct Load {
        std::string scene;
        Actions before, after;
    };
    void begin(Load load);
    void Show();
    void Close();
    Task Load_(std::string sceneName);
    Task CoverMoved();
    void takeAdded();
    static void run(const Actions &actions);

    float delay_ = 1;
    bool IsLoading_ = false;
    Load running_;
    std::optional<Load> next_;
};
