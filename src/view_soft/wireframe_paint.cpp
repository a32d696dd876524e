/*
 * Paints the model as lines and points, either in full or as the lighter drag preview. For each
 * record a RecordWires holds the projected vertices and draws edges, polygon outlines or points
 * from them. Depth is not compared, so the order of calls decides what stays visible: grids and
 * the bevel preview lie beneath the records, while compared layers, the bounding box, axes,
 * markers and the drag box come after them.
 */
#include "view_soft/wireframe_paint.h"

#include "core/state.h"
#include "view_soft/box_edges.h"
#include "view_soft/overlays.h"

namespace tsrn {
namespace {

/// Draws one record's lines and points.
class RecordWires {
public:
    RecordWires(const Frame& frame, const Geometry& record)
        : canvas_(frame.canvas),
          record_(record),
          vertices_(record, frame.canvas.projection()),
          hideBack_(frame.state.options.softView.hideBackEdges && !record.faces.empty()) {}

    void DrawEdge(const tag_EDGE& edge, std::uint8_t pen) const { DrawBetween(edge.vertex0, edge.vertex1, pen); }

    /// The edges; or, when there are none, the points.
    void DrawEdges(std::uint8_t pen) const {
        if (record_.edges.empty()) return DrawPoints(pen);
        const std::vector<bool> shown = ShownEdges();
        for (int i = 0; i < record_.edgeCount(); ++i) {
            if (shown[i]) DrawEdge(record_.edges[i], pen);
        }
    }

    /// Each triangle, and each quad without its diagonal.
    void DrawPolygonOutlines(std::uint8_t pen) const {
        for (const tag_CONNECT& face : record_.faces) {
            const tag_CONNECT* partner = record_.Partner(face);
            // A quad is drawn once, when its first half comes up, and that half alone decides
            // whether it is hidden. A face without a partner counts as a triangle, whichever half
            // it is marked as.
            if ((partner && face.quadHead == QuadHead::Second) || IsHidden(face)) continue;
            DrawBetween(face.c[0], face.c[1], pen);
            DrawBetween(face.c[1], face.c[2], pen);
            // With corners 0, 1, 2 and the partner's c[1] being 3, the lines are 0-1, 1-2, 2-3 and
            // 3-0; the diagonal 2-0 is left out. A lone triangle closes here with 2-0.
            DrawBetween(face.c[2], partner ? partner->c[1] : face.c[0], pen);
            if (partner) DrawBetween(partner->c[1], face.c[0], pen);
        }
    }

    void DrawPoints(std::uint8_t pen) const {
        for (const tag_PROJECTED_POINT& point : vertices_) canvas_.PlotPoint(point, pen);
    }

private:
    void DrawBetween(int vertex0, int vertex1, std::uint8_t pen) const {
        const tag_PROJECTED_POINT *a = vertices_.Get(vertex0), *b = vertices_.Get(vertex1);
        // Passes over an edge that has no projected vertex at one end, or that joins a vertex to
        // itself.
        if (a && b && a != b) canvas_.DrawProjectedSegment(*a, *b, pen);
    }

    bool IsHidden(const tag_CONNECT& face) const {
        if (!hideBack_) return false;
        const auto corners = VisibleCorners(face, vertices_, canvas_.viewport());
        return !corners || !FacesViewer(*corners, canvas_.projection());
    }

    // With hiding on, each edge starts as hidden and a single face turned to the viewer is enough
    // to show it. Edges on the outline therefore stay, while an edge that no face refers to is not
    // drawn.
    std::vector<bool> ShownEdges() const {
        std::vector<bool> shown(record_.edgeCount(), !hideBack_);
        if (!hideBack_) return shown;
        for (const tag_CONNECT& face : record_.faces) {
            if (IsHidden(face)) continue;
            for (const int edge : face.e) {
                // The check keeps a face's edge number that is not in the list from indexing past
                // the end of the flags.
                if (record_.edges.Contains(edge)) shown[edge] = true;
            }
        }
        return shown;
    }

