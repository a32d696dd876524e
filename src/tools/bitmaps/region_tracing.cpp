#include "tools/bitmaps/region_tracing.h"

#include <algorithm>

#include "core/large_vector.h"
#include "core/state.h"

namespace tsrn {
namespace {

constexpr int kOutsidePicture = -1;

// Headings turn left as they rise: down the picture, right, up, left.
constexpr int kHeadingCount = 4;
constexpr int kDown = 0;
constexpr std::array<PixelPoint, kHeadingCount> kHeadingSteps{{{0, 1}, {1, 0}, {0, -1}, {-1, 0}}};
/// From a corner to the pixel on the right of the edge that leaves it. That on the left is the next heading's.
constexpr std::array<PixelPoint, kHeadingCount> kPixelOnRight{{{-1, 0}, {0, 0}, {0, -1}, {-1, -1}}};
/// Where pixels meet only at their corners, turning right first takes them into one outline.
constexpr std::array kTurnsInOrder{3, 0, 1};
constexpr int kAboutTurn = 2;

// A step along a border takes a small part of a face's memory, and most steps are smoothed away afterwards.
constexpr std::uint64_t kStepsPerBudgetUnit = 8;
constexpr std::uint64_t kStepsPerVertex = 2;  // The colours on both sides pass it.
constexpr std::uint64_t kBendsPerBudgetUnit = 2;
constexpr std::uint64_t kOutlineCost = 4;

/// The four pixels round a corner, which is the top left one of its own.
struct CornerColors {
    int own;
    int before;
    int above;
    int opposite;

    bool IsStraight() const { return (own == before && above == opposite) || (own == above && before == opposite); }
};

PixelPoint Moved(PixelPoint point, PixelPoint step) {
    return {point.x + step.x, point.y + step.y};
}

class RegionTracer {
public:
    RegionTracer(TTsrnBase& state, const ColorRaster& raster, ExpansionBudget budget)
        : state_(state),
          raster_(raster),
          width_(raster.pixels.Width()),
          height_(raster.pixels.Height()),
          budget_(budget),
          walkedSides_(static_cast<std::size_t>(width_) * height_) {}

    TracedRegions Trace() && {
        const std::size_t colorCount = raster_.palette.size();
        state_.ShowStatusText(fmt::format("Total Colors: {}", colorCount));
        const std::vector<std::vector<PixelPoint>> starts = FindCorners();
        const auto present = std::ranges::count_if(starts, [](const auto& corners) { return !corners.empty(); });
        for (int color = 0, number = 0; color < std::ssize(starts) && !state_.Failed(); ++color) {
            if (starts[color].empty()) continue;
            state_.ShowStatusText(fmt::format("Total Colors: {}\n  Analyzing Color: {} ({} of {})", colorCount,
                                              color + 1, ++number, present));
            for (const PixelPoint start : starts[color]) {
                if (!state_.Failed() && TakeEdge(start, kDown, color)) TraceOutline(start, color);
            }
        }
        return std::move(regions_);
    }

private:
    int ColorAt(PixelPoint pixel) const {
        const bool inside = pixel.x >= 0 && pixel.y >= 0 && pixel.x < width_ && pixel.y < height_;
        return inside ? raster_.GetPixelColor(pixel.x, pixel.y) : kOutsidePicture;
    }

    /// Visits every corner on a border, row by row, and calls `afterRow` after each.
    template <class Visit, class AfterRow>
    void ForBorderCorners(Visit visit, AfterRow afterRow) {
        // The pixels on both sides of a row of corners, with one outside the picture at each end.
        std::vector<int> upper(width_ + 2, kOutsidePicture);
        std::vector<int> lower = upper;
        for (int y = 0; y <= height_ && !state_.Failed(); ++y) {
            std::swap(upper, lower);
            for (int x = 0; x < width_; ++x) lower[x + 1] = ColorAt({x, y});
            for (int x = 0; x <= width_; ++x) {
                const int before = lower[x], color = lower[x + 1], above = upper[x + 1];
                if (color != before || color != above || color != upper[x])
                    visit(PixelPoint{x, y}, CornerColors{color, before, above, upper[x]});
            }
            afterRow();
            state_.CheckForUserAbort();
        }
    }

