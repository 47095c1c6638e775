// Backdrop: covers the screen with everything that lies behind it, out of focus and darker. Boxes and modal windows have one, so
// that they do not cut anything in half. With a graphics card, it fades in and out with them. The colour is that of the dimmed light.
#pragma once

#include "engine/scene/tween.h"
#include "engine/widgets/widget.h"

class Backdrop : public Widget {
public:
    void onCreate() override;
    void onEnable() override;
    void onDisable() override;
    void onFrame() override;

protected:
    void build(std::vector<WidgetQuad> &quads) override;

private:
    TextureRef texture_;
    Ref<Tween> windowTween_; // null if the window appears at once
    bool fades_ = true;
};
