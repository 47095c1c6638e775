#include "engine/scene/math.h"

#include <algorithm>
#include <cmath>

Quat rotationFromEuler(Vec3 degrees) {
    const Vec3 r = glm::radians(degrees);
    return glm::angleAxis(r.y, Vec3(0, 1, 0)) * glm::angleAxis(r.x, Vec3(1, 0, 0)) * glm::angleAxis(r.z, Vec3(0, 0, 1));
}

// Returns three angles in degrees, from 0 to 360, that together give this rotation: first about the z axis, then x, then y.
Vec3 eulerFromRotation(const Quat &rotation) {
    const glm::mat3 m = glm::mat3_cast(rotation);
    const float sinX = std::clamp(-m[2][1], -1.0f, 1.0f); // m[column][row]
    Vec3 r(std::asin(sinX), 0, 0);
    const bool areOthersDistinct = std::abs(sinX) < 0.99999f; // if x is 90 or -90 degrees, y and z rotate about the same axis
    if (areOthersDistinct) {
        r.y = std::atan2(m[2][0], m[2][2]);
        r.z = std::atan2(m[0][1], m[1][1]);
    } else {
        r.y = std::atan2(-m[0][2], m[0][0]); // z stays 0
    }
    Vec3 degrees = glm::degrees(r);
    for (int i = 0; i < 3; ++i) {
        if (degrees[i] < 0)
            degrees[i] += 360;
        if (degrees[i] >= 360)
            degrees[i] -= 360;
    }
    return degrees;
}
