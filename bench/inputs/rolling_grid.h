/*
 * Computes a wavy square sheet from vertex and triangle numbers, storing only the side, so that
 * writers for different formats describe the same surface.
 */
#pragma once

#include <array>
#include <cmath>

namespace tsrn::bench {

/// A square of vertices, numbered row by row, with Y up.
class RollingGrid {
public:
    // The count is rounded to whole cells: 5000 triangles give exactly 50 by 50 cells and a side
    // of 51. Zero gives one vertex and no triangles.
    explicit RollingGrid(int triangles) : side_(static_cast<int>(std::lround(std::sqrt(triangles / 2.0))) + 1) {}

    int side() const { return side_; }
    int vertexCount() const { return side_ * side_; }
    int triangleCount() const { return 2 * (side_ - 1) * (side_ - 1); }

    std::array<float, 2> Uv(int vertex) const {
        return {static_cast<float>(vertex % side_) / side_, static_cast<float>(vertex / side_) / side_};
    }

    std::array<float, 3> Position(int vertex) const {
        const auto [u, v] = Uv(vertex);
        return {u * kWidth, std::sin(u * kWaves) * std::cos(v * kWaves), v * kWidth};
    }

    std::array<float, 3> Normal(int vertex) const {
        const auto [u, v] = Uv(vertex);
        // Position's slopes, negated; a change to its formula must be repeated here.
        const float x = -kWaves / kWidth * std::cos(u * kWaves) * std::cos(v * kWaves);
        const float z = kWaves / kWidth * std::sin(u * kWaves) * std::sin(v * kWaves);
        const float length = std::hypot(x, 1.0f, z);
        return {x / length, 1 / length, z / length};
    }

    std::array<int, 3> Triangle(int index) const {
        const int cell = index / 2;
        // Skips the last vertex of each finished row, which starts no cell. With a side of 51,
        // cell 50 starts at vertex 51.
        const int corner = cell + cell / (side_ - 1);
        if (index % 2 == 0) return {corner, corner + side_, corner + 1};
        return {corner + 1, corner + side_, corner + side_ + 1};
    }

private:
    static constexpr float kWidth = 100;
    static constexpr float kWaves = 40;
    int side_;
};

}  // namespace tsrn::bench
