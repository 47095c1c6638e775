// What some graphics cards do over the computer's sleep: loaded textures stay, whatever was drawn into is garbage.
#pragma once

#include <GLES3/gl3.h>

inline void loseWhatWasDrawn() {
    glClearColor(1, 0, 1, 1);
    glClearDepthf(0);
    for (GLuint frame = 1; frame < 1000; ++frame) // drivers count from 1
        if (glIsFramebuffer(frame)) {
            glBindFramebuffer(GL_FRAMEBUFFER, frame);
            glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        }
    glClearDepthf(1);
}
