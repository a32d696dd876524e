/*
 * Turns a character into closed outlines, filled if wanted. The glyph's contours are sampled into
 * corners, cleaned and joined by those of its components, each moved into place. The loops are
 * then untangled, sorted into outlines and holes by their winding, and paired. That sorting relies
 * on the winding surviving each earlier step. An empty result means that there is nothing to draw,
 * while no result means that the glyph could not be read or was too large.
 */
#include "tools/text/glyph_outlines.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "processing/drawing/outline_thinning.h"
#include "tools/outlines/outline_fill.h"
#include "tools/outlines/outline_nesting.h"
#include "tools/outlines/outline_untangling.h"
#include "tools/text/ttf_font.h"

namespace tsrn {
namespace {

/// A few bytes can ask for the same large glyph thousands of times over.
constexpr int kMostPointsPerCharacter = 16384;

// Each control point adds `curveSteps` samples of its quadratic curve. The curve's start is left
// out, since the point before has already added it, or the last point does so for the first, the
// loop being closed. The end may coincide with the next point on the curve; `CleanOutline` removes
// that repeat.
OutlineLoop SampleContour(const tag_TTF_CONTOUR& contour, const TextOptions& options) {
    const std::size_t count = contour.size();
    OutlineLoop samples;
    for (std::size_t i = 0; i < count; ++i) {
        const Vec3 here{contour[i].x, contour[i].y, 0};
        if (contour[i].onCurve || options.allPointsOnCurve) {
            samples.push_back(here);
            continue;
        }
        // Between two control points the curve passes through their middle.
        const auto curveEnd = [&](const tag_TTF_POINT& neighbour) {
            const Vec3 there{neighbour.x, neighbour.y, 0};
            return neighbour.onCurve ? there : (here + there) / 2;
        };
        // Adding `count` before subtracting keeps the unsigned index from wrapping: with 4 points,
        // the one before point 0 is (0 + 3) % 4 = 3.
        const Vec3 from = curveEnd(contour[(i + count - 1) % count]);
        const Vec3 to = curveEnd(contour[(i + 1) % count]);
        for (int step = 1; step <= options.curveSteps; ++step) {
            const double t = static_cast<double>(step) / options.curveSteps;
            // From (0, 0) by way of (1, 2) to (2, 0) in two steps, t = 0.5 gives (1, 1) and t = 1
            // gives the end itself.
            samples.push_back(from * ((1 - t) * (1 - t)) + here * (2 * (1 - t) * t) + to * (t * t));
        }
    }
    return samples;
}

/// Drops the corners that repeat the one before.
void CleanOutline(OutlineLoop& corners) {
    const auto coincide = [](const Vec3& a, const Vec3& b) {
        constexpr double kSamePlace = 1e-9;
        return std::abs(a.x - b.x) < kSamePlace && std::abs(a.y - b.y) < kSamePlace;
    };
    corners.erase(std::unique(corners.begin(), corners.end(), coincide), corners.end());
    // The loop closes by itself, so a last corner on top of the first would make an edge without
    // length.
    if (corners.size() > 1 && coincide(corners.front(), corners.back())) corners.pop_back();
}

TextShapes GlyphToOutlines(const tag_TTF_GLYPH& glyph, const TextOptions& options) {
    TextShapes shapes;
    for (const tag_TTF_CONTOUR& contour : glyph.contours) {
        OutlineLoop corners = SampleContour(contour, options);
        CleanOutline(corners);
        if (options.reverseOutlines) std::ranges::reverse(corners);
        Geometry outline = MakeClosedOutline(corners);
        if (options.simplifyOutlines) SimplifyOutline(outline);
        // The count is checked last, because both the cleaning and the simplifying can leave too
        // few corners for an area.
        if (outline.vertexCount() >= 3) shapes.push_back(std::move(outline));
    }
    return shapes;
}

/// A mirrored component keeps the winding that it has by itself.
void PlaceComponent(Geometry& outline, const tag_TTF_COMPONENT& part) {
    OutlineLoop corners = PositionsOf(outline);
    for (Vec3& corner : corners) {
        // The old coordinates are copied because each new one needs both. With scales of 0,
        // `scale01` = 1 and `scale10` = -1, a quarter turn, (2, 1) goes to (-1, 2).
        const auto [x, y, z] = corner;
        corner = {x * part.xscale + y * part.scale10 + part.dx, y * part.yscale + x * part.scale01 + part.dy, z};
    }
    // This holds when the determinant is negative, as with `xscale` = -1 and `yscale` = 1.
    // Mirroring turns the winding round, and reversing the corners restores it, so that holes can
    // still be told from outlines.
    if (part.xscale * part.yscale < part.scale01 * part.scale10) std::ranges::reverse(corners);
    outline = MakeClosedOutline(corners);
}

/// Gathers the outlines of a glyph and of all its components.
class OutlineCollector {
public:
    OutlineCollector(const TrueTypeFont& font, const TextOptions& options) : font_(font), options_(options) {}

