/*
 * Writes made-up model files for benchmarks: a wavy sheet in several mesh and point formats, a row
 * of cubes, and bare height samples. The sheet's writers build a Grid from the wanted size and
 * walk it by vertex and triangle number. Formats with shared vertices list them in index order
 * first, so that the faces can refer to them by number; STL and DXF repeat the coordinates in each
 * triangle. Grid stores only its side and works out the rest on demand, so the content follows
 * from the size alone.
 */
#include "generated_models.h"

#include <fmt/format.h>

#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <stdexcept>

namespace tsrn::bench {
namespace {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// Opened as binary, so that line ends stay one byte and raw values aren't altered on Windows. The
// returned handle closes the file when the writer leaves its scope.
File Create(const std::string& path) {
    File file(std::fopen(path.c_str(), "wb"), std::fclose);
    if (!file) throw std::runtime_error("cannot write " + path);
    return file;
}

// Copies the value's bytes in the machine's own order, so T must be a plain type without pointers
// or padding.
template <class T>
void WriteRaw(const File& file, const T& value) {
    std::fwrite(&value, sizeof value, 1, file.get());
}

/// A square of vertices, numbered row by row, with Y up.
class Grid {
public:
    // Two triangles fill a cell, and n cells in a row need n + 1 vertices. For 1000 triangles, the
    // root of 500 rounds to 22 cells, so the side is 23 and the grid has 968 triangles.
    explicit Grid(int triangles) : side_(static_cast<int>(std::lround(std::sqrt(triangles / 2.0))) + 1) {}

    int vertexCount() const { return side_ * side_; }
    int triangleCount() const { return 2 * (side_ - 1) * (side_ - 1); }

    std::array<float, 2> Uv(int vertex) const {
        // The divisor is the side, not the side less one, so the last vertex stays below 1: 22/23
        // for a side of 23.
        return {static_cast<float>(vertex % side_) / side_, static_cast<float>(vertex / side_) / side_};
    }

    std::array<float, 3> Position(int vertex) const {
        const auto [u, v] = Uv(vertex);
        return {u * kWidth, std::sin(u * kWaves) * std::cos(v * kWaves), v * kWidth};
    }

    std::array<float, 3> Normal(int vertex) const {
        const auto [u, v] = Uv(vertex);
        // The normal is (-dh/dx, 1, -dh/dz) of the height in Position. The derivative of the
        // cosine is negative, which makes z positive here. Change both methods together.
        const float x = -kWaves / kWidth * std::cos(u * kWaves) * std::cos(v * kWaves);
        const float z = kWaves / kWidth * std::sin(u * kWaves) * std::sin(v * kWaves);
        // At least 1 because of the middle term, so the divisions below can't fail.
        const float length = std::hypot(x, 1.0f, z);
        return {x / length, 1 / length, z / length};
    }

    std::array<int, 3> Triangle(int index) const {
        const int cell = index / 2;
        // A row has one vertex more than it has cells, so each finished row adds one. With a side
        // of 23, cell 22 starts the second row at vertex 22 + 1 = 23.
        const int corner = cell + cell / (side_ - 1);
        // Both triangles run in the order that makes them face up, as Normal does.
        if (index % 2 == 0) return {corner, corner + side_, corner + 1};
        return {corner + 1, corner + side_, corner + side_ + 1};
    }

private:
    static constexpr float kWidth = 100;
    static constexpr float kWaves = 40;
    int side_;
};

// High byte first on every machine: 300 metres become the bytes 1 and 44.
void WriteSrtmSample(const File& file, int metres) {
    WriteRaw(file, std::array{static_cast<std::uint8_t>(metres >> 8), static_cast<std::uint8_t>(metres)});
}

}  // namespace

void WriteObjGrid(const std::string& path, int size) {
    const File file = Create(path);
    const Grid grid(size);
    const auto writeList = [&](const char* keyword, auto valuesAt) {
        for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
            fmt::print(file.get(), "{} {:.6f}\n", keyword, fmt::join((grid.*valuesAt)(vertex), " "));
        }
    };
    writeList("v", &Grid::Position);
    writeList("vt", &Grid::Uv);
    writeList("vn", &Grid::Normal);
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        // The three lists have the same length and order, so one number serves for position,
        // texture and normal. OBJ counts from 1.
        fmt::print(file.get(), "f {0}/{0}/{0} {1}/{1}/{1} {2}/{2}/{2}\n", a + 1, b + 1, c + 1);
    }
}

void WriteStlGrid(const std::string& path, int size) {
    const File file = Create(path);
    const Grid grid(size);
    WriteRaw(file, std::array<char, 80>{"grid"});
    // Binary STL needs this 32-bit count right after the 80-byte header, and it must match the
    // number of facets that follow.
    WriteRaw(file, std::int32_t{grid.triangleCount()});
    for (int index = 0; index < grid.triangleCount(); ++index) {
        // Taken from the surface at the first corner, not from the triangle's plane.
        WriteRaw(file, grid.Normal(grid.Triangle(index)[0]));
        for (const int vertex : grid.Triangle(index)) WriteRaw(file, grid.Position(vertex));
        WriteRaw(file, std::uint16_t{0});
    }
}

