/*
 * Turns faces of a layer over, by lasso or by click. LassoDrag collects the points in the shared
 * lasso path; at the release it passes them to SelectInLassoPath, or to PickAndAlignFace when
 * there are too few. LassoAlignment then flips a face if all its corners project inside the path,
 * it is turned away, and it shows up in an image of face numbers rendered for the bounds of the
 * lasso. Projection, mask and image are made once, before the first flip.
 */
#include "view_input/align_picks.h"

#include "core/changed_layers.h"
#include "core/state.h"
#include "platform/view_window.h"
#include "processing/face_orientation.h"
#include "processing/quad_counts.h"
#include "view_gl/gl_projection.h"

namespace tsrn {
namespace {

// The path must not be empty. Right and bottom are exclusive: x from 3 to 7 gives left 3, right 8
// and a width of 5.
PixelRect BoundsOfPath(std::span<const PixelPoint> path) {
    const auto [left, right] = std::ranges::minmax(path, {}, &PixelPoint::x);
    const auto [top, bottom] = std::ranges::minmax(path, {}, &PixelPoint::y);
    return {left.x, top.y, right.x + 1, bottom.y + 1};
}

/// The pixels that a closed path shuts in, without those of the path itself.
class LassoMask {
public:
    LassoMask(std::vector<PixelPoint> path, PixelRect bounds)
        : bounds_(bounds), mask_(bounds.width() + 2 * kMargin, bounds.height() + 2 * kMargin) {
        // The path is a copy, so it can be shifted into the coordinates of the mask.
        for (PixelPoint& pixel : path) pixel = InMask(pixel);
        mask_.SetPenColor(kOutside);
        mask_.SetBrushColor(kOutside);
        mask_.Polyline(path);
        // Starts in the margin, which the path cannot touch, and paints kOutside over the kInside
        // pixels connected to it. What the path shuts off keeps kInside. The line is drawn in
        // kOutside too, so it does not count as inside.
        mask_.FloodFill(0, 0, kInside, TMy_Bitmap::Flood::Surface);
    }

    bool Contains(PixelPoint pixel) const {
        // The bounds are tested first, so that GetPixel is asked only about pixels within the
        // mask.
        return bounds_.Contains(pixel) && mask_.GetPixel(InMask(pixel).x, InMask(pixel).y) == kInside;
    }

private:
    static constexpr int kMargin = 1;  ///< Lets the fill run all round the path.
    static constexpr PixelColor kInside{0, 0, 0};
    static constexpr PixelColor kOutside{255, 255, 255};

    PixelPoint InMask(PixelPoint pixel) const {
        return {pixel.x - bounds_.left + kMargin, pixel.y - bounds_.top + kMargin};
    }

    PixelRect bounds_;
    TMy_Bitmap mask_;
};

class LassoAlignment {
public:
    LassoAlignment(TTsrnBase& state, tag_LAYER_DATA& layer, const std::vector<PixelPoint>& path, PixelRect bounds)
        : view_(state.OpenGlProjection()),
          bounds_(bounds),
          mask_(path, bounds),
          seenFaces_(state.RenderLayerIdImage(layer, bounds)) {}

    void Align(Geometry& mesh) const {
        if (mesh.faces.empty() || seenFaces_.empty()) return;
        // Faces share vertices, so each vertex is projected and tested once here rather than once
        // per face.
        const std::vector<std::optional<WindowPoint>> inside = VerticesInside(mesh);
        for (int index = 0; index < mesh.faceCount(); ++index) {
            tag_CONNECT& face = mesh.faces[index];
            const std::vector<WindowPoint> corners = CornersInside(mesh, face, inside);
            // The tests run from cheap to costly, and IsTurnedAway needs the corners that the
            // first one guarantees.
            if (!corners.empty() && IsTurnedAway(corners) && IsSeen(index, corners)) {
                FlipFace(mesh, face, EdgeDirections::FollowCorners);
            }
        }
    }

private:
    std::vector<std::optional<WindowPoint>> VerticesInside(const Geometry& mesh) const {
        std::vector<std::optional<WindowPoint>> inside;
        inside.reserve(mesh.vertexCount());
        for (const tag_FVECTOR& vertex : mesh.vertices) {
            const std::optional<WindowPoint> point = view_.Project(vertex.position);
            // A vertex that has no projection or lies outside still gets an entry, because the
            // list is indexed by vertex number.
            inside.push_back(point && mask_.Contains(view_.PixelAt(*point)) ? point : std::nullopt);
        }
        return inside;
    }

    /// Those of a triangle, or of the quad that it leads; none unless all are inside.
    static std::vector<WindowPoint> CornersInside(Geometry& mesh, const tag_CONNECT& face,
                                                  std::span<const std::optional<WindowPoint>> inside) {
        std::vector<WindowPoint> corners;
        const auto add = [&](int vertex) {
            // Contains comes first, so a bad vertex number does not reach the list.
            const bool isInside = mesh.vertices.Contains(vertex) && inside[vertex];
            if (isInside) corners.push_back(*inside[vertex]);
            return isInside;
        };
        const tag_CONNECT* partner = mesh.Partner(face);
        // A quad is handled once, by its first triangle; the second yields no corners.
        if (partner && face.quadHead == QuadHead::Second) return {};
        // The test collects the corners as it goes and stops at the first one outside. The
        // partner's c[1] supplies the fourth corner of a quad.
        if (!std::ranges::all_of(face.c, add) || (partner && !add(partner->c[1]))) return {};
        return corners;
    }

