#include "formats/vrml/read/geometry/vrml_spine.h"

#include "core/intersection.h"
#include "core/vector_maths.h"

namespace tsrn::vrml {
namespace {

constexpr double kNegligible = 1e-10;
/// How far from the spine, in tangent lengths, the z axis is carried from one frame to the next.
constexpr double kSweepOffset = 0.25;

/// Where a point that travels along `direction` meets the frame's plane.
std::optional<Vec3> CarryOnto(const tag_SPINE_FRAME& frame, const Vec3& point, const Vec3& direction) {
    const auto hit = IntersectLinePlane(point, point + direction, frame.origin, frame.y);
    return hit ? std::optional(hit->point) : std::nullopt;
}

/// The z axis of a spine that never bends.
Vec3 ZOfStraightSpine(const Vec3& y) {
    const auto isZero = [](double value) { return std::abs(value) < kNegligible; };
    Vec3 z{0, -y.z, y.y};
    if (!isZero(y.x)) {
        const double side = y.z >= 0 ? 1 : -1;
        z = isZero(y.z) ? Vec3{0, 0, 1} : isZero(y.y) ? Vec3{0, -side, 0} : Vec3{-y.x, -side * y.z, side * y.y};
    }
    return NormalizeVector(z - y * DotProduct(z, y));
}

class SpineFrames {
public:
    SpineFrames(std::span<const Vec3> spine, SpineMode mode)
        : spine_(spine), last_(static_cast<int>(spine.size()) - 1), closed_(EndsMeet(spine)), mode_(mode) {}

    std::vector<tag_SPINE_FRAME> Compute() {
        for (int i = 0; i <= last_; ++i) frames_.push_back(FrameOfBend(i));
        FillMissingTangents();
        FillStraightParts();
        SweepSpineFrames();
        if (mode_ == SpineMode::Mitred) Mitre();
        return std::move(frames_);
    }

private:
    const Vec3& Before(int i) const { return spine_[i > 0 ? i - 1 : closed_ ? last_ - 1 : 0]; }
    const Vec3& After(int i) const { return spine_[i < last_ ? i + 1 : closed_ ? 1 : last_]; }

    /// Its z axis is zero where the spine runs straight.
    tag_SPINE_FRAME FrameOfBend(int i) const {
        const Vec3& point = spine_[i];
        Vec3 tangent = After(i) - Before(i);
        tag_SPINE_FRAME frame{.origin = point, .tangentLength = VectorLength(tangent)};
        if (mode_ == SpineMode::Mitred && (closed_ || (i > 0 && i < last_))) {
            tangent = point - Before(i) + NormalizeVector(After(i) - point) * PointDistance(Before(i), point);
        }
        frame.y = NormalizeVector(tangent);
        if (last_ > 1) {
            const int bend = closed_ ? i : std::clamp(i, 1, last_ - 1);
            frame.z = NormalizeVector(CrossProduct(After(bend) - spine_[bend], Before(bend) - spine_[bend]));
        }
        return frame;
    }

    /// A point that is repeated may have no tangent, and takes that of its twin. Along one line all frames are alike,
    /// also where the spine runs back, as it does down the inside of a vase.
    void FillMissingTangents() {
        const auto hasTangent = [](const tag_SPINE_FRAME& frame) { return !AreNear(frame.y, {}, kNegligible); };
        const auto first = std::ranges::find_if(frames_, hasTangent);
        if (first == frames_.end()) return;
        Vec3 previous = first->y;
        const bool isOneLine = std::ranges::all_of(spine_, [&](const Vec3& point) {
            return AreNear(CrossProduct(point - spine_.front(), previous), {}, kNegligible);
        });
        for (tag_SPINE_FRAME& frame : frames_) {
            if (!hasTangent(frame)) frame.y = previous;
            if (isOneLine && DotProduct(frame.y, previous) < 0) frame.y = -frame.y;
            previous = frame.y;
        }
    }

    void FillStraightParts() {
        const auto bends = [](const tag_SPINE_FRAME& frame) { return !AreNear(frame.z, {}, kNegligible); };
        const auto firstBend = std::ranges::find_if(frames_, bends);
        Vec3 previous = firstBend != frames_.end() ? firstBend->z : ZOfStraightSpine(frames_.front().y);
        for (tag_SPINE_FRAME& frame : frames_) {
            if (!bends(frame)) frame.z = previous;
            if (DotProduct(frame.z, previous) < 0) frame.z = -frame.z;
            frame.x = NormalizeVector(CrossProduct(frame.y, frame.z));
            previous = frame.z;
        }
    }

    /// The closing point of a closed spine keeps its own frame.
    void SweepSpineFrames() {
        for (int i = 1; i <= (closed_ ? last_ - 1 : last_); ++i) {
            const tag_SPINE_FRAME& before = frames_[i - 1];
            tag_SPINE_FRAME& frame = frames_[i];
            const Vec3 offset = before.origin + before.z * (kSweepOffset * before.tangentLength);
            const auto carried = CarryOnto(frame, offset, frame.origin - before.origin);
            if (!carried) continue;
            frame.z = NormalizeVector(*carried - frame.origin);
            frame.x = NormalizeVector(CrossProduct(frame.y, frame.z));
        }
    }

    /// Starts square to the first segment and slides the x and z axes along every segment in turn. Sliding is linear,
    /// so it does to any cross-section what it does to those two.
    void Mitre() {
        Vec3 direction = spine_[1] - spine_[0];
        const Vec3 y = NormalizeVector(direction);
        Vec3 z = NormalizeVector(frames_[0].z - y * DotProduct(frames_[0].z, y));
        Vec3 x = NormalizeVector(CrossProduct(y, z));
        for (int i = 0; i <= last_; ++i) {
            tag_SPINE_FRAME& frame = frames_[i];
            if (i > 0) direction = spine_[i] - spine_[i - 1];
            for (Vec3* axis : {&x, &z}) {
                if (const auto slid = CarryOnto(frame, frame.origin + *axis, direction)) *axis = *slid - frame.origin;
            }
            frame.x = x;
            frame.z = z;
        }
    }

    std::span<const Vec3> spine_;
    int last_;
    bool closed_;
    SpineMode mode_;
    std::vector<tag_SPINE_FRAME> frames_;
};

}  // namespace

std::vector<tag_SPINE_FRAME> ComputeSpineFrames(std::span<const Vec3> spine, SpineMode mode) {
    return SpineFrames(spine, mode).Compute();
}

bool EndsMeet(std::span<const Vec3> points) {
    constexpr double kTolerance = 1e-8;
    return points.size() > 1 && AreNear(points.back(), points.front(), kTolerance);
}

}  // namespace tsrn::vrml