    /// Nothing when a glyph is damaged, or when there are more points than in any real one.
    std::optional<TextShapes> Collect(int index) {
        constexpr std::size_t kMostLevels = 16;
        // A glyph that contains itself, or one nested too deeply, adds nothing, but the rest of
        // the character is kept.
        if (path_.size() == kMostLevels || std::ranges::find(path_, index) != path_.end()) return TextShapes{};
        const std::optional<tag_TTF_GLYPH> glyph = font_.ReadGlyph(index);
        // The budget is shared by the whole recursion. Components count as well, so that nested
        // composites without points of their own also use it up.
        if (glyph) pointsLeft_ -= glyph->pointCount + static_cast<int>(glyph->components.size());
        if (!glyph || pointsLeft_ < 0) return std::nullopt;

        TextShapes outlines = GlyphToOutlines(*glyph, options_);
        // The path holds just the glyphs being expanded, so a component may be used twice side by
        // side but not inside itself. A failed call leaves its entries behind, so each character
        // needs a new collector.
        path_.push_back(index);
        for (const tag_TTF_COMPONENT& part : glyph->components) {
            std::optional<TextShapes> pieces = Collect(part.glyph);
            if (!pieces) return std::nullopt;
            // Inner components were already placed by the call that collected them, so the
            // transforms apply from the innermost outwards.
            for (Geometry& piece : *pieces) PlaceComponent(outlines.emplace_back(std::move(piece)), part);
        }
        path_.pop_back();
        return outlines;
    }

private:
    const TrueTypeFont& font_;
    const TextOptions& options_;
    std::vector<int> path_;  ///< The composites around the current glyph.
    int pointsLeft_ = kMostPointsPerCharacter;
};

}  // namespace

std::optional<TextShapes> ShapeCharacter(TTsrnBase& state, const TrueTypeFont& font, char16_t code,
                                         const TextOptions& options) {
    const int index = font.GlyphIndex(code);
    if (index == TrueTypeFont::kMissingGlyph || code == u' ') return TextShapes{};
    std::optional<TextShapes> shapes = OutlineCollector(font, options).Collect(index);
    if (!shapes) return std::nullopt;
    FillGlyphOutlines(state, *shapes, options);
    // The glyph can be read here because `Collect` has already read it with success. A bearing of
    // 50 and an `xMin` of 30 move the shapes 20 to the right, which puts the left side of the box
    // at 50.
    ShiftAndScale(*shapes, font.Metrics(index).leftSideBearing - font.ReadGlyph(index)->box.xMin);
    return shapes;
}

// A space is not singled out here as it is when shaping, so it still moves the text on by its
// width.
int AdvanceOf(const TrueTypeFont& font, char16_t code) {
    const int index = font.GlyphIndex(code);
    return index == TrueTypeFont::kMissingGlyph ? 0 : font.Metrics(index).advanceWidth;
}

// Without `pairHoles` the shapes stay as they are, and `fillFaces` has no effect either.
void FillGlyphOutlines(TTsrnBase& state, TextShapes& shapes, const TextOptions& options, const Geometry* plate) {
    if (!options.pairHoles) return;
    std::vector<OutlineLoop> loops;
    for (const Geometry& shape : shapes) loops.push_back(PositionsOf(shape));
    UntangleOutlines(loops);

    double area = 0;
    for (const OutlineLoop& loop : loops) area += SignedArea(loop);
    std::vector<NestedOutline> outlines;
    for (OutlineLoop& loop : loops) {
        // The sum takes the sign of the outer loops, as the holes wind the other way and are
        // smaller. Loops of 100 and -30 sum to 70, so the first is around ink and the second is a
        // hole. With a plate the roles swap: the letter is cut out of it, and the inside of an O
        // stays as an island.
        const bool aroundInk = SignedArea(loop) * area > 0;
        outlines.push_back({.corners = std::move(loop), .hole = aroundInk == (plate != nullptr)});
    }
    // The plate joins after the sum, so its own size and winding cannot affect which loops count
    // as ink.
    if (plate) outlines.push_back({PositionsOf(*plate)});
    PairOutlinesAndHoles(outlines, HoleStart::LowerLeft);

    shapes.clear();
    for (const NestedOutline& outline : outlines) {
        Geometry& shape = shapes.emplace_back(MakeClosedOutline(outline.corners));
        // After a failure the remaining shapes are still added, but without faces.
        if (options.fillFaces && !state.Failed()) FillOutline(state, shape);
    }
}

void ShiftAndScale(TextShapes& shapes, double shiftX, double scale) {
    for (Geometry& shape : shapes) {
        // The shift is in units from before the scaling: x = 10 with a shift of 20 and a scale of
        // 0.5 becomes 15.
        for (tag_FVECTOR& vertex : shape.vertices) vertex.position = (vertex.position + Vec3{shiftX, 0, 0}) * scale;
    }
}

}  // namespace tsrn
