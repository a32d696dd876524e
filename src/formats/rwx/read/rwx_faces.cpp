/*
 * Turns the operands of a vertex or face line into mesh content. A vertex is added and placed by
 * the matrix first, then its options go into the vertex itself and into a list of traits that runs
 * parallel to the vertices. A face is read into corner indices and handed to the intake, after
 * which the new triangles consult the traits of their corners for texture coordinates and winding.
 * The vertices of a face therefore have to be there before it.
 */
#include "formats/rwx/read/rwx_faces.h"

#include <algorithm>
#include <limits>

#include "core/text.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::rwx {
namespace {

bool AllHave(bool VertexTraits::* trait, const ClumpMesh& mesh, std::span<const int> corners) {
    return std::ranges::all_of(corners, [&](int corner) { return mesh.TraitsOf(corner).*trait; });
}

void ReadVertexOptions(tag_FVECTOR& vertex, VertexTraits& traits, WordScanner& operands, std::vector<Rgb>& prelights) {
    // Exactly two words that belong to no keyword and no comment are texture coordinates too.
    std::array<std::string_view, 2> bare;
    std::size_t bareCount = 0;
    bool hasKeyword = false;
    bool inComment = false;
    while (!operands.atEnd()) {
        const std::string_view word = operands.Word();
        if (EqualsNoCase(word, "UV")) {
            vertex.uv = {operands.Float(), operands.Float()};
            traits.hasUv = true;
            hasKeyword = true;
        } else if (EqualsNoCase(word, "Normal")) {
            operands.Doubles<3>();
        } else if (EqualsNoCase(word, "prelight") || EqualsNoCase(word, "#!prelight")) {
            const Rgb color{operands.Float(), operands.Float(), operands.Float()};
            hasKeyword = true;
            if (color == Rgb{}) continue;
            // The place is taken before the push and 0 means none, so the list must already hold
            // an entry when the first prelight arrives.
            traits.prelight = prelights.size();
            prelights.push_back(color);
        } else if (inComment || word.starts_with('#')) {
            inComment = true;
        } else if (bareCount++ < bare.size()) {
            // The count runs on past two although only two words are stored: "0.5 0.25" gives
            // coordinates, "0.5 0.25 1" counts three and gives none.
            bare[bareCount - 1] = word;
        }
    }
    if (hasKeyword || bareCount != bare.size()) return;
    vertex.uv = {TextToFloat(bare[0]), TextToFloat(bare[1])};
    traits.hasUv = true;
}

// Decided for each triangle by itself: one corner without coordinates, or without traits, leaves
// the whole triangle without.
void TakeUvsFromVertices(const ClumpMesh& mesh, tag_CONNECT& face) {
    face.hasUV = AllHave(&VertexTraits::hasUv, mesh, face.c);
    if (face.hasUV)
        std::ranges::transform(face.c, face.uv.begin(), [&](int corner) { return mesh.vertices[corner].uv; });
}

}  // namespace

void AddVertex(ClumpMesh& mesh, WordScanner& operands, const Matrix4& matrix, std::vector<Rgb>& prelights) {
    const auto [x, y, z] = operands.Doubles<3>();
    const int index = mesh.AddVertex({x, y, z});
    TransformGeometry(mesh, matrix, {index, mesh.faceCount()});
    // Pushed for each vertex added here, so that a vertex and its traits share one index.
    mesh.traits.push_back({.mirrored = Mirrors(matrix)});
    ReadVertexOptions(mesh.vertices[index], mesh.traits.back(), operands, prelights);
}

bool Face::Read(WordScanner& operands, std::int64_t count) {
    corners.clear();
    while (std::ssize(corners) < count) {
        if (operands.atEnd()) {
            corners.clear();
            return false;
        }
        // Widened before the subtraction, so that the lowest int cannot overflow: 1 gives 0, 0
        // gives 1 and -3 gives 4.
        const std::int64_t index = std::abs(std::int64_t{operands.Int()} - 1);
        corners.push_back(static_cast<int>(std::min<std::int64_t>(index, std::numeric_limits<int>::max())));
    }
    tag = EqualsNoCase(operands.Word(), "Tag") ? operands.Int() : 0;
    return true;
}

void AddPolygon(PolygonIntake& intake, ClumpMesh& mesh, const Face& face, tag_LAYER_DATA& layer) {
    if (face.corners.size() < 3) return;
    const int firstFace = mesh.faceCount();
    intake.AddPolygonToWorkArrays({.corners = face.corners, .part = face.tag, .faceLayer = &layer});
    for (int index = firstFace; index < mesh.faceCount(); ++index) TakeUvsFromVertices(mesh, mesh.faces[index]);

    // The matrix may have changed since the vertices were given, and it is theirs that counts.
    if (AllHave(&VertexTraits::mirrored, mesh, face.corners)) ReverseWinding(mesh, firstFace);
}

}  // namespace tsrn::rwx
