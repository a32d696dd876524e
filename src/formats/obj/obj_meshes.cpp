/*
 * Builds layers with meshes and outlines from the groups of a parsed OBJ file. BuildMeshes runs
 * one MeshBuilder over the groups. For each record the builder marks the file's vertices in use,
 * numbers and copies them, and then translates faces or lines through the same numbering. The axes
 * and the winding are converted last, when the edges exist.
 */
#include "formats/obj/obj_meshes.h"

#include <algorithm>
#include <utility>

#include "core/axes.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "formats/obj/obj_parser.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn {
namespace {

// In a list of ten, -1 becomes 0 and 12 becomes 9. The list must not be empty, as the upper bound
// would then be -1; BuildMeshes and AppendEntry see to that.
template <class T>
int Limited(int index, const LargeVector<T>& list) {
    return std::clamp(index, 0, static_cast<int>(list.size()) - 1);
}

/// Faces and lines that have shrunk to points would otherwise pass for a point cloud.
void DropIfWithoutEdges(Geometry& geometry) {
    if (geometry.edges.empty()) geometry = {};
}

/// From Y up and anticlockwise corners to Z up and clockwise ones.
void ConvertToModelFrame(Geometry& geometry) {
    for (tag_FVECTOR& vertex : geometry.vertices) vertex.position = ToModelAxes(vertex.position, AxisOrder::XzMinusY);
    for (tag_CONNECT& face : geometry.faces) {
        std::swap(face.c[0], face.c[2]);
        // Edge k joins corners k and k + 1. With corners 0 and 2 exchanged, the first two edges
        // change places and the third, between those corners, stays.
        std::swap(face.e[0], face.e[1]);
        std::swap(face.uv[0], face.uv[2]);
        std::swap(face.normal[0], face.normal[2]);
        for (Vec3f& normal : face.normal) normal = ToModelAxes(normal, AxisOrder::XzMinusY);
    }
}

// Serves all groups in turn, so the subset is sized once for all positions and cleared for each
// record. It holds references only: the state and the contents must outlive it.
class MeshBuilder {
public:
    MeshBuilder(TTsrnBase& state, const ObjContents& contents)
        : state_(state), contents_(contents), used_(static_cast<int>(contents.positions.size())) {}

    void BuildMaterialMesh(const tag_WFT_MATERIAL_ID& group) {
        const std::string name = group.name.empty() ? state_.options.defaultLayerName : MaterialName(group.name);
        const NameOrigin origin = OriginOf(group.name);
        // A name that differs from the file's own, by cleaning or because the default stands in,
        // is marked as Cleaned at least.
        tag_LAYER_DATA& layer =
            state_.AddLayer(name, name == group.name ? origin : std::max(origin, NameOrigin::Cleaned));
        state_.ShowStatusText("Building Mesh: " + layer.name(), StatusMode::OncePerSecond);
        layer.hasData = layer.output = true;
        // This pen stays when the library has no such material; otherwise the colour decides.
        layer.material.pen = kDefaultPen;
        if (const tag_WFT_MTL_MATERIAL* material = MaterialOf(group)) {
            ApplyMtlMaterial(*material, layer.material);
            state_.SetMaterialPenFromColor(layer);
        }
        if (!group.faces.empty()) BuildMesh(group, state_.AddGeometryRecord(&layer, RecordKind::Mesh));
        if (!group.lines.empty()) BuildOutline(group, state_.AddGeometryRecord(&layer, RecordKind::Outline));
    }

private:
    /// What comes before the first "usemtl" takes a material of the default name, unless that has faces of its own.
    const tag_WFT_MTL_MATERIAL* MaterialOf(const tag_WFT_MATERIAL_ID& group) const {
        const auto find = [&](std::string_view name) { return contents_.materialsByName.FindOrNull(name); };
        if (!group.name.empty()) return find(group.name);
        const tag_WFT_MTL_MATERIAL* material = find(state_.options.defaultLayerName);
        const auto namesIt = [&](const tag_WFT_MATERIAL_ID& other) { return find(other.name) == material; };
        // The comparison is by record, so another spelling that finds the same material counts
        // too. A group counts even if it has no faces.
        return material && std::ranges::none_of(contents_.groups, namesIt) ? material : nullptr;
    }

