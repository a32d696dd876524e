/*
 * Shows the layers for editing in two stages. `BuildEditLayerLists` sorts the faces, edges and
 * vertices of a layer's records into separate lists, so that plain and selected parts can differ
 * in colour. `DrawEditLayers` sets the colours and calls the lists, the edited layer first, since
 * the order of drawing decides what is seen where parts coincide. During picking it sets no
 * colours and leaves out the grid and the ghost outline.
 */
#include "view_gl/editing/edit_passes.h"

#include "tools/editing/editor.h"

namespace tsrn {
namespace {

constexpr float kEditVertexSize = 4;

/// For each edge, whether it lies between the halves of a quad.
std::vector<bool> QuadDiagonals(const Geometry& mesh) {
    std::vector<bool> diagonal(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        const tag_CONNECT* partner = mesh.Partner(face);
        // Unpaired triangles have no diagonal, and the edges of a face are used as indices only if
        // the mesh has them.
        if (!partner || !mesh.HasEdges(face)) continue;
        for (const int edge : face.e) {
            // The edge that both halves share is the diagonal: halves with edges 0, 1, 2 and 2, 3,
            // 4 mark edge 2.
            if (std::ranges::count(partner->e, edge) != 0) diagonal[edge] = true;
        }
    }
    return diagonal;
}

template <class Wanted>
void BuildEdgesIf(DisplayLists& lists, const Geometry& record, Wanted wanted) {
    ListBuilder builder(lists, GL_LINES);
    for (int i = 0; i < record.edgeCount(); ++i) {
        const tag_FVECTOR* from = record.vertices.Get(record.edges[i].vertex0);
        const tag_FVECTOR* to = record.vertices.Get(record.edges[i].vertex1);
        // An edge with an end that is not among the vertices is left out before a primitive is
        // begun for it.
        if (!from || !to || !wanted(i)) continue;
        builder.NextPrimitive();
        EmitVertex(from->position);
        EmitVertex(to->position);
    }
}

template <class Wanted>
void BuildVerticesIf(DisplayLists& lists, const Geometry& record, Wanted wanted) {
    ListBuilder builder(lists, GL_POINTS);
    for (int i = 0; i < record.vertexCount(); ++i) {
        if (!wanted(i)) continue;
        builder.NextPrimitive();
        EmitVertex(record.vertices[i].position);
    }
}

void BuildEditRecordLists(const Geometry& record, const EditSelection* pick, bool quads, LayerLists& lists) {
    BuildFaceList(lists.faces, record, {.quads = quads});
    // Without quads nothing is hidden, and a vector of false for each edge lets the tests below
    // stay the same.
    const std::vector<bool> hidden = quads ? QuadDiagonals(record) : std::vector<bool>(record.edgeCount());
    // Highlighted edges are kept out of the plain list, as they belong to the selected one.
    BuildEdgesIf(lists.lines, record, [&](int i) { return !hidden[i] && !(pick && pick->IsHighlighted(i)); });
    BuildVerticesIf(lists.points, record,
                    [&](int i) { return !(pick && (pick->IsMarked(i) || i == pick->secondIndex)); });
    if (!pick) return;
    // A highlighted diagonal stays hidden unless it is the selected edge itself, which must be
    // seen even inside a quad.
    BuildEdgesIf(lists.selectedLines, record,
                 [&](int i) { return pick->IsHighlighted(i) && (!hidden[i] || i == pick->selectedEdge); });
    // The picked vertex is left out because `DrawEditVertices` draws it by itself in its own
    // colour.
    BuildVerticesIf(lists.selectedPoints, record,
                    [&](int i) { return i != pick->pickedIndex && (pick->IsMarked(i) || i == pick->secondIndex); });
}

/// Nothing when its points would stand less than ten pixels apart.
void DrawEditGridPoints(const GlFrame& frame, double spacing) {
    constexpr double kClosestPoints = 10;
    constexpr float kPointSize = 2;
    // Half the frustum's width covers half the window. A spacing of 5 with a half width of 100 in
    // 800 pixels gives 20 pixels.
    const double pixelsApart = spacing / std::abs(frame.projection.frustum.halfWidth) * frame.projection.size.width / 2;
    // Put as a negation, this also stops on a result that is not a number.
    if (!(pixelsApart >= kClosestPoints)) return;
    // Half the window's diagonal reaches the corners however the plane is turned. For 800 by 600
    // that is 500 pixels, so points 20 apart need 26 on each side of the middle.
    const double radius = std::hypot(frame.projection.size.width, frame.projection.size.height) / 2;
    const int reach = FloorToInt(radius / pixelsApart) + 1;
    const Vec3& target = frame.model().currentCamera().target;
    // Rounding to whole spacings ties the points to the model, so they do not slide along with the
    // target: with a spacing of 5, a target at 12 gives 2, a point at 10.
    const Vec3 middle{std::round(target.x / spacing), std::round(target.y / spacing), 0};

    const GlStateScope scope;
    // Without the depth test OpenGL writes no depth either, so the layers drawn later cover the
    // grid.
    glDisable(GL_DEPTH_TEST);
    glPointSize(kPointSize);
    SetUniformColor(frame.Color(kColorEditGrid));
    const GlPrimitive points(GL_POINTS);
    for (int row = -reach; row <= reach; ++row) {
        for (int column = -reach; column <= reach; ++column) {
            EmitVertex(Vec3{middle.x + column, middle.y + row, 0} * spacing);
        }
    }
}

class EditPasses {
public:
    explicit EditPasses(GlFrame& frame) : frame_(frame), editor_(frame.state) {}

