// ExpansionDownloader: the first scene of a build that a store delivers in two parts. It waits for the second part, which it
// fetches when it is missing, and goes on to the logo. A build in one piece begins there.
#pragma once

#include "engine/scene/component.h"

#include <string>

class ExpansionDownloader : public Component {
public:
    static inline std::string NextScene = "scene_Logo";

    std::string _ExpPath, _MainPath, _PatchPath;
    float _Progress = -1; // 2: it was there at once
    std::string _Error;

    void onStart() override;

private:
    Task waitForMainFile();
    void loadNextScene() const;
    bool _NeedToDownload = false, _DownloadStarted = false;
};
