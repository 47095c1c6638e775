// Vectors, rotations and matrices. World space is left-handed with y up; angles are in degrees.
#pragma once

#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Mat4 = glm::mat4;
using Quat = glm::quat;

// Rotates about z, then x, then y.
Quat rotationFromEuler(Vec3 degrees);
// The inverse of rotationFromEuler. Each angle is at least 0 and less than 360.
Vec3 eulerFromRotation(const Quat &rotation);
