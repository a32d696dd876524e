/*
 * Turns geometry into DXF entities. A model with a landscape yields only its grid; any other goes
 * through RecordEntities, which takes faces, lines and points from the mesh lists and texts
 * straight from the records. Surfaces become either separate 3DFACEs or polyface meshes, depending
 * on the options. The entities of all these paths are spelled by LayerEntities, where a polyline
 * has to be started, filled with vertices and then ended.
 */
#include "formats/dxf/writing/model_entities.h"

#include "core/angles.h"
#include "core/matrix.h"
#include "core/state.h"
#include "formats/dxf/entity.h"
#include "formats/dxf/text_encoding.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "processing/drawing/object_axes.h"
#include "processing/text_frame.h"

namespace tsrn::dxf {
namespace {

/// Writes the entities of one layer.
class LayerEntities {
public:
    /// A pen of 0 is not written.
    LayerEntities(GroupWriter& groups, std::string_view name, int pen = 0) : groups_(groups), name_(name), pen_(pen) {}

    // The colour comes right after the layer and before the entity's own groups. Without it the
    // entity takes the colour of its layer.
    void Start(std::string_view kind) const {
        groups_.Start(kind, name_);
        if (pen_ != 0) groups_.WriteGroupInt(group::kColor, pen_);
    }

    /// An entity that consists of points.
    void Write(std::string_view kind, std::initializer_list<Vec3> points) const {
        Start(kind);
        int number = 0;
        for (const Vec3& point : points) groups_.Point(point, number++);
    }

    // Leaves the polyline open: the flag announces that vertices follow, so each call needs a
    // matching EndPolyline. The point is only the origin, as the geometry is in the vertices.
    void StartPolyline(int flags) const {
        Start("POLYLINE");
        groups_.WriteGroupInt(group::kEntitiesFollow, 1);
        groups_.Point({});
        groups_.WriteGroupInt(group::kFlags, flags);
    }

    // For a polygon mesh the two numbers are the size of the grid, but for a polyface mesh they
    // are the count of vertices and the count of faces.
    void StartMesh(int flags, int rows, int columns) const {
        StartPolyline(flags);
        groups_.WriteGroupInt(group::kMeshRows, rows);
        groups_.WriteGroupInt(group::kMeshColumns, columns);
    }

    void Vertex(const Vec3& point, int flags) const {
        Write("VERTEX", {point});
        groups_.WriteGroupInt(group::kFlags, flags);
    }

    /// The vertices count from 0.
    void FaceRecord(std::span<const int> vertices) const {
        // A face is itself a VERTEX at the origin, told apart by its flags. Its corners use
        // successive codes and count from 1 in DXF, so corners 0, 1, 2 are written as 1, 2, 3.
        Vertex({}, kFaceRecord);
        int code = group::kFaceIndex;
        for (const int vertex : vertices) groups_.WriteGroupInt(code++, vertex + 1);
    }

    void EndPolyline() const { groups_.Start("SEQEND", name_); }

private:
    GroupWriter& groups_;
    std::string_view name_;
    int pen_;
};

// Writes the entities of a model without a landscape. The style given to the mesh lists decides
// which records they pass on, so it has to agree with what WriteTextEntities writes.
class RecordEntities {
public:
    RecordEntities(TTsrnBase& state, GroupWriter& groups, bool withPens)
        : state_(state),
          groups_(groups),
          withPens_(withPens),
          lists_(state, state.model().dxfDataList, StyleOf(state.options)) {}

    // Faces come first, then texts, lines and points. Only the faces depend on the choice between
    // 3DFACEs and meshes.
    void Write() {
        if (state_.options.dxf.write3dFaces) {
            lists_.WriteLayerFaceLists({}, [this](const ListedFace& face) { Write3dFace(face); });
        } else {
            lists_.ForEachLayer([this](const OutputLayer& layer) { WritePolyfaceMesh(layer); });
        }
        if (state_.options.dxf.writeText) WriteTextEntities();
        lists_.WriteLayerLineLists(0, [this](const ListedLine& line) { WriteLine(line); });
        lists_.ForEachLayer([this](const OutputLayer& layer) { WritePointEntities(layer); });
    }

private:
    static MeshStyle StyleOf(const Options& options) {
        MeshStyle style{.corners = options.reverseWinding ? CornerOrder::Reversed : CornerOrder::Stored,
                        .quads = QuadMode::Quads};
        // A record that WriteTextEntities turns into a TEXT is kept out of the lists, or it would
        // be in the file twice. With texts switched off, such records stay in the lists like any
        // others.
        if (options.dxf.writeText)
            style.leaveOut = [](const tag_DXF_DATA& record) { return TextAsItStands(record).has_value(); };
        return style;
    }

