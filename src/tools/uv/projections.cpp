/*
 * Works out texture coordinates for the corners of mesh faces, measured in the mesh's bounding
 * box. The planar way picks one side of the box for each face by its angle, then lets corners that
 * no side has claimed copy from claimed ones at the same position. The cylindrical and spherical
 * ways borrow smoothed normals for the length of the call and follow them outward to a surface
 * around the box's centre. The direction reached there gives a longitude, and `Longitudes` then
 * keeps each face in one piece across the wrap.
 */
#include "tools/uv/projections.h"

#include "core/angles.h"
#include "core/geometry_measures.h"
#include "core/intersection.h"
#include "core/layer.h"
#include "core/merge_sort.h"
#include "core/numbers.h"
#include "core/vector_maths.h"
#include "processing/extents.h"
#include "processing/face_normals.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

// The values serve as indices into a `Vec3`, so their order has to stay x, y, z.
enum Axis { kAlongX, kAlongY, kAlongZ };

struct PlanarSide {
    UvProjection flag;
    Vec3 direction;
    Axis uAxis;
    Axis vAxis;
    // Seen from the opposite side an axis runs the other way, so its share is flipped there. The
    // back mirrors u, for instance, because +x runs to the left when looking from +y.
    bool mirrorU = false;
    bool mirrorV = false;
};

// These two have names of their own because the caps of the cylinder use them as well.
constexpr PlanarSide kTopSide{kPlanarTop, {0, 0, 1}, kAlongX, kAlongY};
constexpr PlanarSide kBottomSide{kPlanarBottom, {0, 0, -1}, kAlongX, kAlongY, false, true};
// The order decides between sides, as the first that fits is taken. A normal halfway between -y
// and +x is 45 degrees from both front and right, and goes to the front when both are switched on.
constexpr std::array<PlanarSide, 6> kPlanarSides{{
    {kPlanarFront, {0, -1, 0}, kAlongX, kAlongZ},
    {kPlanarBack, {0, 1, 0}, kAlongX, kAlongZ, true},
    {kPlanarRight, {1, 0, 0}, kAlongY, kAlongZ},
    {kPlanarLeft, {-1, 0, 0}, kAlongY, kAlongZ, true},
    kTopSide,
    kBottomSide,
}};

/// How much wider than the mesh the cylinder and the sphere are.
constexpr double kClearance = 1.02;

// In a box from 2 to 10, a point at 4 gives (4 - 2) / 8 = 0.25, or 0.75 when mirrored. A box
// without size along the axis gives a value that is not a number, which `TransformUvs` later turns
// into 0.
float ShareOf(const Box& box, const Vec3& point, Axis axis, bool mirrored = false) {
    const double share = (point[axis] - box.min[axis]) / box.Size()[axis];
    return static_cast<float>(mirrored ? 1 - share : share);
}

void ProjectOnSide(const Geometry& mesh, tag_CONNECT& face, const Box& box, const PlanarSide& side) {
    for (int corner = 0; corner < 3; ++corner) {
        const Vec3& point = mesh.CornerPosition(face, corner);
        face.uv[corner] = {ShareOf(box, point, side.uAxis, side.mirrorU),
                           ShareOf(box, point, side.vAxis, side.mirrorV)};
    }
}

// `uv` points into a face of the mesh, so writing through it changes the mesh. The faces must not
// be moved or resized while such a list is in use.
struct UvCorner {
    Vec3 position;
    Uv* uv;
    bool claimed;
};

/// Negative, zero or positive.
int CompareRoughly(const Vec3& a, const Vec3& b) {
    constexpr double kTolerance = 1e-9;
    for (int axis = 0; axis < 3; ++axis) {
        // The first axis that differs by more than the tolerance decides, x before y before z.
        // Corners closer than that on all three count as one position.
        if (std::abs(a[axis] - b[axis]) > kTolerance) return a[axis] < b[axis] ? -1 : 1;
    }
    return 0;
}

