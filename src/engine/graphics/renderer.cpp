#include "engine/graphics/renderer.h"

#include "engine/graphics/recording_renderer.h"

#include <utility>

namespace {

Renderer *inUse = nullptr;

} // namespace

Renderer &Renderer::current() {
    static RecordingRenderer recording;
    return inUse ? *inUse : recording;
}

Renderer *Renderer::setCurrent(Renderer *renderer) {
    return std::exchange(inUse, renderer);
}