    /// The outside of a face is seen when its corners run clockwise.
    static bool IsTurnedAway(std::span<const WindowPoint> corners) {
        const WindowPoint &a = corners[0], &b = corners[1], &c = corners[2];
        // Corners (0, 0), (10, 0), (0, 10) give 100 > 0, turned away; with the last two swapped it
        // is 0 > 100, not turned away. Corners in one line compare equal and are left alone. A
        // quad is judged by its first three.
        return (b.x - a.x) * (c.y - a.y) > (b.y - a.y) * (c.x - a.x);
    }

    /// Looks at the middle of the face, and at places on the way from there to each corner.
    bool IsSeen(int face, std::span<const WindowPoint> corners) const {
        const auto count = static_cast<double>(corners.size());
        WindowPoint middle;
        for (const WindowPoint& corner : corners) middle = {middle.x + corner.x / count, middle.y + corner.y / count};
        // One hit is enough, so a partly hidden face can still count. For corners (0, 0), (30, 0),
        // (0, 30) the middle is (10, 10), and halfway to the second corner lies (20, 5). The
        // corners themselves are not sampled, as neighbouring faces meet there.
        for (const double share : {0.0, 1.0 / 2, 2.0 / 3}) {
            for (const WindowPoint& corner : corners) {
                const WindowPoint sample{std::lerp(middle.x, corner.x, share), std::lerp(middle.y, corner.y, share)};
                if (FaceAt(view_.PixelAt(sample)) == face) return true;
            }
        }
        return false;
    }

    int FaceAt(PixelPoint pixel) const {
        // No face has the number -1, so a sample outside the image matches nothing.
        if (!bounds_.Contains(pixel)) return -1;
        // The image is stored row by row. With left 10, top 20 and width 5, pixel (12, 21) is
        // entry 7.
        return seenFaces_[(pixel.y - bounds_.top) * bounds_.width() + (pixel.x - bounds_.left)];
    }

    GlProjection view_;
    PixelRect bounds_;
    LassoMask mask_;
    std::vector<int> seenFaces_;
};

void SelectInLassoPath(TTsrnBase& state, std::vector<PixelPoint> path) {
    constexpr int kSmallestSide = 6;
    const PixelRect bounds = BoundsOfPath(path);
    // CanLasso also guarantees the layer pointer that is dereferenced below.
    if (CanLasso(state) && std::min(bounds.width(), bounds.height()) >= kSmallestSide) {
        // Closes the outline; with a gap in it the fill would run into the inside.
        path.push_back(path.front());
        tag_LAYER_DATA& layer = *state.model().tools.alignLayer;
        const LassoAlignment alignment(state, layer, path, bounds);
        for (tag_DXF_DATA& record : layer.records()) alignment.Align(record);
        MarkLayerChanged(state.model(), layer);
    }
    state.RefreshOpenGL();
}

class LassoDrag final : public Drag {
public:
    LassoDrag(TTsrnBase& state, PixelPoint start) : state_(state) { state_.AddLassoPoint(start); }
    // Clears the path also when the drag is dropped without Finish.
    ~LassoDrag() override { state_.lasso.path.clear(); }

    void Move(const MouseEvent& event, HeldButtons) override {
        const PixelSize size = state_.form().size();
        state_.AddLassoPoint(
            {std::clamp(event.position.x, -1, size.width), std::clamp(event.position.y, -1, size.height)});
        state_.RefreshOpenGL();
    }

    void Finish(const MouseEvent& release) override {
        constexpr std::size_t kFewestPoints = 4;
        // Empties the shared path at once, so the redraw that follows no longer has a lasso to
        // show.
        std::vector<PixelPoint> path = std::exchange(state_.lasso.path, {});
        if (path.size() < kFewestPoints) return PickAndAlignFace(state_, release.position);
        SelectInLassoPath(state_, std::move(path));
    }

private:
    TTsrnBase& state_;
};

}  // namespace

bool CanLasso(const TTsrnBase& state) {
    const tag_OBJECT_DATA& model = state.model();
    return model.openGlMode && model.viewReady && model.HasEditableGeometry() && model.tools.alignMode &&
           model.tools.alignLayer;
}

std::unique_ptr<Drag> StartLasso(TTsrnBase& state, PixelPoint start) {
    return std::make_unique<LassoDrag>(state, start);
}

void AlignFacesInView(TTsrnBase& state) {
    const int right = state.viewport().right(), bottom = state.viewport().bottom();
    SelectInLassoPath(state, {{0, 0}, {0, bottom}, {right, bottom}, {right, 0}});
}

void PickAndAlignFace(TTsrnBase& state, PixelPoint pixel) {
    const ScopedHourglass hourglass(state);
    const ToolState& tools = state.model().tools;
    const std::optional<LayerPick> pick = tools.alignMode ? state.PickLayer(pixel) : std::nullopt;
    // A click counts on the tool's own layer, or on whichever layer was hit when all are shown.
    const bool takesClicks = pick && (tools.alignShowAll || pick->layer == tools.alignLayer);
    if (const std::optional<FacePick> face = takesClicks ? state.PickFace(*pick->layer, pixel) : std::nullopt) {
        Geometry& mesh = *face->record;
        tools.alignFlipOne ? FlipFace(mesh, mesh.faces[face->face], EdgeDirections::FollowCorners)
                           : FlipPatch(mesh, face->face);
        MarkLayerChanged(state.model(), *pick->layer);
    }
    state.RefreshOpenGL();
}

}  // namespace tsrn