/// By position; at each, those that a side has claimed come first, by their coordinates.
void SortUvCorners(LargeVector<UvCorner>& corners) {
    MergeSort(corners, [](const UvCorner& a, const UvCorner& b) {
        if (const int order = CompareRoughly(a.position, b.position)) return order < 0;
        return std::tuple(!a.claimed, a.uv->u, a.uv->v) < std::tuple(!b.claimed, b.uv->u, b.uv->v);
    });
}

/// Gives each corner that no side has claimed the largest coordinates of those at its position that one has.
void FillUnclaimedCorners(LargeVector<UvCorner>& corners) {
    SortUvCorners(corners);
    // Needs at least one corner; `CreatePlanarUV` checks that before it calls.
    const UvCorner* source = &corners.front();
    for (const UvCorner& corner : corners) {
        // The source moves on at each claimed corner and at each new position, so an unclaimed one
        // copies the last claimed before it. With (0.2, 0.5) and (0.7, 0.1) claimed at a position,
        // it gets (0.7, 0.1), since u is compared first. Where nothing is claimed, the source is
        // itself unclaimed and the coordinates stay 0.
        if (corner.claimed || CompareRoughly(corner.position, source->position) != 0) source = &corner;
        *corner.uv = *source->uv;
    }
}

/// Gives a mesh smoothed normals for the length of a scope.
class [[nodiscard]] BorrowedNormals {
public:
    BorrowedNormals(tag_DXF_DATA& mesh, double smoothingAngle) : mesh_(mesh), mode_(mesh.normalsMode) {
        // In mode 0 no normals are copied, and the destructor puts back just the mode. Otherwise
        // they are copied before `CalculateVertexNormals` writes over them.
        if (mode_ != 0) {
            own_.reserve(mesh.faceCount());
            for (const tag_CONNECT& face : mesh.faces) own_.emplace_back(face.normal, face.hasOwnNormals);
        }
        CalculateVertexNormals(mesh, smoothingAngle);
    }
    BorrowedNormals(const BorrowedNormals&) = delete;
    BorrowedNormals& operator=(const BorrowedNormals&) = delete;
    ~BorrowedNormals() {
        mesh_.normalsMode = mode_;
        // The normals go back by index, so faces must not be added, removed or reordered within
        // the scope.
        for (int face = 0; face < std::ssize(own_); ++face) {
            mesh_.faces[face].normal = own_[face].first;
            mesh_.faces[face].hasOwnNormals = own_[face].second;
        }
    }

private:
    tag_DXF_DATA& mesh_;
    int mode_;
    LargeVector<std::pair<std::array<Vec3f, 3>, bool>> own_;  ///< With whether they are the faces' own.
};

/// Where the way from a point inside a sphere along a normal leaves it, seen from the centre.
std::optional<Vec3> ExitFromSphere(const Vec3& point, const Vec3& normal, const Vec3& center, double radius) {
    // Scaling by the radius makes this a unit sphere about the origin, so the hit is already a
    // direction from the centre.
    const Vec3 start = (point - center) / radius;
    const SphereHits hits = IntersectLineSphere(start, start + NormalizeXYZ(normal), {}, 1);
    // Without a usable hit the callers leave the corner at 0, 0 before the seam is moved.
    return hits.count > 0 && IsFinite(hits.points[0]) ? std::optional(hits.points[0]) : std::nullopt;
}

/// The u of one face's corners, from their directions about z.
class Longitudes {
public:
    /// 0 to 1, anticlockwise from +x.
    float Add(const Vec3& direction) {
        constexpr double kNoise = 1e-6;
        constexpr double kLowUpTo = 50;
        constexpr double kHighAbove = 280;
        // Tiny parts are dropped first. A y of -1e-9 beside an x of 1 would otherwise give almost
        // 360 degrees instead of 0, and place the corner at the far end of the texture.
        double angle = ToDegrees(std::atan2(ZeroIfBelow(direction.y, kNoise), ZeroIfBelow(direction.x, kNoise)));
        if (angle < 0) angle += kFullTurn;
        // The two marks gather over the corners of one face, so each face needs a new
        // `Longitudes`. Both set means that the face lies across +x, where the angle jumps from
        // 360 back to 0.
        hasLow_ |= angle <= kLowUpTo;
        hasHigh_ |= angle > kHighAbove;
        return static_cast<float>(angle / kFullTurn);
    }

