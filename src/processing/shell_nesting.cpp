#include "processing/shell_nesting.h"

#include <numeric>
#include <tuple>

#include "core/geometry_measures.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

bool Holds(const Box& outer, const Box& inner) {
    return outer.min.x <= inner.min.x && outer.min.y <= inner.min.y && outer.min.z <= inner.min.z &&
           inner.max.x <= outer.max.x && inner.max.y <= outer.max.y && inner.max.z <= outer.max.z;
}

/// Boxes gathered in ever larger ones, so that a search passes over most of them.
class BoxTree {
public:
    explicit BoxTree(std::vector<Box> boxes) : boxes_(std::move(boxes)), items_(boxes_.size()) {
        std::iota(items_.begin(), items_.end(), 0);
        Build(items_);
    }

    const Box& box(int item) const { return boxes_[item]; }

    /// Visits the items whose boxes pass a test, which every box around such a box must pass as well.
    template <class Test, class Visit>
    void Search(Test passes, Visit visit) const {
        for (std::size_t next = 0; next < nodes_.size();) {
            const Node& node = nodes_[next++];
            if (!passes(node.box)) {
                next = node.end;
                continue;
            }
            for (const int item : node.items) {
                if (passes(boxes_[item])) visit(item);
            }
        }
    }

private:
    struct Node {
        Box box;
        std::span<const int> items = {};  ///< Only a leaf has any.
        std::size_t end = 0;              ///< The nodes below it follow it, up to this one.
    };

    void Build(std::span<int> items) {
        constexpr std::size_t kLeafSize = 8;
        BoxBuilder around;
        BoxBuilder centers;
        for (const int item : items) {
            around.Add(boxes_[item].min);
            around.Add(boxes_[item].max);
            centers.Add(boxes_[item].Center());
        }
        const std::size_t node = nodes_.size();
        nodes_.push_back({around.box()});
        if (items.size() <= kLeafSize) {
            nodes_[node].items = items;
        } else {
            BuildHalves(items, centers.box().Size());
        }
        nodes_[node].end = nodes_.size();
    }

    void BuildHalves(std::span<int> items, const Vec3& spread) {
        const int axis = std::ranges::max({0, 1, 2}, {}, [&](int along) { return spread[along]; });
        const auto middle = items.begin() + std::ssize(items) / 2;
        std::ranges::nth_element(items, middle, {}, [&](int item) { return boxes_[item].Center()[axis]; });
        Build({items.begin(), middle});
        Build({middle, items.end()});
    }

    std::vector<Box> boxes_;
    std::vector<int> items_;
    std::vector<Node> nodes_;
};

std::array<Vec3, 3> CornersOf(const MeshFace& face) {
    return CornerPositions(*face.mesh, *face.face);
}

Box BoxOf(const Shell& shell) {
    BoxBuilder builder;
    for (const MeshFace& face : shell.faces) {
        for (const Vec3& corner : CornersOf(face)) builder.Add(corner);
    }
    return builder.box();
}

/// Whether the ray that rises from a point passes through a triangle. Through an edge or a corner, it passes through
/// just one of the triangles that lie side by side there.
bool RisesThrough(const Vec3& point, const std::array<Vec3, 3>& corners) {
    bool inside = false;
    for (int corner = 0; corner < 3; ++corner) {
        const auto [low, high] = std::ranges::minmax(corners[corner], corners[(corner + 1) % 3], {}, &Vec3::y);
        if (low.y <= point.y && point.y < high.y && CrossProduct(high - low, point - low).z > 0) inside = !inside;
    }
    const auto& [a, b, c] = corners;
    const Vec3 normal = CrossProduct(b - a, c - a);
    return inside && (DotProduct(normal, a - point) > 0) == (normal.z > 0);
}

/// Tells the points inside a shell by an odd number of faces above them.
class ShellInterior {
public:
    explicit ShellInterior(const Shell& shell) : shell_(shell), faces_(FaceBoxes(shell)) {}

    bool Contains(const Vec3& point) const {
        const auto isAbove = [&](const Box& box) {
            return Holds({{box.min.x, box.min.y, point.z}, box.max}, {point, point});
        };
        bool inside = false;
        faces_.Search(isAbove, [&](int face) {
            if (RisesThrough(point, CornersOf(shell_.faces[face]))) inside = !inside;
        });
        return inside;
    }

private:
    static std::vector<Box> FaceBoxes(const Shell& shell) {
        std::vector<Box> boxes;
        boxes.reserve(shell.faces.size());
        for (const MeshFace& face : shell.faces) boxes.push_back(BoxAround(CornersOf(face)));
        return boxes;
    }

    const Shell& shell_;
    BoxTree faces_;
};

/// Just inside a shell, since its surface may touch that of the one around it.
Vec3 PointOf(const Shell& shell, const Box& box) {
    constexpr double kTowardsCenter = 1e-6;
    const auto [a, b, c] = CornersOf(shell.faces.front());
    const Vec3 onSurface = (a + b + c) / 3;
    return onSurface + (box.Center() - onSurface) * kTowardsCenter;
}

}  // namespace

std::vector<int> FindEnclosingShells(std::span<const Shell> shells) {
    // Far more than lie around one another in any real model.
    constexpr std::size_t kMostCandidates = 256;
    std::vector<Box> boxes;
    for (const Shell& shell : shells) boxes.push_back(BoxOf(shell));
    const BoxTree tree(std::move(boxes));

    std::vector<int> enclosing(shells.size(), kNoShell);
    std::vector<std::unique_ptr<ShellInterior>> interiors(shells.size());
    std::vector<int> candidates;
    for (int inner = 0; inner < std::ssize(shells); ++inner) {
        candidates.clear();
        tree.Search([&](const Box& box) { return candidates.size() < kMostCandidates && Holds(box, tree.box(inner)); },
                    [&](int outer) { candidates.push_back(outer); });
        std::erase_if(candidates, [&](int outer) { return shells[outer].volume <= shells[inner].volume; });
        std::ranges::sort(candidates, {}, [&](int outer) { return std::tuple(shells[outer].volume, outer); });
        const auto found = std::ranges::find_if(candidates, [&](int outer) {
            if (!interiors[outer]) interiors[outer] = std::make_unique<ShellInterior>(shells[outer]);
            return interiors[outer]->Contains(PointOf(shells[inner], tree.box(inner)));
        });
        if (found != candidates.end()) enclosing[inner] = *found;
    }
    return enclosing;
}

}  // namespace tsrn
