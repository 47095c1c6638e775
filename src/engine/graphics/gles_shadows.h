// Two kinds of shadow: those that a light throws, from a picture of what it sees; and the soft darkness around the foot of
// whatever stands on the ground, which costs next to nothing.
#pragma once

#include "engine/graphics/gles_instances.h"

class GlesShadows {
public:
    static constexpr int kSize = 1024;

    GlesShadows();
    ~GlesShadows();
    // What the light sees, with depths from 0 to 1.
    static Mat4 lightView(const Light &light);
    void drawMap(const GlesInstances &instances, const std::vector<GlesInstances::Run> &runs, const Mat4 &lightView);
    GLuint map() const { return map_; }
    // Into the frame that is bound, on top of the ground.
    void drawFeet(const GlesInstances &instances, const std::vector<GlesInstances::Run> &runs, const Mat4 &viewProjection, const Light &light) const;

private:
    GlProgram mapProgram_, footProgram_;
    GLint mapView_, footView_, footLow_, footHigh_, footGround_;
    GLuint map_ = 0, frame_ = 0, footArray_ = 0;
};