    /// Refuses a picture whose borders are too long or too crooked, before any memory is spent on them.
    std::size_t CountVertices() {
        std::size_t vertices = 0;
        std::uint64_t bends = 0;
        ForBorderCorners(
            [&](PixelPoint, const CornerColors& colors) {
                ++vertices;
                bends += !colors.IsStraight();
            },
            [&] {
                if (vertices * kStepsPerVertex / kStepsPerBudgetUnit + bends / kBendsPerBudgetUnit > budget_.left())
                    state_.RaiseError();
            });
        return state_.Failed() ? 0 : vertices;
    }

    /// Makes a vertex of every corner on a border. Returns for each colour, row by row, the corners that its border
    /// leaves both downward and to the right.
    std::vector<std::vector<PixelPoint>> FindCorners() {
        std::vector<std::vector<PixelPoint>> starts(raster_.palette.size());
        regions_.vertices.reserve(CountVertices());
        ForBorderCorners(
            [&](PixelPoint corner, const CornerColors& colors) {
                regions_.vertices.push_back({.x = corner.x, .y = height_ - corner.y});
                if (colors.own == colors.before || colors.own == colors.above || colors.own == kOutsidePicture) return;
                starts[colors.own].push_back(corner);
                if (colors.before == colors.above && colors.before != kOutsidePicture)
                    starts[colors.before].push_back(corner);
            },
            [&] { rowStarts_.push_back(static_cast<int>(regions_.vertices.size())); });
        return starts;
    }

    /// Marks the edge that leaves a corner as walked, if it is a border of the colour and was not walked before.
    bool TakeEdge(PixelPoint corner, int heading, int color) {
        const PixelPoint right = Moved(corner, kPixelOnRight[heading]);
        const PixelPoint left = Moved(corner, kPixelOnRight[(heading + 1) % kHeadingCount]);
        const bool onLeft = ColorAt(left) == color;
        if (onLeft == (ColorAt(right) == color)) return false;

        const PixelPoint pixel = onLeft ? left : right;
        const int side = 1 << (onLeft ? heading : (heading + kAboutTurn) % kHeadingCount);
        std::uint8_t& walked = walkedSides_[static_cast<std::size_t>(pixel.y) * width_ + pixel.x];
        return (std::exchange(walked, static_cast<std::uint8_t>(walked | side)) & side) == 0;
    }

    void TraceOutline(PixelPoint start, int color) {
        tag_BMP_OUTLINE outline{.corners = {VertexAt(start)}, .color = color, .hole = ColorAt(start) != color};
        PixelPoint corner = start;
        for (int heading = kDown; !state_.Failed();) {
            corner = Moved(corner, kHeadingSteps[heading]);
            outline.corners.push_back(VertexAt(corner));
            if (corner == start) break;
            // As many edges of a border leave a corner as reach it, so one of the turns is always open.
            const int turn = *std::ranges::find_if(kTurnsInOrder, [&](int quarters) {
                return TakeEdge(corner, (heading + quarters) % kHeadingCount, color);
            });
            heading = (heading + turn) % kHeadingCount;
        }
        Spend(kOutlineCost);
        regions_.outlines.push_back(std::move(outline));
    }

    void Spend(std::uint64_t cost) {
        if (!budget_.Spend(cost) && !state_.Failed()) state_.RaiseError();
    }

    int VertexAt(PixelPoint corner) {
        if (++steps_ % kStepsPerBudgetUnit == 0) Spend(1);
        const auto first = regions_.vertices.begin();
        const auto vertex = std::ranges::lower_bound(first + rowStarts_[corner.y], first + rowStarts_[corner.y + 1],
                                                     corner.x, {}, &tag_BMP_VERTEX::x);
        ++vertex->referenceCount;
        return static_cast<int>(vertex - first);
    }

    TTsrnBase& state_;
    const ColorRaster& raster_;
    const int width_;
    const int height_;
    ExpansionBudget budget_;
    std::uint64_t steps_ = 0;
    LargeVector<std::uint8_t> walkedSides_;  ///< For each pixel, a bit for each heading that has it on the left.
    std::vector<int> rowStarts_{0};  ///< Where each row of corners begins among the vertices, and the last one ends.
    TracedRegions regions_;
};

}  // namespace

TracedRegions TraceColorOutlines(TTsrnBase& state, const ColorRaster& raster, ExpansionBudget budget) {
    return RegionTracer(state, raster, budget).Trace();
}

}  // namespace tsrn