    void Draw() const {
        const bool showsGrid = editor_.tools.IsEditingInPlane() && editor_.planeView().showGrid;
        if (showsGrid && !frame_.picking()) DrawEditGridPoints(frame_, editor_.planeView().gridSpacing);
        glDisable(GL_CULL_FACE);
        MakeRoomForEdges();
        glPointSize(kEditVertexSize);

        // Of what lies in one place, the first drawn is seen.
        tag_LAYER_DATA* editLayer = editor_.tools.editLayer;
        // The edited layer goes first so that its parts win over those of other layers in the same
        // place; the loop must then pass it over.
        if (editLayer && editLayer->output) DrawLayer(*editLayer);
        for (tag_LAYER_DATA& layer : editor_.layers()) {
            if (layer.output && &layer != editLayer) DrawLayer(layer);
        }
        if (const Geometry* ghost = editor_.ghostOutline(); ghost && !frame_.picking()) {
            DisplayLists lines;
            // The outline has no stored lists and is built again at each drawing.
            BuildLineList(lines, *ghost);
            Call(lines, kColorEditGhost);
        }
    }

private:
    void DrawLayer(tag_LAYER_DATA& layer) const {
        if (frame_.picking()) frame_.AddLayerPickName(layer);
        const LayerLists& lists = frame_.ListsOf(layer);
        const bool edited = &layer == editor_.tools.editLayer;
        // Vertices come before edges and edges before faces, so that a point shows on its lines
        // and a line on its faces.
        DrawEditVertices(lists, edited);
        DrawEditEdges(lists, edited);
        if (edited ? editor_.session.editLayerSolid : editor_.session.otherLayersSolid) DrawEditFaces(lists);
    }

    void DrawEditVertices(const LayerLists& lists, bool edited) const {
        if (const EditSelection* pick = edited ? editor_.pick() : nullptr) {
            SetColor(kColorEditPickVertex);
            // The block ends this primitive before the next colour is set and the next list is
            // called.
            const GlPrimitive point(GL_POINTS);
            EmitVertex(pick->pickedPosition());
        }
        Call(lists.selectedPoints, kColorEditMultiPickVertices);
        // Vertices of other layers take the colour of their lines, and so hardly stand out, unless
        // `snapShowOther` is on.
        Call(lists.points, edited || editor_.session.snapShowOther ? kColorEditVertices : kColorEditOtherLayerLines);
    }

    void DrawEditEdges(const LayerLists& lists, bool edited) const {
        Call(lists.selectedLines, kColorEditPickedLines);
        Call(lists.lines, edited ? kColorEditLines : kColorEditOtherLayerLines);
    }

    void DrawEditFaces(const LayerLists& lists) const {
        const Rgb fill = frame_.Color(kColorEditFill);
        if (!frame_.picking()) SetMaterial({.ambient = fill, .diffuse = fill});
        lists.faces.Call();
    }

    void SetColor(ViewColor color) const {
        if (!frame_.picking()) SetUniformColor(frame_.Color(color));
    }

    void Call(const DisplayLists& lists, ViewColor color) const {
        SetColor(color);
        lists.Call();
    }

    GlFrame& frame_;
    Editor editor_;
};

}  // namespace

void BuildEditLayerLists(const TTsrnBase& state, const tag_LAYER_DATA& layer, LayerLists& lists) {
    const bool inPlane = state.model().tools.IsEditingInPlane();
    for (const tag_DXF_DATA& record : inPlane ? layer.sideRecords() : layer.records()) {
        const EditSelection* selection = record.selection.get();
        // A selection of kind `None` is passed on as null, so that all parts of the record go into
        // the plain lists.
        const bool picked = selection && selection->selectKind != EditSelection::Kind::None;
        BuildEditRecordLists(record, picked ? selection : nullptr, state.options.view.showQuads, lists);
    }
}

void DrawEditLayers(GlFrame& frame) {
    const GlStateScope scope;
    EditPasses(frame).Draw();
}

}  // namespace tsrn
