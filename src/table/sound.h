// Plays a sound, or does nothing in a program without sound: sound(&SoundManager::playTileHit).
#pragma once

#include "foundation/ui/sound_manager.h"

template <class... Parameters, class... Values>
void sound(void (SoundManager::*play)(Parameters...), Values... values) {
    if (SoundManager *sounds = SoundManager::share)
        (sounds->*play)(values...);
}
