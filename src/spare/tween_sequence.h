// TweenSequence: plays tweens one after the other. At first, it contains three tweens that move, rotate and enlarge `Cube`. A
// tween that is added after the last one has finished does not start.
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