void WriteDxfGrid(const std::string& path, int size) {
    const File file = Create(path);
    const Grid grid(size);
    fmt::print(file.get(), "0\nSECTION\n2\nENTITIES\n");
    for (int index = 0; index < grid.triangleCount(); ++index) {
        fmt::print(file.get(), "0\n3DFACE\n8\nGRID\n");
        for (int corner = 0; corner < 4; ++corner) {
            // A 3DFACE has four corners; naming the third one twice makes it a triangle.
            const auto [x, y, z] = grid.Position(grid.Triangle(index)[std::min(corner, 2)]);
            // The corner completes the group codes: corner 2 gives 12, 22 and 32. Y up becomes Z
            // up, and negating z keeps the sheet from being mirrored.
            fmt::print(file.get(), " 1{0}\n{1:.6f}\n 2{0}\n{2:.6f}\n 3{0}\n{3:.6f}\n", corner, x, -z, y);
        }
    }
    fmt::print(file.get(), "0\nENDSEC\n0\nEOF\n");
}

void WriteNastranGrid(const std::string& path, int size) {
    const File file = Create(path);
    const Grid grid(size);
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        fmt::print(file.get(), "GRID,{},,{:.4f}\n", vertex + 1, fmt::join(grid.Position(vertex), ","));
    }
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        fmt::print(file.get(), "CTRIA3,{},1,{},{},{}\n", index + 1, a + 1, b + 1, c + 1);
    }
}

void WriteTecplotGrid(const std::string& path, int size) {
    const File file = Create(path);
    const Grid grid(size);
    fmt::print(file.get(),
               "TITLE     = \"Grid\"\nVARIABLES = \"X\",\"Y\",\"Z\"\nZONE T=\"Grid\"\n"
               " Nodes={}, Elements={}, ZONETYPE=FETriangle\n DATAPACKING=POINT\n",
               grid.vertexCount(), grid.triangleCount());
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        fmt::print(file.get(), "{:.6f}\n", fmt::join(grid.Position(vertex), " "));
    }
    for (int index = 0; index < grid.triangleCount(); ++index) {
        const auto [a, b, c] = grid.Triangle(index);
        fmt::print(file.get(), "{} {} {}\n", a + 1, b + 1, c + 1);
    }
}

void WriteXyzScan(const std::string& path, int size) {
    const File file = Create(path);
    const Grid grid(size);
    fmt::print(file.get(), "TSRN_XYZ V01.00 Scan A\nAxisSystem CRHS\nData\n");
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        const auto [x, height, y] = grid.Position(vertex);
        fmt::print(file.get(), "{:.6f} {:.6f} {:.6f}\n", x, y, height);
    }
}

void WriteObjCubes(const std::string& path, int size) {
    const File file = Create(path);
    for (int cube = 0; cube < size; ++cube) {
        for (int corner = 0; corner < 8; ++corner) {
            // The bits of the corner number are x, y and z, so corner 5 lies at (1, 0, 1) of its
            // cube. A step of 2 leaves a gap between neighbours.
            fmt::print(file.get(), "v {} {} {}\n", 2 * cube + corner % 2, corner / 2 % 2, corner / 4);
        }
        // Negative numbers count back from the latest vertex, so the same faces fit each cube as
        // long as they directly follow its eight vertices.
        fmt::print(file.get(),
                   "usemtl cube{}\nf -8 -6 -5 -7\nf -4 -3 -1 -2\nf -8 -7 -3 -4\nf -6 -2 -1 -5\nf -8 -4 -2 -6\n"
                   "f -7 -5 -1 -3\n",
                   cube);
    }
}

void WriteSrtmTile(const std::string& path, int size) {
    constexpr int kHighest = 2999;
    const File file = Create(path);
    // The heights climb from 0 to 2998 and then start again at 0, regardless of where a row ends.
    for (int sample = 0; sample < size; ++sample) WriteSrtmSample(file, sample % kHighest);
}

void WriteSrtmHills(const std::string& path, int size) {
    constexpr double kMeanHeight = 20;
    constexpr double kRadiansPerSample = 0.02;
    const File file = Create(path);
    const int side = static_cast<int>(std::lround(std::sqrt(size)));
    for (int row = 0; row < side; ++row) {
        for (int column = 0; column < side; ++column) {
            const double wave = std::sin(row * kRadiansPerSample) * std::cos(column * kRadiansPerSample);
            // The wave lies between -1 and 1, so heights stay within 0 and 40 and never turn
            // negative.
            WriteSrtmSample(file, static_cast<int>(kMeanHeight * (1 + wave)));
        }
    }
}

}  // namespace tsrn::bench
