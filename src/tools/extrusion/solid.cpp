/*
 * Builds the solid of one outline as a stack of rings. `RingPlaces` turns the steps of both bevel
 * halves into absolute places, and `SolidBuilder` lays a copy of the outline's points at each,
 * moved inward by `RingOffsets`. Every ring has the same number of points in the same order, which
 * lets caps and walls address vertices by ring and point alone. Faces are collected first and
 * stored at the end, when edges are built and the orientation is settled.
 */
#include "tools/extrusion/solid.h"

#include "processing/compaction.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"
#include "tools/extrusion/ring_offsets.h"

namespace tsrn {
namespace {

/// How far each ring lies inside and above the outline, from the last lower step to the last upper one.
std::vector<BevelStep> RingPlaces(const tag_BEVEL_SET& set) {
    // The reversal puts the outline last again, so that the upper steps climb from it. A lower
    // step (1, -2) and an upper one (0, 10) give the places (1, -2), (0, 0) and (0, 10).
    std::vector<BevelStep> places{BevelStep{}};
    const auto climb = [&](std::span<const BevelStep> steps) {
        for (const BevelStep& step : steps) {
            places.push_back({places.back().offset + step.offset, places.back().height + step.height});
        }
    };
    climb(set.usedLower());
    std::ranges::reverse(places);
    climb(set.usedUpper());
    return places;
}

class SolidBuilder {
public:
    SolidBuilder(const Geometry& outline, const tag_BEVEL_SET& set)
        : set_(set), section_(outline), offsets_(section_), places_(RingPlaces(set)) {}

    // Can run only once, as it moves the result out of the builder. The rings have to come first,
    // because caps and walls refer to their vertices.
    Geometry Build() && {
        for (const BevelStep& place : places_) AddRing(place);
        if (section_.IsClosed()) AddCaps();
        AddWalls();
        if (faces_.empty()) return BareRing();

        StoreFaces();
        BuildEdgesFromFaces(solid_);
        RemoveUnusedVertices(solid_);
        if (!section_.IsClosed()) {
            // An open line makes a sheet without an inside, so its faces can only be made to agree
            // with each other.
            AlignSurfaceNormals(solid_);
        } else if (RunsDownward()) {
            FlipRecordFaces(solid_);
        }
        return std::move(solid_);
    }

private:
    int topRing() const { return static_cast<int>(rings_.size()) - 1; }
    // With 4 points to a ring, point 1 of ring 2 is vertex 9.
    int VertexOf(int ring, int point) const { return ring * static_cast<int>(section_.points.size()) + point; }

    void AddRing(const BevelStep& place) {
        // `rings_` keeps the points without the step's height, which goes into the vertices only.
        for (const Vec3& point : rings_.emplace_back(offsets_.Ring(place.offset))) {
            solid_.AddVertex(point + Vec3{0, 0, place.height});
        }
    }

    void AddFace(const std::array<int, 3>& corners, SolidPart part) { faces_.emplace_back(corners, part); }

    /// All at once: a picture makes thousands of small solids, and arrays that grow leave much unused in each.
    void StoreFaces() {
        solid_.faces.Resize(static_cast<int>(faces_.size()));
        // The exchange leaves `faces_` empty, and the collected faces are freed when the loop
        // ends.
        for (int index = 0; const auto& [corners, part] : std::exchange(faces_, {})) {
            solid_.faces[index++] = {.c = corners, .part = static_cast<int>(part)};
        }
    }

    void AddCaps() {
        const bool flat = topRing() == 0;
        if (set_.bottomCap && !flat) AddCap(0, SolidPart::BottomCap);
        // With a single ring both caps would coincide, so either switch gives the same one cap.
        if (set_.topCap || (set_.bottomCap && flat)) AddCap(topRing(), SolidPart::TopCap);
    }

