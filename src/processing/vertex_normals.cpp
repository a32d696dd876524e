/*
 * Averages the face normals around each vertex, and judges the normals that came with a mesh.
 * Smoothing starts from flat normals, groups the face corners by vertex and replaces a corner's
 * normal by the average that its fan yields. The results show in a record's normalsMode, in the
 * staysFlat of its faces and in the smoothing of the material. In the other direction, normals are
 * compared across shared edges to find the crease angle that suits them best.
 */
#include "processing/vertex_normals.h"

#include "core/angles.h"
#include "core/layer.h"
#include "core/value_gap.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/material_setters.h"
#include "processing/normal_fan.h"

namespace tsrn {
namespace {

constexpr double kNormalTolerance = 0.0001;

struct Corner {
    int face;
    int corner;
};

/// The face corners of a mesh, grouped by their vertex.
class CornersByVertex {
public:
    // A counting sort. Counting one place too high makes ends_[v] the start of vertex v's group
    // after the partial sum, and filling moves it on to the group's end. With 2, 0 and 3 corners
    // at three vertices, ends_ goes from 0 2 0 3 to 0 2 2 5 and finishes as 2 2 5 5.
    explicit CornersByVertex(const Geometry& mesh) : ends_(mesh.vertexCount() + 1) {
        ForEachCorner(mesh, [&](int vertex, Corner) { ++ends_[vertex + 1]; });
        std::partial_sum(ends_.begin(), ends_.end(), ends_.begin());
        corners_.resize(ends_.back());
        ForEachCorner(mesh, [&](int vertex, Corner corner) { corners_[ends_[vertex]++] = corner; });
    }

    std::span<const Corner> operator[](int vertex) const {
        return {corners_.begin() + (vertex == 0 ? 0 : ends_[vertex - 1]), corners_.begin() + ends_[vertex]};
    }

private:
    template <class Visit>
    static void ForEachCorner(const Geometry& mesh, Visit visit) {
        for (int index = 0; index < mesh.faceCount(); ++index) {
            const tag_CONNECT& face = mesh.faces[index];
            if (!mesh.HasCorners(face)) continue;
            for (int corner = 0; corner < 3; ++corner) visit(face.c[corner], Corner{index, corner});
        }
    }

    std::vector<std::size_t> ends_;
    std::vector<Corner> corners_;
};

double CornerAngle(const Geometry& mesh, const tag_CONNECT& face, int corner) {
    const Vec3& apex = mesh.CornerPosition(face, corner);
    return AngleBetweenVectors(mesh.CornerPosition(face, (corner + 2) % 3) - apex,
                               mesh.CornerPosition(face, (corner + 1) % 3) - apex);
}

bool AllNormalsNear(const tag_CONNECT& face, const Vec3f& wanted) {
    return std::ranges::all_of(face.normal,
                               [&](const Vec3f& normal) { return Gap(normal, wanted) <= kNormalTolerance; });
}

/// For each whole degree between two faces: at how many more ends of edges the normals run on smoothly than not. Those
/// between the sides of a cone do so at its foot, though not always at its tip.
using EdgeSurplus = std::array<int, 181>;

void CompareSmoothAndHardEdges(const Geometry& mesh, EdgeSurplus& surplus) {
    struct Side {
        const tag_CONNECT* face = nullptr;
        int start = 0;
    };
    std::vector<Side> sides(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (!mesh.HasEdges(face)) continue;
        const Vec3 own = ToVec3(FaceNormalF(mesh, face));
        for (int start = 0; start < 3; ++start) {
            // Leaves this face at the edge and takes out the one met before it, so a pair is
            // compared when its second face arrives. A third face is compared with the second.
            const Side other = std::exchange(sides[face.e[start]], {&face, start});
            if (!other.face) continue;
            const auto& normals = other.face->normal;
            const double angle = AngleBetweenVectors(own, ToVec3(FaceNormalF(mesh, *other.face)));
            for (const double gap : {Gap(face.normal[start], normals[(other.start + 1) % 3]),
                                     Gap(face.normal[(start + 1) % 3], normals[other.start])}) {
                // The angle is cut to whole degrees, so 30.7 counts under 30. The ends vote
                // separately: an edge that is smooth at one and hard at the other adds nothing.
                surplus[static_cast<int>(angle)] += gap < kSmoothEdgeGap ? 1 : -1;
            }
        }
    }
}

void MarkStaysFlat(Geometry& mesh, bool flat) {
    for (tag_CONNECT& face : mesh.faces) face.staysFlat = flat;
}

void CleanUpRecordNormals(tag_DXF_DATA& record) {
    bool allFlat = true;
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) {
            normal = ToVec3f(NormalizeXYZ(ToVec3(normal)));
            if (normal != Vec3f{}) continue;
            normal = FaceNormalF(record, face);
            face.hasOwnNormals = false;
        }
        // Once a face differs the comparison is skipped, but the loop goes on, as the remaining
        // normals still need normalizing.
        allFlat = allFlat && AllNormalsNear(face, FaceNormalF(record, face));
    }
    if (!allFlat) return;
    record.normalsMode = 0;
    // Keeps SetWrittenNormals from rounding off faces that were delivered flat.
    MarkStaysFlat(record, true);
}

