// ExpansionDownloader: runs in the first scene if the app store delivers the game in two parts. It downloads the second part if that
// is missing, and then loads the scene with the logo.
#pragma once

#include "engine/scene/component.h"

#include <string>

class ExpansionDownloader : public Component {
public:
    static inline std::string NextScene = "scene_Logo";

    std::string _ExpPath, _MainPath, _PatchPath;
    float _Progress = -1; // 2 if the second part was there at the start, else -1
    std::string _Error;

    void onStart() override;

private:
    Task waitForMainFile();
    void loadNextScene() const;
    bool _NeedToDownload = false, _DownloadStarted = false;
};
