// FirstScenes: the files, pictures and sounds of the scenes that a program begins with, read while its window opens. Nothing
// runs yet that could be disturbed: unlike a later scene's, they are read by as many threads as the processor has cores.
#pragma once

#include "engine/scene/scenes.h"

#include <atomic>
#include <future>

class FirstScenes {
public:
    FirstScenes(SceneFiles &files, std::vector<std::string> names, std::unique_ptr<SceneSupplies> supplies);
    ~FirstScenes() { supplies_->unwanted = true; }

    // Once there is a renderer: all is ready when this returns, and stays as long as this object or a scene holds it.
    void finish();

private:
    std::vector<SceneFiles::Source> read();
    void readWords();

    SceneFiles &files_;
    const std::vector<std::string> names_;
    const std::unique_ptr<SceneSupplies> supplies_;
    std::vector<std::string> words_;
    std::atomic<std::size_t> next_ = 0;
    std::future<std::vector<SceneFiles::Source>> reading_; // last: it ends before what it uses
};