void SetSmoothNormals(Geometry& mesh, double smoothingAngle) {
    const CornersByVertex cornersAt(mesh);
    SetFaceNormals(mesh);

    NormalFan fan(smoothingAngle);
    std::vector<NormalFan::Face> faces;
    for (int vertex = 0; vertex < mesh.vertexCount(); ++vertex) {
        const std::span<const Corner> corners = cornersAt[vertex];
        faces.clear();
        for (const auto [index, corner] : corners) {
            const tag_CONNECT& face = mesh.faces[index];
            // The flat normals of the whole vertex are collected before any is overwritten, so the
            // order of the corners does not affect the averages.
            faces.push_back({ToVec3(face.normal[corner]), CornerAngle(mesh, face, corner)});
        }
        fan.Assign(faces);
        for (const auto [index, corner] : corners) {
            Vec3f& normal = mesh.faces[index].normal[corner];
            if (const auto average = fan.AverageAround(ToVec3(normal))) normal = ToVec3f(*average);
        }
    }
}

}  // namespace

void CalculateVertexNormals(tag_DXF_DATA& record, double smoothingAngle) {
    if (record.faces.empty()) return;
    SetSmoothNormals(record, smoothingAngle);
    record.normalsMode = 1;
}

void SetWrittenNormals(Geometry& mesh, const tag_MATERIAL& material) {
    if (!material.smoothing) return SetFaceNormals(mesh);
    // Smoothing that is merely switched on gets a right angle, which leaves the sides of a box apart. Half a turn does
    // so to those of a sheet.
    constexpr double kRightAngle = 90, kMargin = 0.5;
    // Half a turn becomes 179.5. An angle less than half a degree from 90, such as 89.7 or 90.3,
    // becomes 89.5, while 91 stays.
    double degrees = std::min(ToDegrees(material.smoothingAngle), kHalfTurn - kMargin);
    if (std::abs(degrees - kRightAngle) < kMargin) degrees = kRightAngle - kMargin;
    SetSmoothNormals(mesh, degrees);
    // Has to come last, because the smoothing covers these faces too. Their normals still count in
    // the averages of their neighbours.
    for (tag_CONNECT& face : mesh.faces) {
        if (face.staysFlat) face.normal.fill(FaceNormalF(mesh, face));
    }
}

void CalculateLayerVertexNormals(tag_LAYER_DATA& layer, double smoothingAngle) {
    for (tag_DXF_DATA& record : layer.records()) {
        if (record.faces.empty()) continue;
        CalculateVertexNormals(record, smoothingAngle);
        SetMaterialSmoothing(layer.material, true);
    }
}

bool EraseLayerVertexNormals(tag_LAYER_DATA& layer) {
    bool erased = false;
    for (tag_DXF_DATA& record : layer.records()) {
        if (!record.faces.empty() && std::exchange(record.normalsMode, 0) != 0) erased = true;
        // Otherwise faces marked by CleanUpRecordNormals would stay flat in SetWrittenNormals even
        // with smoothing switched on again.
        MarkStaysFlat(record, false);
    }
    SetMaterialSmoothing(layer.material, false);
    return erased;
}

void CleanUpVertexNormals(RecordList& records) {
    for (tag_DXF_DATA& record : records) {
        if (record.faces.empty() || record.normalsMode == 0) continue;
        CleanUpRecordNormals(record);
        if (record.normalsMode != 0 && record.layer()) SetMaterialSmoothing(record.layer()->material, true);
    }
}

bool HasOwnNormals(const tag_DXF_DATA& mesh) {
    return mesh.normalsMode != 0 &&
           std::ranges::any_of(mesh.faces, [](const tag_CONNECT& face) { return face.hasOwnNormals; });
}

float CreaseAngle(const tag_LAYER_DATA& layer, float widest) {
    EdgeSurplus surplus{};
    for (const tag_DXF_DATA& record : layer.records()) {
        if (HasOwnNormals(record)) CompareSmoothAndHardEdges(record, surplus);
    }
    // The angle that is right for most edges, in the middle of those that are equally right.
    int sum = 0, most = 0, first = -1, last = -1;
    for (int degrees = 0; degrees < std::ssize(surplus); ++degrees) {
        // The balance of smooth over hard ends among all edges up to this degree, which is what
        // smoothing that far would gain.
        sum += surplus[degrees];
        if (sum > most) {
            most = sum;
            first = last = degrees;
        } else if (sum == most && last == degrees - 1) {
            // Extends only an unbroken run; an equal sum after a dip changes nothing. A run may
            // begin at -1, which stands for smoothing no edge.
            last = degrees;
        }
    }
    // The best run has no upper limit. This is also the way out when no record has normals of its
    // own and every sum is 0.
    if (last == std::ssize(surplus) - 1) return widest;
    // Degree d stands for angles below d + 1, hence the 1. Smooth edges at 10 degrees and as many
    // hard ones at 90 give the run 10 to 89 and so 50.5 degrees. Hard ones alone give -1 to 89 and
    // so 45.
    return std::min(widest, static_cast<float>(ToRadians((first + last) / 2.0 + 1)));
}

}  // namespace tsrn
