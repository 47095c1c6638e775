// How the tiles of a table lie, as their objects show it. Positions are as seen from the seat to which a tile belongs.
#pragma once

#include "table/view/tile_set.h"

#include <glm/matrix.hpp>

// A direction or position as somebody sees it who sits at one of the edges of the table and looks at its centre.
struct SeatView {
    float right, up, forward;
};
// The seats 0 to 3 follow each other to the right around the table.
inline SeatView seenFrom(int seat, Vec3 vector) {
    switch (seat) {
    case 0: return {vector.x, vector.y, vector.z};
    case 1: return {vector.z, vector.y, -vector.x};
    case 2: return {-vector.x, vector.y, -vector.z};
    default: return {-vector.z, vector.y, vector.x};
    }
}

// The body of a tile with its animation, in the coordinates of the scene.
struct VisibleTile {
    VisibleTile(const TileSet &tiles, int value) : value(value), isMoving(tiles.clips(value).isPlaying()) {
        const SceneObject &mesh = *tiles.tile(value).child("Pose")->child("Mesh");
        const Mat4 &matrix = mesh.worldMatrix();
        const Vec3 width(matrix[0]), height(matrix[1]), depth(matrix[2]);
        centre = Vec3(matrix[3]);
        halfSize = 0.5f * (glm::abs(width) * TileModel::kSize.x + glm::abs(height) * TileModel::kSize.y + glm::abs(depth) * TileModel::kSize.z);
        top = glm::normalize(height);
        face = glm::normalize(depth);
        layer = mesh.layer();
        edgeColor = mesh.component<MeshRenderer>()->colors[1];
    }

    bool isOnTable() const { return centre.y > -0.1f; } // the tiles of the wall are below the table
    bool liesFaceUp() const { return face.y > 0.9f; }
    bool liesFaceDown() const { return face.y < -0.9f; }
    bool stands() const { return top.y > 0.9f; }
    float bottom() const { return centre.y - halfSize.y; }

    // Locked tiles are dark. The copies of the selected tile are red, those of a suggested move are orange.
    bool isDark() const { return edgeColor.r < 0.8f; }
    bool isRed() const { return edgeColor.r > edgeColor.g && edgeColor.b > 0.2f; }
    bool isOrange() const { return edgeColor.r > edgeColor.g && edgeColor.b < 0.2f; }

    int value;
    bool isMoving;
    Vec3 centre, halfSize;
    Vec3 top, face; // the directions of the upper end of the picture, and of the side that has it
    int layer;
    Color edgeColor;
};

// Returns whether two tiles lie in each other. They may touch.
inline bool overlap(const VisibleTile &a, const VisibleTile &b) {
    constexpr float kTolerance = 0.001f;
    const Vec3 distance = glm::abs(a.centre - b.centre), minDistance = a.halfSize + b.halfSize - kTolerance;
    return distance.x < minDistance.x && distance.y < minDistance.y && distance.z < minDistance.z;
}
