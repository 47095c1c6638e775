// Simulates a graphics card that loses everything drawn into framebuffers while the computer sleeps, but keeps the loaded textures.
#pragma once

#include <GLES3/gl3.h>

inline void clearFramebuffers() {
    constexpr GLuint kMaxFramebuffers = 1000; // drivers number them from 1
    glClearColor(1, 0, 1, 1);
    glClearDepthf(0);
    for (GLuint framebuffer = 1; framebuffer < kMaxFramebuffers; ++framebuffer)
        if (glIsFramebuffer(framebuffer)) {
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
            glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        }
    glClearDepthf(1);
}
