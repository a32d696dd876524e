/*
 * Averages the weighted normals of the faces that lie within a smoothing angle of a given normal.
 * `Assign` builds a tree of boxes around the normals, each node with the sum of its faces, and
 * `AverageAround` takes or skips whole nodes where the box alone decides. Squared distances
 * between unit vectors stand in for angles. Faces with a zero normal have no place in the tree and
 * count in every average. `Assign` must come first, since the root node is read without a check.
 */
#include "processing/normal_fan.h"

#include "core/angles.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"

namespace tsrn {
namespace {

constexpr std::size_t kLeafSize = 12;
constexpr double kSmallestWeight = 1e-6;

/// The normals are unit vectors to the precision of a float. Closer than this to the limit, the angle itself decides.
constexpr double kChordMargin = 1e-6;

double SquaredLength(const Vec3& v) {
    return DotProduct(v, v);
}

/// The squared distances from a point to the nearest and the farthest point of a box.
std::pair<double, double> SquaredDistanceRange(const Box& box, const Vec3& point) {
    Vec3 nearest, farthest;
    for (int axis = 0; axis < 3; ++axis) {
        const double below = box.min[axis] - point[axis];
        const double above = point[axis] - box.max[axis];
        nearest[axis] = std::max({below, above, 0.0});
        // The gap to the farther side is the more negative one, and squaring removes the sign. For
        // a box from 0 to 1 and a point at 3 the gaps are -3 and 2, so the nearest distance is 2
        // and the farthest 3.
        farthest[axis] = std::min(below, above);
    }
    return {SquaredLength(nearest), SquaredLength(farthest)};
}

int LongestAxis(const Vec3& size) {
    if (size.x >= size.y && size.x >= size.z) return 0;
    return size.y >= size.z ? 1 : 2;
}

}  // namespace

void NormalFan::Sum::Add(const Face& face) {
    Add(Sum{face.normal * face.weight, face.weight, 1});
}

void NormalFan::Sum::Add(const Sum& other) {
    normal += other.normal;
    weight += other.weight;
    count += other.count;
}

// Two unit vectors at an angle a are 2 - 2 cos(a) apart when squared, so 60 degrees gives 1.
// `angle_` keeps the unclamped value.
NormalFan::NormalFan(double smoothingAngle)
    : angle_(smoothingAngle), squaredChord_(2 - 2 * std::cos(ToRadians(std::clamp(smoothingAngle, 0.0, kHalfTurn)))) {}

void NormalFan::Assign(std::span<const Face> faces) {
    faces_.clear();
    nodes_.clear();
    withoutArea_ = {};
    for (const Face& face : faces) {
        if (SquaredLength(face.normal) > 0) {
            faces_.push_back(face);
        } else {
            withoutArea_.Add(Face{.weight = face.weight});
        }
    }
    // Runs even for an empty list, so that there is a root to read.
    BuildNode(faces_);
}

void NormalFan::BuildNode(std::span<Face> faces) {
    BoxBuilder bounds;
    Sum sum;
    for (const Face& face : faces) {
        bounds.Add(face.normal);
        sum.Add(face);
    }
    const Box box = bounds.box();
    const std::size_t index = nodes_.size();
    nodes_.push_back({faces, box, sum});
    // Equal normals cannot be divided, so any number of them forms one leaf.
    if (faces.size() <= kLeafSize || box.min == box.max) return;

    const int axis = LongestAxis(box.Size());
    const std::size_t half = faces.size() / 2;
    std::nth_element(faces.begin(), faces.begin() + half, faces.end(),
                     [axis](const Face& a, const Face& b) { return a.normal[axis] < b.normal[axis]; });
    BuildNode(faces.first(half));
    // Goes through the index because the recursion may move the nodes. The first half needs no
    // link, as it directly follows its parent, and 0 can mark a leaf because the root is nobody's
    // second half.
    nodes_[index].secondHalf = nodes_.size();
    BuildNode(faces.subspan(half));
}

std::optional<Vec3> NormalFan::AverageAround(const Vec3& normal) const {
    if (!(angle_ > 0)) return std::nullopt;
    Sum sum = withoutArea_;
    if (SquaredLength(normal) > 0) {
        Collect(0, normal, sum);
    } else {
        // Without a direction to compare with, every face counts.
        sum.Add(nodes_.front().sum);
    }
    // One face alone leaves nothing to average.
    if (sum.count < 2 || !(sum.weight > kSmallestWeight)) return std::nullopt;
    return NormalizeXYZ(sum.normal);
}

void NormalFan::Collect(std::size_t index, const Vec3& normal, Sum& sum) const {
    const Node& node = nodes_[index];
    const auto [nearest, farthest] = SquaredDistanceRange(node.box, normal);
    if (farthest < squaredChord_ - kChordMargin) return sum.Add(node.sum);
    if (nearest > squaredChord_ + kChordMargin) return;

    if (node.secondHalf != 0) {
        Collect(index + 1, normal, sum);
        Collect(node.secondHalf, normal, sum);
    } else if (node.box.min == node.box.max) {
        // All normals in this leaf are equal, so one test decides for the whole sum.
        if (IsWithinAngle(node.box.min, normal)) sum.Add(node.sum);
    } else {
        for (const Face& face : node.faces) {
            if (IsWithinAngle(face.normal, normal)) sum.Add(face);
        }
    }
}

bool NormalFan::IsWithinAngle(const Vec3& a, const Vec3& b) const {
    const double excess = SquaredLength(a - b) - squaredChord_;
    return std::abs(excess) > kChordMargin ? excess < 0 : AngleBetweenVectors(a, b) < angle_;
}

}  // namespace tsrn
