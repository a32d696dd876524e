/*
 * Turns the text lines of one PolygonMesh block into cleaned triangles. BuildStkMesh compares the
 * lines with the announced counts, then feeds the vertex lines and after them the polygon lines to
 * a builder that lives for one mesh. That order matters, because corner numbers are checked
 * against the vertices already added and texture coordinates are looked up there. Polygons reach
 * the mesh through a PolygonIntake; then quads are taken apart, edges built, duplicates removed
 * and the faces flipped.
 */
#include "formats/stk/stk_mesh.h"

#include "core/state.h"
#include "io/word_scanner.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn {
namespace {

bool IsComplete(const StkMeshLines& lines) {
    const bool hasVertices =
        std::ssize(lines.data) == lines.vertexCount || std::ssize(lines.dataTx) == lines.vertexCount;
    return lines.vertexCount > 0 && hasVertices && lines.polygonCount > 0 &&
           std::ssize(lines.polys) == lines.polygonCount;
}

class StkMeshBuilder {
public:
    StkMeshBuilder(TTsrnBase& state, Geometry& mesh, bool textured)
        : mesh_(mesh), intake_(state, mesh, IntakeEdges::None), textured_(textured) {}

    void AddVertex(std::string_view line) {
        WordScanner words(line);
        const auto [x, y, z] = words.Doubles<3>();
        mesh_.vertices.Append({.position = {x, y, z}, .uv = textured_ ? Uv{words.Float(), words.Float()} : Uv{}});
    }

    /// False for a line that is neither a polygon nor a strip.
    bool AddPolygons(std::string_view line) {
        constexpr int kStripMark = -1;
        WordScanner words(line);
        const int first = words.Int();
        // "4 0 1 2 3" is a polygon with 4 corners; "-1 4 0 1 2 3" is a strip, whose count is the
        // second number.
        const int count = first == kStripMark ? words.Int() : first;
        if (count < 3) return false;
        ReadCorners(words, count);
        first == kStripMark ? AddStrip() : AddPolygon(corners_);
        return true;
    }

private:
    /// Missing numbers are 0. More than one of them adds no surface, so the stated count need not be trusted.
    void ReadCorners(WordScanner& words, int count) {
        corners_.clear();
        while (std::ssize(corners_) < count && !words.atEnd()) {
            // Widened to 64 bits first, since the absolute value of the lowest int does not fit an
            // int. A number past the last vertex becomes 0, so AddPolygon can index the vertices
            // without a check.
            const std::int64_t number = std::abs(std::int64_t{words.Int()});
            corners_.push_back(number < mesh_.vertexCount() ? static_cast<int>(number) : 0);
        }
        if (std::ssize(corners_) < count) corners_.push_back(0);
    }

    void AddStrip() {
        // Corners 0 1 2 3 give 0 1 2 and then 1 3 2: each odd triangle is swapped to run the same
        // way round as the even ones. Fewer than three corners give none.
        for (std::size_t k = 0; k + 2 < corners_.size(); ++k) {
            std::array triangle{corners_[k], corners_[k + 1], corners_[k + 2]};
            if (k % 2 == 1) std::swap(triangle[1], triangle[2]);
            AddPolygon(triangle);
        }
    }

    void AddPolygon(std::span<const int> corners) {
        uvs_.clear();
        if (textured_) {
            for (const int corner : corners) uvs_.push_back(mesh_.vertices[corner].uv);
        }
        intake_.AddPolygonToWorkArrays({.corners = corners, .uvs = uvs_});
    }

    Geometry& mesh_;
    PolygonIntake intake_;
    bool textured_;
    std::vector<int> corners_;
    std::vector<Uv> uvs_;
};

}  // namespace

std::optional<Geometry> BuildStkMesh(TTsrnBase& state, const StkMeshLines& lines, std::string_view name) {
    if (!IsComplete(lines)) return std::nullopt;
    Geometry mesh;
    const bool textured = !lines.dataTx.empty();
    StkMeshBuilder builder(state, mesh, textured);
    for (const std::string_view line : textured ? lines.dataTx : lines.data) builder.AddVertex(line);
    bool anyUsable = false;
    // The |= does not short-circuit, so every line is added even after a usable one was found.
    for (const std::string_view line : lines.polys) anyUsable |= builder.AddPolygons(line);
    if (!anyUsable) state.RaiseError();
    if (state.Failed()) return std::nullopt;

    TakeQuadsApart(mesh);
    BuildEdgesFromFaces(mesh);
    state.RemoveDuplicates(mesh, name);
    if (!mesh.IsMesh()) return std::nullopt;
    FlipRecordFaces(mesh);
    return mesh;
}

}  // namespace tsrn