    /// Makes a face across +x continuous, and moves the seam to +y.
    void MoveSeam(std::array<Uv, 3>& corners) const {
        constexpr float kJustPastX = 0.2f;
        constexpr float kSeam = 0.25f;
        for (Uv& uv : corners) {
            // Corners at 10 and 350 degrees have u 0.028 and 0.972. The first becomes 1.028, so
            // the face spans 20 degrees instead of 340. The limit of 0.2 is 72 degrees, so corners
            // a little above the low mark move along.
            if (hasLow_ && hasHigh_ && uv.u <= kJustPastX) uv.u += 1;
        }
        // One decision holds for the whole face, or the new seam would tear it. Corners at 80 and
        // 100 degrees, with u 0.222 and 0.278, both gain 0.75 and become 0.972 and 1.028; values
        // above 1 are meant to occur.
        const bool beforeSeam = std::ranges::any_of(corners, [](const Uv& uv) { return uv.u < kSeam; });
        for (Uv& uv : corners) uv.u += beforeSeam ? 1 - kSeam : -kSeam;
    }

private:
    bool hasLow_ = false;
    bool hasHigh_ = false;
};

void ProjectOnCylinder(const Geometry& mesh, tag_CONNECT& face, const Box& box) {
    // Without z the sphere test becomes one against a circle, which is the cylinder seen from
    // above.
    const auto level = [](const Vec3& v) { return Vec3{v.x, v.y, 0}; };
    // This is half the diagonal of the box's base and a little more, so the points lie inside:
    // half sizes of 3 and 4 give 5 * 1.02 = 5.1.
    const double radius = kClearance * VectorLength(level(box.max - box.Center()));
    Longitudes longitudes;
    for (int corner = 0; corner < 3; ++corner) {
        const Vec3& point = mesh.CornerPosition(face, corner);
        const auto exit = ExitFromSphere(level(point), level(ToVec3(face.normal[corner])), level(box.Center()), radius);
        face.uv[corner] = exit ? Uv{longitudes.Add(*exit), ShareOf(box, point, kAlongZ)} : Uv{};
    }
    longitudes.MoveSeam(face.uv);
}

bool IsAtPole(const Uv& uv) {
    constexpr double kNoise = 1e-7;
    return uv.v < kNoise || uv.v > 1 - kNoise;
}

/// A pole has every longitude, so a face's one corner there takes the lesser of the other two.
void FixPole(std::array<Uv, 3>& corners) {
    // With two or three corners at a pole there is no pair of others to take a longitude from, so
    // they keep theirs.
    if (std::ranges::count_if(corners, IsAtPole) != 1) return;
    const auto pole = std::ranges::find_if(corners, IsAtPole) - corners.begin();
    corners[pole].u = std::min(corners[(pole + 1) % 3].u, corners[(pole + 2) % 3].u);
}

