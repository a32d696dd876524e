/*
 * Writes the rolling grid's vertices as bare points, without triangles, in text formats and in
 * binary LAS. Most text writers only pass a line format to PrintPoints, which walks the grid row
 * by row and puts the height last. Scans take the size as triangles, clouds as points.
 */
#include "inputs/scans.h"

#include <cstdint>

#include "inputs/generated_file.h"
#include "inputs/rolling_grid.h"

namespace tsrn::bench {
namespace {

// A grid has about half as many vertices as triangles, so a cloud asks for twice its size. 5000
// points become 10000 triangles, a side of 72 and 5184 points.
constexpr int kTrianglesPerPoint = 2;

/// `pointFormat` is given x, y and the height.
void PrintPoints(GeneratedFile& file, int triangles, fmt::format_string<double, double, double> pointFormat,
                 double scale = 1) {
    const RollingGrid grid(triangles);
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        const auto [x, height, y] = grid.Position(vertex);
        file.Print(pointFormat, x * scale, y * scale, double{height});
    }
}

/// Version 1.2, with points of format 2.
void PutLasHeader(GeneratedFile& file, std::int32_t points, double unit) {
    constexpr std::int16_t kHeaderSize = 227;
    constexpr std::int16_t kPointSize = 26;
    constexpr std::size_t kBeforeVersion = 24;
    constexpr std::size_t kBeforeHeaderSize = 94;
    file.Print("LASF");
    // Pads to an absolute offset, which works because the file is still shorter than that offset.
    file.Pad(kBeforeVersion);
    file.Print("\1\2");
    file.Pad(kBeforeHeaderSize);
    // The header size appears twice because the points start directly after it, with no records
    // between. The fields' types set their widths, so they must not change.
    file.Put(kHeaderSize, std::int32_t{kHeaderSize}, std::int32_t{0}, '\2', kPointSize, points);
    file.Put(std::array<std::int32_t, 5>{points}, unit, unit, unit);
    file.Pad(kHeaderSize);
}

}  // namespace

void WriteXyzScan(const std::string& path, int size) {
    GeneratedFile file(path);
    file.Print("TSRN_XYZ V01.00 Scan A\nAxisSystem CRHS\nData\n");
    PrintPoints(file, size, "{:.6f} {:.6f} {:.6f}\n");
}

void WriteGeoGratisScan(const std::string& path, int size) {
    constexpr double kDegreesPerUnit = 0.01;
    GeneratedFile file(path);
    file.Print("X,Y,Z\n");
    PrintPoints(file, size, "{:.8f},{:.8f},{:.3f}\n", kDegreesPerUnit);
}

void WriteMaxNcScan(const std::string& path, int size) {
    GeneratedFile file(path);
    const RollingGrid grid(size);
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        const auto [x, height, y] = grid.Position(vertex);
        // A row's Y is given once and holds for the X lines that follow.
        if (vertex % grid.side() == 0) file.Print("Y{:.4f}Z{:.4f}\n", y, height);
        file.Print("X{:.4f}Z{:.4f}\n", x, height);
    }
}

void WriteShopBotScan(const std::string& path, int size) {
    GeneratedFile file(path);
    PrintPoints(file, size, "M3,{:.4f},{:.4f},{:.4f}\n");
}

void WriteDxfScan(const std::string& path, int size) {
    GeneratedFile file(path);
    file.Print("0\nSECTION\n2\nENTITIES\n");
    PrintPoints(file, size, "0\nPOINT\n8\nPROBE\n10\n{:.6f}\n20\n{:.6f}\n30\n{:.6f}\n");
    file.Print("0\nENDSEC\n0\nEOF\n");
}

void WriteXyzCloud(const std::string& path, int size) {
    GeneratedFile file(path);
    PrintPoints(file, size * kTrianglesPerPoint, "{:.6f} {:.6f} {:.6f}\n");
}

void WriteLasCloud(const std::string& path, int size) {
    constexpr double kUnit = 0.001;
    constexpr std::array<char, 8> kPulse{};
    // Maps 0 to 1 onto 16 bits, so negative heights must lose their sign first.
    const auto channel = [](float share) { return static_cast<std::uint16_t>(share * UINT16_MAX); };
    GeneratedFile file(path);
    const RollingGrid grid(size * kTrianglesPerPoint);
    PutLasHeader(file, grid.vertexCount(), kUnit);
    for (int vertex = 0; vertex < grid.vertexCount(); ++vertex) {
        const auto [x, height, y] = grid.Position(vertex);
        const auto [u, v] = grid.Uv(vertex);
        // LAS stores whole multiples of the header's scale: 12.5 becomes 12500.
        for (const float value : {x, y, height}) file.Put(static_cast<std::int32_t>(value / kUnit));
        // With the 12 bytes of coordinates, 8 and 6 more make the 26 declared as the point size.
        file.Put(kPulse, channel(u), channel(v), channel(std::abs(height)));
    }
}

}  // namespace tsrn::bench
