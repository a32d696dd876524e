/*
 * Finds the outline around each hole and has the two joined into one loop. The boxes are sorted
 * from left to right, and a box's place in that order is the number by which the other steps know
 * its outline. One sweep from bottom to top then answers for all holes which outer outlines lie
 * around them. Boxes and sides point into the caller's list, so corners are changed only after the
 * sweep, and the list itself last.
 */
#include "tools/outlines/outline_nesting.h"

#include "core/box.h"
#include "core/geometry_measures.h"
#include "core/merge_sort.h"
#include "tools/outlines/hole_bridging.h"

namespace tsrn {
namespace {

// Below every box number, so that the largest number found wins over it.
constexpr int kNoOuter = -1;

struct tag_TTF_OUTLINE_BOX {
    NestedOutline* outline;
    Box box;
};

using OutlineBoxes = std::vector<tag_TTF_OUTLINE_BOX>;

/// From left to right, so that an outline comes after all that enclose it.
OutlineBoxes SortedBoxes(std::vector<NestedOutline>& outlines) {
    constexpr double kSameX = 1e-12;
    OutlineBoxes boxes;
    for (NestedOutline& outline : outlines) boxes.push_back({&outline, BoxAround(outline.corners)});
    MergeSort(boxes, [](const tag_TTF_OUTLINE_BOX& a, const tag_TTF_OUTLINE_BOX& b) {
        return std::abs(a.box.min.x - b.box.min.x) < kSameX ? a.box.min.y < b.box.min.y : a.box.min.x < b.box.min.x;
    });
    return boxes;
}

bool LiesStrictlyInside(const Box& inner, const Box& outer) {
    return inner.min.x > outer.min.x && inner.max.x < outer.max.x && inner.min.y > outer.min.y &&
           inner.max.y < outer.max.y;
}

/// Finds the outer outlines around points that are given from the bottom up.
class EnclosureSweep {
public:
    // Keeps pointers to the corners of the outer outlines, which must stay in place while the
    // sweep is in use. Level sides are dropped, as a level ray cannot cross them.
    explicit EnclosureSweep(const OutlineBoxes& boxes) : boxes_(boxes), inside_(boxes.size()) {
        for (int owner = 0; owner < std::ssize(boxes); ++owner) {
            if (boxes[owner].outline->hole) continue;
            const OutlineLoop& corners = boxes[owner].outline->corners;
            for (const Vec3* from = &corners.back(); const Vec3& to : corners) {
                if (from->y != to.y) ahead_.push_back(from->y < to.y ? Side{from, &to, owner} : Side{&to, from, owner});
                from = &to;
            }
        }
        // Highest first, so that the next side to reach is at the back and cheap to remove.
        std::ranges::sort(ahead_, std::greater(), [](const Side& side) { return side.low->y; });
    }

    // Casts a ray to the right and flips an outline's flag at each of its sides that the ray
    // crosses; an odd number means inside. The heights of the points must not decrease from call
    // to call, because sides that were passed are gone.
    int InnermostAround(const Vec3& point, const Box& box) {
        for (; !ahead_.empty() && ahead_.back().low->y <= point.y; ahead_.pop_back()) level_.push_back(ahead_.back());
        // A side holds its low end but not its high one, so where one side ends and the next goes
        // on upwards, the ray counts a single crossing.
        std::erase_if(level_, [&](const Side& side) { return side.high->y <= point.y; });
        for (const Side& side : level_) {
            // Positive when the point is left of the side. For (5,5) in a square from 0 to 10, the
            // right side gives 50 and the left one -50, so there is one flip and the point is
            // inside.
            if (CrossXy(*side.high - *side.low, point - *side.low) > 0) inside_[side.owner].flip();
        }
        int innermost = kNoOuter;
        for (const Side& side : level_) {
            if (!inside_[side.owner]) continue;
            // Clears the flag for the next point, and makes the outline's other sides skip it in
            // this loop.
            inside_[side.owner] = false;
            // An outline comes after those that enclose it, so of several around the point the
            // highest number is the innermost.
            if (LiesStrictlyInside(box, boxes_[side.owner].box)) innermost = std::max(innermost, side.owner);
        }
        return innermost;
    }

private:
    struct Side {
        const Vec3* low;
        const Vec3* high;
        int owner;
    };

    const OutlineBoxes& boxes_;
    std::vector<Side> ahead_;
    std::vector<Side> level_;  ///< The sides at the height of the last point.
    std::vector<bool> inside_;
};

/// For each box, the one that it is a hole of.
std::vector<int> FindOuters(const OutlineBoxes& boxes) {
    // A hole may touch another outline at a corner, so the middle of a side stands for it.
    std::vector<std::pair<Vec3, int>> samples;
    for (int index = 0; index < std::ssize(boxes); ++index) {
        const NestedOutline& outline = *boxes[index].outline;
        if (outline.hole) samples.emplace_back((outline.corners[0] + outline.corners[1]) / 2, index);
    }
    std::ranges::sort(samples, {}, [](const auto& sample) { return sample.first.y; });

    std::vector<int> outers(boxes.size(), kNoOuter);
    EnclosureSweep sweep(boxes);
    for (const auto& [point, index] : samples) outers[index] = sweep.InnermostAround(point, boxes[index].box);
    return outers;
}

void RotateToStart(OutlineLoop& hole, HoleStart start) {
    const auto rotateToBest = [&](auto isBetter) {
        auto best = hole.begin();
        for (auto corner = hole.begin(); corner != hole.end(); ++corner) {
            if (isBetter(*corner, *best)) best = corner;
        }
        std::rotate(hole.begin(), best, hole.end());
    };
    // This compares with the best corner so far, not with all, so the order of the corners
    // matters. From (5,5), (3,4), (1,6), (4,2) it picks (3,4): (1,6) is higher and (4,2) further
    // right.
    rotateToBest([](const Vec3& a, const Vec3& b) { return a.x <= b.x && a.y < b.y; });
    if (start != HoleStart::Leftmost) return;
    constexpr double kSameX = 1e-6;
    rotateToBest([](const Vec3& a, const Vec3& b) { return std::abs(a.x - b.x) > kSameX ? a.x < b.x : a.y < b.y; });
}

}  // namespace

void PairOutlinesAndHoles(std::vector<NestedOutline>& outlines, HoleStart start) {
    if (std::ranges::none_of(outlines, &NestedOutline::hole)) return;
    const OutlineBoxes boxes = SortedBoxes(outlines);
    const std::vector<int> outers = FindOuters(boxes);

    std::map<int, std::vector<OutlineLoop*>> holesOf;
    for (std::size_t index = 0; index < boxes.size(); ++index) {
        // A hole with no outline around it is neither rotated nor joined, and so stays in the
        // list.
        if (outers[index] == kNoOuter) continue;
        OutlineLoop& hole = boxes[index].outline->corners;
        RotateToStart(hole, start);
        holesOf[outers[index]].push_back(&hole);
    }
    // Only outlines that are not holes can be outers, so no loop is both extended and used up
    // here. The holes of each come in box order, from left to right.
    for (const auto& [outer, holes] : holesOf) MergeHolesIntoOutline(boxes[outer].outline->corners, holes);
    // Joined holes were left empty, which marks them for removal. This has to wait until the
    // pointers into the list are no longer needed.
    std::erase_if(outlines, [](const NestedOutline& outline) { return outline.corners.empty(); });
}

}  // namespace tsrn