void ProjectOnSphere(const Geometry& mesh, tag_CONNECT& face, const Box& box) {
    constexpr float kPoleU = 0.5f;
    const double radius = kClearance * VectorLength(box.max - box.Center());
    Longitudes longitudes;
    std::array<bool, 3> onAxis{};
    for (int corner = 0; corner < 3; ++corner) {
        face.uv[corner] = {};
        const auto exit =
            ExitFromSphere(mesh.CornerPosition(face, corner), ToVec3(face.normal[corner]), box.Center(), radius);
        if (!exit) continue;
        const double latitude = ToDegrees(std::atan2(exit->z, std::hypot(exit->x, exit->y)));
        Uv& uv = face.uv[corner];
        // Latitudes from -90 to 90 degrees become 0 to 1: the equator gives 0.5, and 45 degrees
        // gives 135 / 180 = 0.75.
        uv.v = static_cast<float>((latitude + kQuarterTurn) / kHalfTurn);
        onAxis[corner] = IsAtPole(uv);
        // A direction along the axis has no meaningful longitude, so it is not passed to `Add`,
        // where it could set a mark. The 0.5 used instead is above both limits in `MoveSeam` and
        // does not sway it.
        uv.u = onAxis[corner] ? kPoleU : longitudes.Add(*exit);
    }
    longitudes.MoveSeam(face.uv);
    for (int corner = 0; corner < 3; ++corner) {
        // `MoveSeam` has shifted these corners too. They are put back before `FixPole`, which
        // replaces the value only where a face has a single pole corner.
        if (onAxis[corner]) face.uv[corner].u = kPoleU;
    }
    FixPole(face.uv);
}

}  // namespace

void CreatePlanarUV(Geometry& mesh, std::uint32_t flags) {
    constexpr double kWidestAngle = 75;
    constexpr std::uint32_t kAllSides = kPlanarAll & ~kPlanarZero;
    // With all six sides switched on no filling is needed: even a normal along the box's diagonal
    // is only about 55 degrees from the nearest three.
    const bool fills = flags < kAllSides;
    const Box box = BoxAround(mesh);
    LargeVector<UvCorner> corners;
    for (tag_CONNECT& face : mesh.faces) {
        // Clearing comes first because corners that stay unclaimed and find no source must end at
        // 0.
        face.uv = {};
        if (!mesh.HasCorners(face)) continue;
        const Vec3 normal = ToVec3(FaceNormalF(mesh, face));
        const auto side = std::ranges::find_if(kPlanarSides, [&](const PlanarSide& candidate) {
            return (flags & candidate.flag) && AngleBetweenVectors(normal, candidate.direction) <= kWidestAngle;
        });
        const bool claimed = side != kPlanarSides.end();
        if (claimed) ProjectOnSide(mesh, face, box, *side);
        for (int corner = 0; fills && corner < 3; ++corner) {
            corners.push_back({mesh.CornerPosition(face, corner), &face.uv[corner], claimed});
        }
    }
    if (!corners.empty()) FillUnclaimedCorners(corners);
}

void CreateCylindricalUV(tag_DXF_DATA& mesh, double smoothingAngle) {
    constexpr double kSideWithin = 0.7;
    constexpr double kTopAbove = 0.6;
    constexpr double kBottomBelow = -0.5;
    // Has to stand before the loop, which reads the smoothed normals, and to live until it ends.
    const BorrowedNormals normals(mesh, smoothingAngle);
    const Box box = BoxAround(mesh);
    for (tag_CONNECT& face : mesh.faces) {
        if (!mesh.HasCorners(face)) continue;
        const auto [lowest, highest] = std::minmax({face.normal[0].z, face.normal[1].z, face.normal[2].z});
        // The ranges overlap and the sides are asked first: corner normals with z from 0.65 to
        // 0.69 go to the cylinder, those from 0.65 to 0.9 to the top cap. All three corners have
        // to agree on a range.
        if (lowest >= -kSideWithin && highest <= kSideWithin) {
            ProjectOnCylinder(mesh, face, box);
        } else if (lowest > kTopAbove) {
            ProjectOnSide(mesh, face, box, kTopSide);
        } else if (highest < kBottomBelow) {
            ProjectOnSide(mesh, face, box, kBottomSide);
        }
    }
}

void CreateSphericalUV(tag_DXF_DATA& mesh, double smoothingAngle) {
    const BorrowedNormals normals(mesh, smoothingAngle);
    const Box box = BoxAround(mesh);
    for (tag_CONNECT& face : mesh.faces) {
        if (mesh.HasCorners(face)) ProjectOnSphere(mesh, face, box);
    }
}

}  // namespace tsrn