    void BuildMesh(const tag_WFT_MATERIAL_ID& group, tag_DXF_DATA& mesh) {
        used_.Clear();
        // The corners of all the group's faces lie in one list, so marking needs no loop over
        // faces.
        for (const ObjCorner& corner : group.corners) used_.Add(Limited(corner.vertex, contents_.positions));
        AddUsedVertices(mesh);
        AddFaces(group, mesh);
        BuildEdgesFromFaces(mesh);
        // This test needs the edges from the step before: the intake makes none, and every mesh
        // would be emptied.
        DropIfWithoutEdges(mesh);
        ConvertToModelFrame(mesh);
        // This depends on the whole file, not on whether this group's faces name normals.
        mesh.normalsMode = !contents_.normals.empty();
    }

    void BuildOutline(const tag_WFT_MATERIAL_ID& group, Geometry& outline) {
        used_.Clear();
        for (const auto& ends : group.lines) {
            for (const int end : ends) used_.Add(Limited(end, contents_.positions));
        }
        AddUsedVertices(outline);
        for (const auto& [from, to] : group.lines) {
            // Ends can differ in the file and still meet after limiting: with ten positions, 12
            // and 15 both mean the last one. Such a line is left out.
            if (RecordVertex(from) != RecordVertex(to)) outline.AddEdge(RecordVertex(from), RecordVertex(to));
        }
        DropIfWithoutEdges(outline);
        ConvertToModelFrame(outline);
    }

    // The record must still be empty. Its vertices are added in the order of the numbering, so a
    // number from the subset is also an index into the record.
    void AddUsedVertices(Geometry& geometry) {
        used_.Number();
        for (const int index : used_.members()) geometry.AddVertex(contents_.positions[index]);
    }

    // The index is limited just as when it was marked; otherwise a bad one would ask for a vertex
    // that has no number.
    int RecordVertex(int fileVertex) const { return used_[Limited(fileVertex, contents_.positions)]; }

    void AddFaces(const tag_WFT_MATERIAL_ID& group, Geometry& mesh) const {
        PolygonIntake intake(state_, mesh, IntakeEdges::None);
        std::vector<int> vertices;
        std::vector<Uv> uvs;
        std::vector<Vec3f> normals;
        // Runs on through all faces: after a triangle and a quad it stands at 7. A face that is
        // skipped must still move it by its corner count.
        auto corner = group.corners.begin();
        for (const tag_WFT_FACE& face : group.faces) {
            if (state_.Failed()) return;
            vertices.clear();
            uvs.clear();
            normals.clear();
            for (int k = 0; k < face.cornerCount; ++k, ++corner) {
                vertices.push_back(RecordVertex(corner->vertex));
                // One corner with an index sets the flag for the face, and then each corner adds
                // an entry. The list is thus as long as the corners, or empty when the file has no
                // such entries.
                if (face.hasUvs) AppendEntry(uvs, contents_.uvs, corner->uv);
                if (face.hasNormals) AppendEntry(normals, contents_.normals, corner->normal);
            }
            intake.AddPolygonToWorkArrays({.corners = vertices, .uvs = uvs, .normals = normals});
        }
    }

    template <class T>
    static void AppendEntry(std::vector<T>& values, const LargeVector<T>& list, int index) {
        if (!list.empty()) values.push_back(list[Limited(index, list)]);
    }

    TTsrnBase& state_;
    const ObjContents& contents_;
    IndexSubset used_;  ///< The file's vertices that the record being built uses.
};

}  // namespace

void BuildMeshes(TTsrnBase& state, const ObjContents& contents) {
    if (contents.positions.empty()) return;
    state.ShowStatusText("Building Meshes", StatusMode::OncePerSecond);
    MeshBuilder builder(state, contents);
    for (const tag_WFT_MATERIAL_ID& group : contents.groups) {
        // The parser adds the unnamed group before it reads anything, so a group may have nothing
        // to draw and gets no layer.
        if (!group.faces.empty() || !group.lines.empty()) builder.BuildMaterialMesh(group);
        if (state.Failed()) return;
    }
    // This waits for the last layer, since different groups can arrive at one name: "_1" and "1"
    // both become "1".
    MakeLayerNamesUnique(state.model().layers);
    state.AssignLayerDxfPens();
}

}  // namespace tsrn
