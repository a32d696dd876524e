#pragma once

#include <optional>
#include <span>
#include <vector>

#include "core/box.h"

namespace tsrn {

/// The faces that meet at one vertex, asked for the average of those that lean like a given one. Where many meet they
/// are kept in a tree of boxes around their normals, so that an answer does not cost a look at each.
class NormalFan {
public:
    struct Face {
        Vec3 normal;        ///< A unit vector, or zero for a face without area.
        double weight = 0;  ///< Its angle at the vertex, in degrees.
    };

    /// Faces are averaged when the angle between their normals, in degrees, is strictly below `smoothingAngle`.
    explicit NormalFan(double smoothingAngle);

    void Assign(std::span<const Face> faces);

    /// The unit normal for the face with this normal; none when it has no other to be averaged with.
    std::optional<Vec3> AverageAround(const Vec3& normal) const;

private:
    struct Sum {
        Vec3 normal;
        double weight = 0;
        int count = 0;

        void Add(const Face& face);
        void Add(const Sum& other);
    };

    /// A run of `faces_`. Unless it is a leaf, the node after it holds the first half of the run.
    struct Node {
        std::span<const Face> faces;
        Box box;
        Sum sum;
        std::size_t secondHalf = 0;  ///< 0 for a leaf.
    };

    void BuildNode(std::span<Face> faces);
    void Collect(std::size_t index, const Vec3& normal, Sum& sum) const;
    bool IsWithinAngle(const Vec3& a, const Vec3& b) const;

    double angle_;
    double squaredChord_;  ///< The squared distance between two unit vectors that are `angle_` apart.
    std::vector<Face> faces_;
    std::vector<Node> nodes_;
    Sum withoutArea_;  ///< These lean nowhere, and so count for every other face.
};

}  // namespace tsrn