    void AddCap(int ring, SolidPart part) {
        constexpr double kNegligibleOffset = 0.001;
        const double offset = std::abs(places_[ring].offset);
        const bool reshaped = section_.cap.size() > 2 && offset > kNegligibleOffset;
        // At offset 0 the ring is the outline itself and its triangles fit. Otherwise they are
        // kept only while they fit, and for more than two triangles only up to the negligible
        // offset.
        const bool cutsAnew = reshaped || (offset > 0 && !section_.CapFits(rings_[ring]));
        // Where no cap can be cut, the outline's own at least closes the solid.
        const auto cut = cutsAnew ? section_.CutCap(rings_[ring]) : std::nullopt;
        for (std::array<int, 3> corners : cut ? *cut : section_.cap) {
            for (int& corner : corners) corner = VertexOf(ring, corner);
            // The top cap has to face the opposite way from the bottom one.
            if (part == SolidPart::TopCap) std::ranges::reverse(corners);
            AddFace(corners, part);
        }
    }

    SolidPart WallAbove(int ring) const {
        // Counts from the outline's own ring. With two lower steps, rings 0 to 3 give -2, -1, 0
        // and 1: lower, first lower, first upper and upper wall.
        const int steps = ring - static_cast<int>(set_.usedLower().size());
        if (steps < 0) return steps == -1 ? SolidPart::FirstLowerWall : SolidPart::LowerWall;
        return steps == 0 ? SolidPart::FirstUpperWall : SolidPart::UpperWall;
    }

    void AddWalls() {
        for (const std::vector<int>& loop : section_.loops) {
            // An open line has no side from its last point back to its first.
            for (std::size_t side = 0; side < loop.size() - (section_.IsClosed() ? 0 : 1); ++side) {
                const int from = loop[side];
                const int to = loop[(side + 1) % loop.size()];
                for (int ring = 0; ring < topRing(); ++ring) {
                    // The two triangles run along their shared diagonal in opposite directions, so
                    // both face the same way.
                    AddFace({VertexOf(ring, from), VertexOf(ring + 1, from), VertexOf(ring + 1, to)}, WallAbove(ring));
                    AddFace({VertexOf(ring + 1, to), VertexOf(ring, to), VertexOf(ring, from)}, WallAbove(ring));
                }
            }
        }
    }

    /// What is left with neither walls nor caps.
    Geometry BareRing() {
        for (const std::vector<int>& loop : section_.loops) {
            // Only ring 0 exists here, so point numbers serve as vertex numbers.
            for (std::size_t i = 1; i < loop.size(); ++i) solid_.AddEdge(loop[i - 1], loop[i]);
            if (section_.IsClosed()) solid_.AddEdge(loop.back(), loop.front());
        }
        return std::move(solid_);
    }

    double AreaOf(int ring) const {
        double area = 0;
        for (const std::array<int, 3>& triangle : section_.cap) area += AreaOfTriangle(rings_[ring], triangle);
        return std::abs(area);
    }

    /// Whether more of the solid lies on falling steps than on rising ones, so that it was built inside out.
    bool RunsDownward() const {
        double volume = 0;
        for (int ring = 0; ring < topRing(); ++ring) {
            // Twice the volume between two rings, as only the sign matters. Two areas of 4 with a
            // fall of 3 give (4 + 4) * -3 = -24, and the faces are flipped.
            volume += (AreaOf(ring) + AreaOf(ring + 1)) * (places_[ring + 1].height - places_[ring].height);
        }
        return volume < 0;
    }

    const tag_BEVEL_SET& set_;
    // Has to stay declared before `offsets_`, which keeps a reference to it.
    const CrossSection section_;
    const RingOffsets offsets_;
    const std::vector<BevelStep> places_;
    std::vector<std::vector<Vec3>> rings_;
    std::vector<std::pair<std::array<int, 3>, SolidPart>> faces_;
    Geometry solid_;
};

}  // namespace

Geometry BuildSolid(const Geometry& outline, const tag_BEVEL_SET& set) {
    return SolidBuilder(outline, set).Build();
}

}  // namespace tsrn
