#include "spare/tween_sequence.h"

SCENE_FIELDS(TweenSequence, Cube)

void TweenSequence::onCreate() {
    TestAdd();
    Play();
}

// Adds tweens to the end of the sequence. Each tween starts the next one when it has finished.
void TweenSequence::AddTween(std::initializer_list<Tween *> tweens) {
    for (Tween *tween : tweens) {
        tween->setEnabled(false);
        if (Tween *last = Tweeners.empty() ? nullptr : Tweeners.back().get())
            last->finished = Callback([next = Ref<Tween>(tween)] {
                if (next)
                    next->playForward();
            });
        Tweeners.emplace_back(tween);
    }
}

void TweenSequence::Play() {
    if (!Tweeners.empty() && Tweeners.front())
        Tweeners.front()->playForward();
}

void TweenSequence::TestAdd() {
    auto &position = Cube->add<TweenPosition>();
    auto &rotation = Cube->add<TweenRotation>();
    auto &scale = Cube->add<TweenScale>();
    position.to = Vec3(1.5f);
    rotation.to = Vec3(45);
    scale.to = Vec3(2);
    AddTween({&position, &rotation, &scale});
}