    LayerEntities On(const tag_LAYER_DATA& layer) const {
        return {groups_, layer.exportName, withPens_ ? layer.material.pen : 0};
    }

    void Write3dFace(const ListedFace& face) const {
        const auto corner = [&](int k) { return lists_.OutputPoint(face.polygon.position(k)); };
        // A 3DFACE has four corners, so a triangle repeats its last one: the size 3 gives corners
        // 0, 1, 2, 2, and the size 4 gives 0, 1, 2, 3.
        On(face.layer).Write("3DFACE", {corner(0), corner(1), corner(2), corner(face.polygon.size() - 1)});
    }

    // One mesh per layer. The header states the counts in advance, and the vertices go before the
    // faces because the face records refer to them by their place in the mesh. A layer without
    // meshes gets no empty polyline.
    void WritePolyfaceMesh(const OutputLayer& layer) const {
        if (layer.meshes.empty()) return;
        const LayerEntities entities = On(layer.layer);
        entities.StartMesh(kPolyface, lists_.VertexCount(layer.meshes), lists_.PolygonCount(layer));
        lists_.WriteVertexList(layer.meshes,
                               [&](const ListedVertex& vertex) { entities.Vertex(vertex.point, kPolyfaceVertex); });
        lists_.WriteFaceList(layer, {}, [&](const ListedFace& face) {
            std::array<int, WrittenPolygon::kMaxCorners> vertices{};
            // The list indices count from 0, as FaceRecord expects. Only the filled part of the
            // array is passed on, since a further entry would be written as a corner at vertex 1.
            std::ranges::transform(face.corners, vertices.begin(), &ListIndices::vertex);
            entities.FaceRecord(std::span(vertices).first(face.corners.size()));
        });
        entities.EndPolyline();
    }

    void WriteLine(const ListedLine& line) const {
        const auto end = [&](int vertex) { return lists_.OutputPoint(line.record.vertices[vertex].position); };
        On(line.layer).Write("LINE", {end(line.edge.vertex0), end(line.edge.vertex1)});
    }

    void WritePointEntities(const OutputLayer& layer) const {
        for (const OutputRecord& cloud : layer.clouds) {
            lists_.WriteVertexList(cloud, [&](const ListedVertex& vertex) {
                // A point with a colour of its own takes that colour's pen, and one without falls
                // back on its layer's settings.
                const tag_CLOUD_COLOR* color = cloud.record.cloudColors.Get(vertex.number);
                (color ? LayerEntities(groups_, layer.layer.exportName, color->pen) : On(layer.layer))
                    .Write("POINT", {vertex.point});
            });
        }
    }

    void WriteTextEntities() const {
        for (const tag_LAYER_DATA& layer : state_.model().layers.Outputs()) {
            // A failure is looked for before each layer and a user's abort after it, so a layer
            // that has been begun is finished first.
            if (state_.Failed()) return;
            for (const tag_DXF_DATA& record : layer.records()) {
                if (const auto text = TextAsItStands(record)) WriteText(layer, *text);
            }
            state_.CheckForUserAbort();
        }
    }

