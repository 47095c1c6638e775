// TweenSequence: plays tweens one after the other, each when the one before it has finished. It begins with a move, a turn
// and a growth of `Cube`. A tween that is added once the last one has finished does not start by itself.
#pragma once

#include "engine/scene/tween.h"

#include <initializer_list>
#include <vector>

class TweenSequence : public Component {
public:
    Ref<SceneObject> Cube;
    std::vector<Ref<Tween>> Tweeners;

    void AddTween(std::initializer_list<Tween *> tweens);
    void Play();
    void TestAdd();

    void onCreate() override;
};