    const WireCanvas& canvas_;
    const Geometry& record_;
    ProjectedVertices vertices_;
    bool hideBack_;
};

void DrawRecordWireframe(const Frame& frame, const tag_DXF_DATA& record, const EditDisplay& edit) {
    const TTsrnBase& state = frame.state;
    const RecordWires wires(frame, record);
    if (edit.picking) {
        wires.DrawEdges(record.layer() == state.model().tools.editLayer ? state.drawPens[kPenEditLayer] : kDefaultPen);
        // The picked edge's vertex numbers have a meaning only in the edited record, hence the
        // comparison of addresses. Drawn after the other edges, it lies on top of them, and it
        // appears even if its faces are turned away.
        if (edit.pickedEdge && &record == edit.editRecord) {
            wires.DrawEdge(*edit.pickedEdge, state.drawPens[kPenDefault]);
        }
        return;
    }
    const std::uint8_t pen = LayerComparePen(state, record.layer()).value_or(RecordPen(record));
    if (state.options.view.showQuads && record.quadCount > 0) {
        wires.DrawPolygonOutlines(pen);
    } else {
        wires.DrawEdges(pen);
    }
}

// These layers were already drawn with the rest. Drawing them again puts their lines above those
// of other layers, with the move layer on top.
void DrawComparedLayers(const Frame& frame) {
    const tag_OBJECT_DATA& model = frame.state.model();
    for (const tag_LAYER_DATA* layer : {model.tools.targetLayer, model.tools.moveLayer}) {
        for (const tag_DXF_DATA& record : *model.displayDataList) {
            if (record.layer() == layer && IsShown(record)) DrawRecordWireframe(frame, record, {});
        }
    }
}

void DrawBox(const WireCanvas& canvas, const Box& box, std::uint8_t pen) {
    ForEachBoxEdge(box, [&](const Vec3& from, const Vec3& to) { canvas.DrawSegment(from, to, pen); });
}

void DrawBoundingBox(const Frame& frame) {
    if (!ShowsBoundingBox(frame.state)) return;
    const tag_OBJECT_DATA& model = frame.state.model();
    DrawBox(frame.canvas, {model.extentsMin, model.extentsMax}, frame.state.drawPens[kPenBoundingBox]);
}

void DrawLayerBoxes(const Frame& frame) {
    const tag_OBJECT_DATA& model = frame.state.model();
    if (model.hasLandscape) {
        const std::uint8_t pen = model.layers.empty() ? kDefaultPen : LayerPen(*model.layers.first());
        return DrawBox(frame.canvas, {model.extentsMin, model.extentsMax}, pen);
    }
    // Layer bounds are brought up to date here for the bevel tool only; otherwise the stored ones
    // are used.
    if (model.tools.editTool == EditTool::Bevel) frame.state.UpdateLayerBounds(*model.displayDataList);
    for (const tag_LAYER_DATA& layer : model.layers) {
        if (layer.output) DrawBox(frame.canvas, layer.bounds, LayerPen(layer));
    }
}

}  // namespace

void DrawWireframe(const Frame& frame, const EditDisplay& edit) {
    const tag_OBJECT_DATA& model = frame.state.model();
    if (edit.grid) DrawEditGrid(frame, *edit.grid);
    DrawStageGrid(frame);
    if (edit.bevelPreview) RecordWires(frame, *edit.bevelPreview).DrawEdges(frame.state.drawPens[kPenBevelPreview]);
    for (const tag_DXF_DATA& record : *model.displayDataList) {
        if (IsShown(record)) DrawRecordWireframe(frame, record, edit);
        // Cancelling skips the remaining records, but the overlays below are still drawn.
        if (frame.Cancelled()) break;
    }
    if (model.tools.layerCompareMode && !edit.picking) DrawComparedLayers(frame);
    DrawBoundingBox(frame);
    DrawModelAxes(frame);
    DrawViewAxes(frame);
    if (edit.picking) DrawEditVertexMarkers(frame, edit);
    const std::vector<PixelPoint>& dragBox = frame.state.lasso.path;
    // A path of five points gives four lines; an empty path or a single point gives none.
    for (std::size_t i = 1; i < dragBox.size(); ++i) frame.canvas.DrawLine(dragBox[i - 1], dragBox[i], kDefaultPen);
}

void DrawDragPreview(const Frame& frame) {
    const tag_OBJECT_DATA& model = frame.state.model();
    const SoftViewOptions& options = frame.state.options.softView;
    const bool points = !model.hasLandscape && (options.dragPreview & options.kPreviewPoints);
    const bool edges = !model.hasLandscape && (options.dragPreview & options.kPreviewEdges);
    // Boxes are also the fallback when neither points nor edges are wanted. A landscape always
    // ends up here, because it switches both off whatever the option says.
    if ((options.dragPreview & options.kPreviewBoxes) || (!points && !edges)) {
        DrawLayerBoxes(frame);
        DrawBoundingBox(frame);
    }
    if (options.planeIndicator) DrawAxisTripod(frame, model.currentCamera().target);
    for (const tag_DXF_DATA& record : *model.displayDataList) {
        if (!(points || edges) || !IsShown(record)) continue;
        const RecordWires wires(frame, record);
        if (edges) wires.DrawEdges(LayerComparePen(frame.state, record.layer()).value_or(LayerPen(*record.layer())));
        // Points come after the edges so that they stay visible on top of them.
        if (points) wires.DrawPoints(kDefaultPen);
    }
    DrawViewAxes(frame);
}

}  // namespace tsrn