    // DXF gives a text's insertion and rotation in axes derived from its normal alone. The same
    // axes are rebuilt here, and their inverse takes both the insertion and the baseline into
    // them. For a text with the normal (0, 0, 1) and a baseline along (0, 1, 0), the axes are
    // those of the world and the rotation is atan2(1, 0), or 90 degrees.
    void WriteText(const tag_LAYER_DATA& layer, const tag_DXF_TEXT& text) const {
        constexpr double kCapitalsOfVrmlHeight = 0.65;
        constexpr double kLeastRotation = 0.001;
        // The normal is compared exactly with (0, 0, 1) further down, so a trace of rounding noise
        // would give a flat text a needless extrusion.
        const Matrix4 axes = ArbitraryAxes(WithoutRoundingNoise(text.axes[2]));
        const Matrix4 toObject = Mat4InvertAffine(axes).value_or(Matrix4{});
        const Vec3 baseline = toObject * text.axes[0];
        const double rotation = NormalizeAngle180(ToDegrees(std::atan2(baseline.y, baseline.x)));
        const Vec3 normal = axes * Vec3{0, 0, 1};

        On(layer).Write("TEXT", {toObject * lists_.OutputPoint(text.insertion)});
        // A height of 2 from VRML at an output scale of 10 becomes 2 * 0.65 * 10 = 13, and one
        // from another source 20.
        groups_.WriteGroupReal(group::kHeight,
                               text.height * (text.fromVrml ? kCapitalsOfVrmlHeight : 1) * state_.outputScale);
        if (text.widthFactor != 1) groups_.WriteGroupReal(group::kWidthFactor, text.widthFactor);
        groups_.WriteGroupString(group::kText, EncodeText(text.text));
        // From here on, groups that would hold the default are left out: no rotation, no
        // mirroring, and a normal straight up.
        if (std::abs(rotation) > kLeastRotation) groups_.WriteGroupReal(group::kAngle, rotation);
        const int generation = (text.mirroredX ? kBackwards : 0) | (text.mirroredY ? kUpsideDown : 0);
        if (generation != 0) groups_.WriteGroupInt(group::kGenerationFlags, generation);
        if (normal != Vec3{0, 0, 1}) groups_.Extrusion(normal);
    }

    TTsrnBase& state_;
    GroupWriter& groups_;
    bool withPens_;
    MeshLists lists_;
};

// Writes nothing if no grid can be had. No pen is passed on, so the entities carry no colour of
// their own.
void WriteLandscapeEntities(TTsrnBase& state, GroupWriter& groups) {
    const std::optional<LandscapeOutput> grid = state.BeginLandscapeOutput();
    if (!grid) return;
    const LayerEntities entities(groups, grid->layer().exportName);
    const auto cornersOf = [&](const GridCell& cell) {
        // Both orders end at the south-west corner, and the first runs round the cell in the
        // opposite direction to the second. The choice applies to 3DFACEs and face records alike.
        return state.options.reverseWinding ? std::array{&cell.se, &cell.ne, &cell.nw, &cell.sw}
                                            : std::array{&cell.nw, &cell.ne, &cell.se, &cell.sw};
    };
    if (state.options.dxf.write3dFaces) {
        return grid->WriteLandscapeFaces([&](const GridCell& cell) {
            const auto [a, b, c, d] = cornersOf(cell);
            entities.Write("3DFACE", {a->position, b->position, c->position, d->position});
        });
    }
    // As in WritePolyfaceMesh, all vertices precede the faces. The numbers of a cell's corners
    // must count from 0 in the order in which the vertices are written, because FaceRecord adds 1.
    entities.StartMesh(kPolyface, grid->vertexCount(), grid->cellCount());
    grid->WriteLandscapeVertices([&](const GridVertex& vertex) { entities.Vertex(vertex.position, kPolyfaceVertex); });
    grid->WriteLandscapeFaces([&](const GridCell& cell) {
        const auto [a, b, c, d] = cornersOf(cell);
        entities.FaceRecord(std::array{a->number, b->number, c->number, d->number});
    });
    entities.EndPolyline();
}

}  // namespace

void WriteModelEntities(TTsrnBase& state, GroupWriter& groups, bool withPens) {
    if (state.model().hasLandscape) return WriteLandscapeEntities(state, groups);
    RecordEntities(state, groups, withPens).Write();
}

void WriteXyzPolylineMesh(GroupWriter& groups, const XyzGridView& grid) {
    const LayerEntities entities(groups, "XYZ");
    // The header promises rows times columns vertices, so a grid of 3 by 4 has to hold 12 points.
    entities.StartMesh(kPolygonMesh, grid.rows, grid.columns);
    for (const Vec3& point : grid.points) entities.Vertex(point, kPolygonMeshVertex);
    entities.EndPolyline();
}

void WriteOutlinesAsDxf(GroupWriter& groups, const RecordList& records) {
    for (const tag_DXF_DATA& record : records) {
        // The layer is needed for the name, so an outline without one is skipped.
        if (!record.IsOutline() || !record.layer()) continue;
        const LayerEntities entities(groups, record.layer()->name());
        // The closed flag supplies the last side, so the first vertex is not repeated. Positions
        // are written as stored, without OutputPoint.
        entities.StartPolyline(kClosed);
        for (const tag_FVECTOR& vertex : record.vertices) entities.Write("VERTEX", {vertex.position});
        entities.EndPolyline();
    }
}

}  // namespace tsrn::dxf
