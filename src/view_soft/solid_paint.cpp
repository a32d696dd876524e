/*
 * Paints the displayed records as solid faces, lines or points through a DepthCanvas. A
 * SolidColors is built first, because its palette must be handed to the frame before DrawSolid
 * runs; the indices it gives out are valid only with that palette. It works under one of three
 * schemes: plain tool pens, shaded ramps of the records' pens, or greys. DrawSolid then takes each
 * shown record through DrawRecord, which projects the vertices once and draws faces, else edges,
 * else points.
 */
#include "view_soft/solid_paint.h"

#include <algorithm>

#include "core/state.h"
#include "processing/triangulation/outline_faces.h"
#include "view_soft/box_edges.h"
#include "view_soft/overlays.h"

namespace tsrn {
namespace {

// The places in the palettes of ramps and of greys.
constexpr std::uint8_t kBackground = 0;
constexpr std::uint8_t kAxes = 1;
constexpr std::uint8_t kOutline = 2;
constexpr int kDarkestGrey = 3;
constexpr int kGreySteps = 19;

constexpr Rgb8 kAxesColor{240, 0, 0};

// Collects the pens that will be looked up in the ramps later: those of the displayed records,
// hidden ones included, and that of the bounding box if it is drawn. A pen newly passed to
// `OfFace` or `OfLines` must be added here too.
std::bitset<kPenCount> UsedPens(const TTsrnBase& state) {
    std::bitset<kPenCount> used;
    for (const tag_DXF_DATA& record : *state.model().displayDataList) used.set(RecordPen(record));
    if (ShowsBoundingBox(state)) used.set(state.drawPens[kPenBoundingBox]);
    return used;
}

ShadePalette GreyPalette() {
    constexpr int kDarkest = 28, kStep = 12;
    constexpr Rgb8 kOutlineGrey{32, 32, 32};
    ShadePalette palette{};
    palette[kOutline] = kOutlineGrey;
    for (int step = 0; step <= kGreySteps; ++step) {
        // Entries 3 to 22 run from 28 upwards in steps of 12. The last would be 28 + 12 * 19 =
        // 256, so it is held at the largest byte.
        const auto grey = static_cast<std::uint8_t>(std::min(kDarkest + kStep * step, kMaxColorByte));
        palette[kDarkestGrey + step] = {grey, grey, grey};
    }
    return palette;
}

/// From 0 to 1, for a lamp above and to the right of the eye that lights both sides of a face alike.
double LightOn(const ProjectedFace& face) {
    constexpr Vec3 kLight{-0.18, 0.9514, -0.25};
    // The first three corners alone set the plane. The absolute value makes the result independent
    // of their winding: a face square to the depth axis gets 0.9514 from either side.
    const Vec3 normal = CrossProduct(face[1].view - face[0].view, face[2].view - face[0].view);
    return ClampUnit(static_cast<float>(std::abs(DotProduct(normal, kLight)) / VectorLength(normal)));
}

void ShadeFaces(const Frame& frame, const SolidColors& colors, const tag_DXF_DATA& record,
                const ProjectedVertices& vertices, DepthCanvas& canvas) {
    constexpr int kFacesBetweenCancelChecks = 1024;
    const Options& options = frame.state.options;
    // Align mode keeps back faces because it draws them in a pen of their own.
    const bool dropBackFaces = options.view.cullBackFaces && !frame.state.model().tools.alignMode;
    const std::uint8_t linePen = colors.OfLines(RecordPen(record));
    for (int i = 0; i < record.faceCount(); ++i) {
        // The first face is checked too, so a record begun after a cancel draws none of its faces.
        if (i % kFacesBetweenCancelChecks == 0 && frame.Cancelled()) return;
        const auto face = VisibleCorners(record.faces[i], vertices, frame.canvas.viewport());
        if (!face) continue;
        const bool facesViewer = FacesViewer(*face, frame.canvas.projection());
        if (dropBackFaces && !facesViewer) continue;
        if (options.softView.depthBuffer) {
            canvas.FillFace(*face, colors.OfFace(record, *face, facesViewer), linePen);
        } else {
            canvas.ScanFace(*face, colors.OfFace(record, *face, facesViewer));
        }
    }
}

/// A line or point that lies in a face is to be seen, so it counts as nearer by about a pixel's width.
tag_PROJECTED_POINT Lifted(const Frame& frame, tag_PROJECTED_POINT point) {
    constexpr double kShareOfDepth = 0.001;
    // Only the depth moves; the pixel stays where it was. At a depth of 500 the point comes 0.5
    // nearer. Under a parallel projection one depth serves for all points.
    point.view.y -= kShareOfDepth * frame.canvas.projection().parallelDepth.value_or(point.depth());
    return point;
}

void DrawRecord(const Frame& frame, const SolidColors& colors, const tag_DXF_DATA& record, DepthCanvas& canvas) {
    const ProjectedVertices vertices(record, frame.canvas.projection());
    // The canvas is shared by all records, so this is set anew for each one; otherwise a detail
    // record would leave it on for the next.
    canvas.drawInFront = !record.faces.empty() && record.entityCode == kDetailEntityCode;
    if (!record.faces.empty()) return ShadeFaces(frame, colors, record, vertices, canvas);

    const std::uint8_t pen = colors.OfLines(RecordPen(record));
    for (const tag_EDGE& edge : record.edges) {
        const tag_PROJECTED_POINT *a = vertices.Get(edge.vertex0), *b = vertices.Get(edge.vertex1);
        // Skips an edge with an end that has no projected point, and one whose two ends are the
        // same vertex.
        if (a && b && a != b) canvas.DrawEdge(Lifted(frame, *a), Lifted(frame, *b), pen);
    }
    if (!record.edges.empty()) return;
    for (const tag_PROJECTED_POINT& point : vertices) canvas.PlotPoint(Lifted(frame, point), pen);
}

void DrawBoundingBox(const Frame& frame, const SolidColors& colors, DepthCanvas& canvas) {
    const tag_OBJECT_DATA& model = frame.state.model();
    const std::uint8_t pen = colors.OfLines(frame.state.drawPens[kPenBoundingBox]);
    const auto project = [&](const Vec3& corner) {
        return Lifted(frame, frame.canvas.projection().ProjectVertex(corner));
    };
    // The last record may have left this on.
    canvas.drawInFront = false;
    ForEachBoxEdge({model.extentsMin, model.extentsMax},
                   [&](const Vec3& from, const Vec3& to) { canvas.DrawEdge(project(from), project(to), pen); });
}

}  // namespace

// `UsedPens` reads the displayed list, so the model must have one by now.
SolidColors::SolidColors(const TTsrnBase& state, bool shaded) : state_(state), ramps_(UsedPens(state), state.colorMap) {
    if (state.model().tools.alignMode || state.model().tools.layerCompareMode) {
        scheme_ = Scheme::ToolPens;
        // With the colour map copied as it is, a pen number is also its palette index, and the
        // pens can be used without translation.
        std::copy_n(state.colorMap.begin(), palette_.size(), palette_.begin());
        return;
    }
    scheme_ = shaded ? Scheme::Greys : Scheme::Ramps;
    palette_ = shaded ? GreyPalette() : ramps_.shadeColors();
    // The reserved entries are written after the whole palette has been assigned, which would
    // otherwise overwrite them.
    palette_[kBackground] = state.colorMap[shaded ? kColorShadedBackground : kColorSolidBackground];
    palette_[kAxes] = kAxesColor;
    if (!shaded) palette_[kOutline] = state.colorMap[state.drawPens[kPenLine]];
}

FaceColors SolidColors::OfFace(const tag_DXF_DATA& record, const ProjectedFace& face, bool facesViewer) const {
    if (scheme_ == Scheme::ToolPens) return {ToolPen(record, facesViewer), state_.drawPens[kPenLine]};
    const SoftViewOptions& options = state_.options.softView;
    const bool greys = scheme_ == Scheme::Greys;
    // A light of 0.5 gives 3 + 19 * 0.5 = 12.5, cut to entry 12; full light gives entry 22, the
    // last grey.
    const std::uint8_t fill = greys ? static_cast<std::uint8_t>(kDarkestGrey + kGreySteps * LightOn(face))
                                    : ramps_.Shade(RecordPen(record), LightOn(face));
    const bool outlined = greys ? options.outlineShadedFaces : options.outlineColorFaces;
    // Without outlines the edge takes the fill's own index and so disappears into the face.
    return {fill, outlined ? kOutline : fill};
}

std::uint8_t SolidColors::OfLines(std::uint8_t pen) const {
    if (scheme_ == Scheme::ToolPens) return pen;
    // Lines have no plane to be lit, so in the ramps they take the shade for full light.
    return scheme_ == Scheme::Greys ? kOutline : ramps_.Shade(pen, 1);
}

std::uint8_t SolidColors::ToolPen(const tag_DXF_DATA& record, bool facesViewer) const {
    const ToolState& tools = state_.model().tools;
    // Outside align mode this is reached only through layer comparison, where the record's layer
    // is expected to have a pen.
    if (!tools.alignMode) return *LayerComparePen(state_, record.layer());
    if (!tools.alignShowAll && record.layer() != tools.alignLayer) return state_.drawPens[kPenAlignOther];
    return state_.drawPens[facesViewer ? kPenAlignFront : kPenAlignBack];
}

void DrawSolid(const Frame& frame, const SolidColors& colors) {
    // Goes straight to the frame before the records, so what is painted later covers it.
    DrawStageGrid(frame);
    DepthCanvas canvas(frame.canvas);
    for (const tag_DXF_DATA& record : *frame.state.model().displayDataList) {
        if (IsShown(record)) DrawRecord(frame, colors, record, canvas);
        // Leaves only the loop: the box and the view axes are still drawn over a cancelled
        // picture.
        if (frame.Cancelled()) break;
    }
    if (ShowsBoundingBox(frame.state)) DrawBoundingBox(frame, colors, canvas);
    DrawViewAxes(frame);
}

}  // namespace tsrn
