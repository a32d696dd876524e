#include "processing/quads/triangle_pairing.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/triangulation/planar_outline.h"

namespace tsrn {
namespace {

constexpr int kNoFace = -1;
constexpr double kFirstCornerAngle = 90;
constexpr double kCornerAngleStep = 5;
constexpr double kAngleSlack = 0.001;
/// The diagonals of a rectangle are equal; the strict sweep wants the shorter at least this share of the longer.
constexpr double kLeastDiagonalRatio = 0.94;
constexpr float kNeverAQuad = std::numeric_limits<float>::infinity();

enum class Sweep { Strict, Relaxed };

/// Which faces count as neighbours.
enum class Scope { All, Unpaired };

/// The corners of a quad whose diagonal joins corners 0 and 2.
using Quad = std::array<Vec3, 4>;

/// The two faces at an edge and, once measured, the shape of the quad that they would make.
struct Hinge {
    int first = kNoFace;
    int second = kNoFace;
    float widestCorner = kNeverAQuad;
    bool measured = false;
    bool evenDiagonals = false;
    bool crossDiagonalInside = false;
};

bool DiagonalLiesInside(const std::array<PlanePoint, 4>& flat, int start) {
    const PlanePoint diagonal = flat[start + 2] - flat[start];
    return CrossProduct(diagonal, flat[start + 1] - flat[start]) *
               CrossProduct(diagonal, flat[(start + 3) % 4] - flat[start]) <
           0;
}

/// The angle between two directions; infinite when one of them has no length.
double AngleOrNever(const Vec3& a, const Vec3& b) {
    const Vec3 first = NormalizeXYZ(a);
    const Vec3 second = NormalizeXYZ(b);
    return first == Vec3{} || second == Vec3{} ? kNeverAQuad : AngleBetweenVectors(first, second);
}

void MeasureQuad(const Quad& q, double largestFold, Hinge& hinge) {
    const double fold = AngleOrNever(CrossProduct(q[2] - q[0], q[1] - q[0]), CrossProduct(q[0] - q[2], q[3] - q[2]));
    if (!(fold < kAngleSlack || fold <= largestFold)) return;
    hinge.widestCorner =
        static_cast<float>(std::max(AngleOrNever(q[3] - q[0], q[1] - q[0]), AngleOrNever(q[3] - q[2], q[1] - q[2])));
    const auto [shorter, longer] = std::minmax({PointDistance(q[0], q[2]), PointDistance(q[1], q[3])});
    hinge.evenDiagonals = shorter > 0 && shorter >= kLeastDiagonalRatio * longer;
    hinge.crossDiagonalInside = DiagonalLiesInside(ProjectQuadToPlane(q), 1);
}

/// The corner of `face` that is not on `edge`.
int ApexOf(const tag_CONNECT& face, const tag_EDGE& edge) {
    const auto isEnd = [&](int corner) { return face.c[corner] == edge.vertex0 || face.c[corner] == edge.vertex1; };
    return isEnd(0) && isEnd(1) ? 2 : isEnd(1) && isEnd(2) ? 0 : 1;
}

/// Makes the corners `order` corners 0, 1 and 2, with all that they carry.
void ReorderCorners(tag_CONNECT& face, std::array<int, 3> order) {
    const auto reorder = [&](auto& values) { values = {values[order[0]], values[order[1]], values[order[2]]}; };
    reorder(face.c);
    reorder(face.uv);
    reorder(face.normal);
    reorder(face.color);
}

class TrianglePairing {
public:
    TrianglePairing(Geometry& mesh, QuadAngles limits, Scope scope)
        : mesh_(mesh), limits_(limits), scope_(scope), hinges_(mesh.edgeCount()), free_(mesh.faceCount(), false) {}

    /// Returns whether more than two faces met at an edge.
    bool Run() {
        PrepareQuadPairing();
        for (const Sweep sweep : {Sweep::Strict, Sweep::Relaxed}) {
            const auto angleAt = [](int step) { return kFirstCornerAngle + step * kCornerAngleStep; };
            for (int step = 0; angleAt(step) < limits_.corner; ++step) Step(sweep, angleAt(step));
            Step(sweep, limits_.corner);
        }
        for (tag_CONNECT& face : mesh_.faces) {
            if (face.quadHead == QuadHead::Unclassified) MakeSingle(face);
        }
        return !branchedEdges_.empty();
    }

private:
    /// A face that may still find a partner.
    struct Candidate {
        int face;
        int neighbourCount;
        std::array<int, 3> edges;
    };

    void PrepareQuadPairing() {
        for (int index = 0; index < mesh_.faceCount(); ++index) {
            tag_CONNECT& face = mesh_.faces[index];
            if (!mesh_.Partner(face)) {
                face.quadHead = QuadHead::Unclassified;
                face.partner = 0;
            }
            if (!mesh_.HasEdges(face) || !mesh_.HasCorners(face)) continue;
            free_[index] = face.quadHead == QuadHead::Unclassified;
            if (scope_ == Scope::Unpaired && !free_[index]) continue;
            for (const int edge : face.e) AddToHinge(edge, index);
            if (free_[index]) candidates_.push_back({index, 0, face.e});
        }
        for (const int edge : branchedEdges_) {
            int& second = hinges_[edge].second;
            if (second != kNoFace && !RunsOn(edge)) second = kNoFace;
        }
        for (Candidate& candidate : candidates_) {
            for (const int edge : candidate.edges) candidate.neighbourCount += Across(edge, candidate.face) != kNoFace;
            if (candidate.neighbourCount == 0) OrderFaceEdges(mesh_, mesh_.faces[candidate.face]);
        }
    }

