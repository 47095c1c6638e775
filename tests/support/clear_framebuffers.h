// Simulates a graphics card that loses everything drawn into framebuffers while the computer sleeps, but keeps the loaded textures.
#pragma once

#include <GLES3/gl3.h>

// Fills all framebuffers with magenta and the nearest depth, which hides everything drawn afterwards. If the game continues to use a
// framebuffer without clearing and drawing it again, the mistake is then easy to see.
inline void clearFramebuffers() {
    constexpr GLuint kMaxFramebuffers = 1000; // drivers number them from 1
    glClearColor(1, 0, 1, 1);
    glClearDepthf(0);
    for (GLuint framebuffer = 1; framebuffer < kMaxFramebuffers; ++framebuffer)
        if (glIsFramebuffer(framebuffer)) {
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
            glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        }
    glClearDepthf(1); // the default
}
