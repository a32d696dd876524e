/*
 * Thins traced outlines in passes that first mark vertices as merged and then erase the entries
 * that name them. The marks sit on vertices shared by neighbouring outlines, so a corner dropped
 * for one goes from the other when that is next compacted.
 */
#include "tools/bitmaps/staircase_smoothing.h"

#include "core/vector_maths.h"

namespace tsrn {
namespace {

// An outline names its start twice, so that of a single pixel has five entries and is left alone.
constexpr std::size_t kFewestEntriesToSimplify = 6;
// A plain border between two colours names a corner twice, once from each side; a third mention
// means a junction or a start.
constexpr int kJunctionReferences = 3;

// Tests of a corner, by the sides that arrive at it and leave it.

bool IsStairStep(const Vec3& in, const Vec3& out) {
    constexpr Vec3 kUp{0, 1, 0};
    const auto isLevelStep = [](const Vec3& side) { return side.y == 0 && std::abs(side.x) == 1; };
    // Both cases are one corner walked in opposite directions: right then up on one side is down
    // then left on the other. The outlines on both sides therefore agree on it.
    return (isLevelStep(in) && out == kUp) || (in == -kUp && isLevelStep(out));
}

bool IsStraight(const Vec3& in, const Vec3& out) {
    constexpr double kLeastAngle = 179.9;
    // Turning `in` round makes both sides point away from the corner, so straight on measures 180
    // and a right angle 90.
    return AngleBetweenVectors(-in, out) >= kLeastAngle;
}

bool IsSlightBend(const Vec3& in, const Vec3& out) {
    constexpr double kLeastAngle = 161;
    constexpr double kShortSide = 6;
    return VectorLength(in) < kShortSide && VectorLength(out) < kShortSide &&
           AngleBetweenVectors(-in, out) > kLeastAngle;
}

class OutlineSimplifier {
public:
    OutlineSimplifier(std::vector<tag_BMP_VERTEX>& vertices, tag_BMP_OUTLINE& outline)
        : vertices_(vertices), corners_(outline.corners) {}

    void SimplifyOutline() {
        if (CompactOutline()) DropStraightRuns();
        if (CompactOutline()) DropCorners(IsStairStep);
        // Each drop joins two sides into a new one with new angles, so these tests repeat until a
        // pass drops nothing.
        for (const auto test : {IsStraight, IsSlightBend}) {
            while (CompactOutline() && DropCorners(test)) continue;
        }
    }

    /// Returns whether enough corners are left to go on.
    bool CompactOutline() {
        std::erase_if(corners_, [&](int corner) { return vertices_[corner].merged; });
        return corners_.size() >= kFewestEntriesToSimplify;
    }

private:
    tag_BMP_VERTEX& VertexAt(std::size_t entry) const { return vertices_[corners_[entry]]; }

    Vec3 SideBefore(std::size_t entry) const {
        const tag_BMP_VERTEX& from = VertexAt(entry - 1);
        const tag_BMP_VERTEX& to = VertexAt(entry);
        return {static_cast<double>(to.x - from.x), static_cast<double>(to.y - from.y), 0};
    }

    bool IsJunction(std::size_t entry) const { return VertexAt(entry).referenceCount >= kJunctionReferences; }

    void DropStraightRuns() {
        // Marked entries stay in the list during the pass, so a long run of single steps goes at
        // once.
        for (std::size_t entry = 1; entry + 1 < corners_.size(); ++entry) {
            const Vec3 in = SideBefore(entry);
            if (DotProduct(in, in) == 1 && SideBefore(entry + 1) == in && !IsJunction(entry))
                VertexAt(entry).merged = true;
        }
    }

    /// Never drops two neighbours in one pass. Returns whether it has dropped any.
    bool DropCorners(bool (*test)(const Vec3& in, const Vec3& out)) {
        bool dropped = false;
        for (std::size_t entry = 1; entry + 1 < corners_.size(); ++entry) {
            if (IsJunction(entry) || !test(SideBefore(entry), SideBefore(entry + 1))) continue;
            // The next entry is skipped because the side that reaches it begins at the corner just
            // dropped.
            VertexAt(entry++).merged = dropped = true;
        }
        return dropped;
    }

    std::vector<tag_BMP_VERTEX>& vertices_;
    std::vector<int>& corners_;
};

}  // namespace

void SimplifyTracedOutlines(TracedRegions& regions) {
    for (tag_BMP_OUTLINE& outline : regions.outlines) OutlineSimplifier(regions.vertices, outline).SimplifyOutline();
    // Outlines handled early may still name corners that later ones have merged.
    for (tag_BMP_OUTLINE& outline : regions.outlines) OutlineSimplifier(regions.vertices, outline).CompactOutline();
}

}  // namespace tsrn