    /// Of three faces or more only those may be paired that can belong to one body.
    void AddToHinge(int edge, int face) {
        Hinge& hinge = hinges_[edge];
        if (hinge.first == kNoFace) {
            hinge.first = face;
            return;
        }
        if (hinge.second != kNoFace || scope_ == Scope::Unpaired) branchedEdges_.push_back(edge);
        if (hinge.second == kNoFace || !RunsOn(edge)) hinge.second = face;
    }

    /// Whether one face goes on where the other ends, and is not its counterpart in a second wall.
    bool RunsOn(int edge) const {
        const tag_EDGE& side = mesh_.edges[edge];
        const tag_CONNECT& first = mesh_.faces[hinges_[edge].first];
        const tag_CONNECT& second = mesh_.faces[hinges_[edge].second];
        return SenseOf(first, side) != SenseOf(second, side) &&
               first.c[ApexOf(first, side)] != second.c[ApexOf(second, side)];
    }

    int Across(int edge, int face) const {
        const Hinge& hinge = hinges_[edge];
        const int other = hinge.first == face ? hinge.second : hinge.second == face ? hinge.first : kNoFace;
        return other == face ? kNoFace : other;
    }

    bool MayPairAcross(int edge, int face) const {
        const int neighbour = Across(edge, face);
        const Hinge& hinge = hinges_[edge];
        return neighbour != kNoFace && free_[neighbour] &&
               (!hinge.measured || hinge.widestCorner <= limits_.corner + kAngleSlack);
    }

    void Step(Sweep sweep, double angle) {
        for (const int borderNeighbours : {1, 2}) {
            for (Candidate& candidate : candidates_) {
                if (candidate.neighbourCount == borderNeighbours) TryToPair(candidate, sweep, angle);
            }
        }
        std::size_t kept = 0;
        for (Candidate& candidate : candidates_) {
            if (TryToPair(candidate, sweep, angle)) candidates_[kept++] = candidate;
        }
        candidates_.resize(kept);
    }

    /// Returns whether a later step may do more for the face.
    bool TryToPair(Candidate& candidate, Sweep sweep, double angle) {
        if (!free_[candidate.face]) return false;
        if (turned_[candidate.face]) candidate.edges = mesh_.faces[candidate.face].e;
        bool hopeful = false;
        for (const int edge : candidate.edges) {
            if (!MayPairAcross(edge, candidate.face)) continue;
            hopeful = true;
            if (TestQuadCandidate(candidate.face, edge, sweep, angle)) return !CommitQuadPair(candidate.face, edge);
        }
        return hopeful;
    }

    bool TestQuadCandidate(int face, int edge, Sweep sweep, double angle) {
        Hinge& hinge = hinges_[edge];
        if (!std::exchange(hinge.measured, true)) MeasureQuad(QuadAcross(edge, face), limits_.fold, hinge);
        return hinge.widestCorner <= angle + kAngleSlack &&
               (sweep == Sweep::Strict ? hinge.evenDiagonals : hinge.crossDiagonalInside);
    }

    Quad QuadAcross(int edge, int face) const {
        const tag_CONNECT& own = mesh_.faces[face];
        const tag_CONNECT& other = mesh_.faces[Across(edge, face)];
        const int apex = ApexOf(own, mesh_.edges[edge]);
        return {mesh_.CornerPosition(own, (apex + 2) % 3), mesh_.CornerPosition(own, apex),
                mesh_.CornerPosition(own, (apex + 1) % 3),
                mesh_.CornerPosition(other, ApexOf(other, mesh_.edges[edge]))};
    }

    /// Turns both faces so that `edge` is their last, and links them unless their quad proves bent or concave.
    bool CommitQuadPair(int face, int edge) {
        const int neighbour = Across(edge, face);
        const Quad q = QuadAcross(edge, face);
        tag_CONNECT& first = mesh_.faces[face];
        tag_CONNECT& second = mesh_.faces[neighbour];
        const bool sound = IsFlatConvexQuad(q[0], q[1], q[2], q[3]) && DiagonalLiesInside(ProjectQuadToPlane(q), 0);

        const int firstApex = ApexOf(first, mesh_.edges[edge]);
        ReorderCorners(first, {(firstApex + 2) % 3, firstApex, (firstApex + 1) % 3});
        const int secondApex = ApexOf(second, mesh_.edges[edge]);
        std::array order{(secondApex + 2) % 3, secondApex, (secondApex + 1) % 3};
        if (sound && second.c[order[0]] != first.c[2]) std::swap(order[0], order[2]);
        ReorderCorners(second, order);
        OrderFaceEdges(mesh_, first);
        OrderFaceEdges(mesh_, second);
        turned_[face] = turned_[neighbour] = true;
        if (!sound) return false;

        first.quadHead = QuadHead::First;
        first.partner = neighbour + 1;
        second.quadHead = QuadHead::Second;
        second.partner = face + 1;
        free_[face] = free_[neighbour] = false;
        return true;
    }

    Geometry& mesh_;
    QuadAngles limits_;
    Scope scope_;
    std::vector<Hinge> hinges_;
    std::vector<int> branchedEdges_;
    std::vector<bool> free_;
    std::vector<bool> turned_ = free_;  ///< Faces whose edges no longer stand in their first order.
    std::vector<Candidate> candidates_;
};

}  // namespace

void PairRecordTriangles(Geometry& mesh, QuadAngles limits) {
    // An edge leads to two faces. So where bodies touch, the wall of one waits until that of the other is paired.
    const bool bodiesTouch = TrianglePairing(mesh, limits, Scope::All).Run();
    if (bodiesTouch) TrianglePairing(mesh, limits, Scope::Unpaired).Run();
    CountTrianglesAndQuads(mesh);
}

}  // namespace tsrn
