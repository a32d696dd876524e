// The vertices, faces and edges of a layer's mesh, outline and cloud.
#include <climits>

#include "api/host_values.h"
#include "api/lookup.h"
#include "api/model_refresh.h"
#include "processing/quad_counts.h"
#include "tsrn/geometry.h"

namespace tsrn::api {
namespace {

constexpr RecordKind kMesh = RecordKind::Mesh;
constexpr RecordKind kOutline = RecordKind::Outline;
constexpr RecordKind kCloud = RecordKind::Cloud;

int CountOf(const char* layer, RecordKind kind, int (Geometry::*count)() const) {
    return CallOnRecord<Series::GoesOn>(layer, kind,
                                        [&](TTsrnBase&, const Geometry& geometry) { return (geometry.*count)(); });
}

/// Runs an allocation for the record, and deletes the record when memory ran out.
template <class Allocate>
bool AllocateOrDelete(TTsrnBase& state, tag_DXF_DATA& record, std::string_view label, std::uint64_t byteCount,
                      Allocate allocate) {
    if (state.TryAllocate(label, byteCount, allocate)) return true;
    state.model().dxfDataList.Erase(record);
    return false;
}

int AllocVertices(const char* name, RecordKind kind, int count) {
    return CallOnLayer(name, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (count < 1 || state.model().hasLandscape || ApiFindRecord(layer, kind)) return false;
        tag_DXF_DATA& record = state.AddGeometryRecord(&layer, kind);
        const auto allocate = [&] { record.vertices.Resize(count); };
        if (!AllocateOrDelete(state, record, "Vertices", count * sizeof(tag_FVECTOR), allocate)) return false;
        layer.NoteGeometry();
        return true;
    });
}

template <class Real>
int GetVertices(const char* layer, RecordKind kind, Elements which, Real* xyz) {
    return CallOnRecord(layer, kind, [&](TTsrnBase& state, const Geometry& geometry) {
        return which.ForEach(geometry.vertexCount(), xyz, 3, [&](int index, Real* values) {
            StoreTriple(FromModelAxes(geometry.vertices[index].position, state.options.axisOrder), values);
        });
    });
}

template <class Real>
int SetVertices(const char* layer, RecordKind kind, Elements which, const Real* xyz) {
    return ChangeRecord(layer, kind, [&](TTsrnBase& state, tag_DXF_DATA& record) {
        return which.ForEach(record.vertexCount(), xyz, 3, [&](int index, const Real* values) {
            record.vertices[index].position = LoadPosition(values, record.layer()->transform, state.options.axisOrder);
        });
    });
}

int VertexOrZero(const Geometry& geometry, int index) {
    return geometry.vertices.Contains(index) ? index : 0;
}

std::array<int, 3> OwnEdges(int face) {
    return {3 * face, 3 * face + 1, 3 * face + 2};
}

void WriteOwnEdges(Geometry& mesh, int index) {
    tag_CONNECT& face = mesh.faces[index];
    face.e = OwnEdges(index);
    for (int side = 0; side < 3; ++side) {
        mesh.edges[face.e[side]] = {.vertex0 = face.c[side], .vertex1 = face.c[(side + 1) % 3]};
    }
}

/// Gives each face three edges that no other uses, so that it can be changed alone. The clean-up shares them again.
void UnshareEdges(Geometry& mesh) {
    mesh.edges.Resize(3 * mesh.faceCount());
    for (int index = 0; index < mesh.faceCount(); ++index) WriteOwnEdges(mesh, index);
}

void ResizeFaces(tag_DXF_DATA& mesh, int count) {
    mesh.faces.Resize(count);
    for (std::vector<Rgb8>* colors : {&mesh.faceRGB, &mesh.faceReflect, &mesh.faceFilter}) {
        if (!colors->empty()) colors->resize(count);
    }
    for (tag_CONNECT& face : mesh.faces) {
        if (face.partner > count) MakeSingle(face);
    }
    UnshareEdges(mesh);
}

int GetFaces(const char* layer, Elements which, int* corners) {
    return CallOnRecord(layer, kMesh, [&](TTsrnBase&, const Geometry& mesh) {
        return which.ForEach(mesh.faceCount(), corners, 3,
                             [&](int index, int* values) { std::ranges::copy(mesh.faces[index].c, values); });
    });
}

int SetFaces(const char* layer, Elements which, const int* corners) {
    return ChangeRecord(layer, kMesh, [&](TTsrnBase&, Geometry& mesh) {
        return which.ForEach(mesh.faceCount(), corners, 3, [&](int index, const int* values) {
            tag_CONNECT& face = mesh.faces[index];
            if (mesh.edgeCount() != 3 * mesh.faceCount() || face.e != OwnEdges(index)) UnshareEdges(mesh);
            for (int corner = 0; corner < 3; ++corner) face.c[corner] = VertexOrZero(mesh, values[corner]);
            WriteOwnEdges(mesh, index);
        });
    });
}

int GetEdges(const char* layer, Elements which, int* ends) {
    return CallOnRecord(layer, kOutline, [&](TTsrnBase&, const Geometry& outline) {
        return which.ForEach(outline.edgeCount(), ends, 2, [&](int index, int* values) {
            values[0] = outline.edges[index].vertex0;
            values[1] = outline.edges[index].vertex1;
        });
    });
}

int SetEdges(const char* layer, Elements which, const int* ends) {
    return ChangeRecord(layer, kOutline, [&](TTsrnBase&, Geometry& outline) {
        return which.ForEach(outline.edgeCount(), ends, 2, [&](int index, const int* values) {
            outline.edges[index].vertex0 = VertexOrZero(outline, values[0]);
            outline.edges[index].vertex1 = VertexOrZero(outline, values[1]);
        });
    });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_VertexCount(const char* layer) {
    return CountOf(layer, kMesh, &Geometry::vertexCount);
}

int Tsrn_AllocVertexs(const char* layer, int count) {
    return AllocVertices(layer, kMesh, count);
}

int Tsrn_GetVertex(int index, const char* layer, double xyz[3]) {
    return GetVertices(layer, kMesh, Elements::One(index), xyz);
}

int Tsrn_GetAllVertices(const char* layer, int count, double* xyz) {
    return GetVertices(layer, kMesh, Elements::First(count), xyz);
}

int Tsrn_GetFloatVertex(int index, const char* layer, float xyz[3]) {
    return GetVertices(layer, kMesh, Elements::One(index), xyz);
}

int Tsrn_GetAllFloatVertices(const char* layer, int count, float* xyz) {
    return GetVertices(layer, kMesh, Elements::First(count), xyz);
}

int Tsrn_SetVertex(int index, const char* layer, const double xyz[3]) {
    return SetVertices(layer, kMesh, Elements::One(index), xyz);
}

int Tsrn_SetAllVertices(const char* layer, int count, const double* xyz) {
    return SetVertices(layer, kMesh, Elements::First(count), xyz);
}

int Tsrn_SetFloatVertex(int index, const char* layer, const float xyz[3]) {
    return SetVertices(layer, kMesh, Elements::One(index), xyz);
}

int Tsrn_SetAllFloatVertices(const char* layer, int count, const float* xyz) {
    return SetVertices(layer, kMesh, Elements::First(count), xyz);
}

int Tsrn_FaceCount(const char* layer) {
    return CountOf(layer, kMesh, &Geometry::faceCount);
}

int Tsrn_AllocFaces(const char* layer, int count) {
    return ChangeRecord(layer, kMesh, [&](TTsrnBase& state, tag_DXF_DATA& mesh) {
        if (count < 1 || count > INT_MAX / 3 || mesh.vertices.empty()) return false;
        const std::uint64_t byteCount = count * (sizeof(tag_CONNECT) + 3 * sizeof(tag_EDGE));
        return AllocateOrDelete(state, mesh, "Faces", byteCount, [&] { ResizeFaces(mesh, count); });
    });
}

int Tsrn_GetFace(int index, const char* layer, int corners[3]) {
    return GetFaces(layer, Elements::One(index), corners);
}

int Tsrn_GetAllFaces(const char* layer, int count, int* corners) {
    return GetFaces(layer, Elements::First(count), corners);
}

int Tsrn_SetFace(int index, const char* layer, const int corners[3]) {
    return SetFaces(layer, Elements::One(index), corners);
}

int Tsrn_SetAllFaces(const char* layer, int count, const int* corners) {
    return SetFaces(layer, Elements::First(count), corners);
}

int Tsrn_2DVertexCount(const char* layer) {
    return CountOf(layer, kOutline, &Geometry::vertexCount);
}

int Tsrn_2DAllocVertexs(const char* layer, int count) {
    return AllocVertices(layer, kOutline, count);
}

int Tsrn_2DGetVertex(int index, const char* layer, double xyz[3]) {
    return GetVertices(layer, kOutline, Elements::One(index), xyz);
}

int Tsrn_2DGetAllVertices(const char* layer, int count, double* xyz) {
    return GetVertices(layer, kOutline, Elements::First(count), xyz);
}

int Tsrn_2DGetFloatVertex(int index, const char* layer, float xyz[3]) {
    return GetVertices(layer, kOutline, Elements::One(index), xyz);
}

int Tsrn_2DGetAllFloatVertices(const char* layer, int count, float* xyz) {
    return GetVertices(layer, kOutline, Elements::First(count), xyz);
}

int Tsrn_2DSetVertex(int index, const char* layer, const double xyz[3]) {
    return SetVertices(layer, kOutline, Elements::One(index), xyz);
}

int Tsrn_2DSetAllVertices(const char* layer, int count, const double* xyz) {
    return SetVertices(layer, kOutline, Elements::First(count), xyz);
}

int Tsrn_2DSetFloatVertex(int index, const char* layer, const float xyz[3]) {
    return SetVertices(layer, kOutline, Elements::One(index), xyz);
}

int Tsrn_2DSetAllFloatVertices(const char* layer, int count, const float* xyz) {
    return SetVertices(layer, kOutline, Elements::First(count), xyz);
}

int Tsrn_2DEdgeCount(const char* layer) {
    return CountOf(layer, kOutline, &Geometry::edgeCount);
}

int Tsrn_2DAllocEdges(const char* layer, int count) {
    return ChangeRecord(layer, kOutline, [&](TTsrnBase& state, tag_DXF_DATA& outline) {
        if (count < 1 || outline.vertices.empty()) return false;
        const auto allocate = [&] { outline.edges.Resize(count); };
        return AllocateOrDelete(state, outline, "Edges", count * sizeof(tag_EDGE), allocate);
    });
}

int Tsrn_2DGetEdge(int index, const char* layer, int ends[2]) {
    return GetEdges(layer, Elements::One(index), ends);
}

int Tsrn_2DGetAllEdges(const char* layer, int count, int* ends) {
    return GetEdges(layer, Elements::First(count), ends);
}

int Tsrn_2DSetEdge(int index, const char* layer, const int ends[2]) {
    return SetEdges(layer, Elements::One(index), ends);
}

int Tsrn_2DSetAllEdges(const char* layer, int count, const int* ends) {
    return SetEdges(layer, Elements::First(count), ends);
}

int Tsrn_CloudVertexCount(const char* layer) {
    return CountOf(layer, kCloud, &Geometry::vertexCount);
}

int Tsrn_CloudAllocVertexs(const char* layer, int count) {
    return AllocVertices(layer, kCloud, count);
}

int Tsrn_CloudGetVertex(int index, const char* layer, double xyz[3]) {
    return GetVertices(layer, kCloud, Elements::One(index), xyz);
}

int Tsrn_CloudGetAllVertices(const char* layer, int count, double* xyz) {
    return GetVertices(layer, kCloud, Elements::First(count), xyz);
}

int Tsrn_CloudGetFloatVertex(int index, const char* layer, float xyz[3]) {
    return GetVertices(layer, kCloud, Elements::One(index), xyz);
}

int Tsrn_CloudGetAllFloatVertices(const char* layer, int count, float* xyz) {
    return GetVertices(layer, kCloud, Elements::First(count), xyz);
}

int Tsrn_CloudSetVertex(int index, const char* layer, const double xyz[3]) {
    return SetVertices(layer, kCloud, Elements::One(index), xyz);
}

int Tsrn_CloudSetAllVertices(const char* layer, int count, const double* xyz) {
    return SetVertices(layer, kCloud, Elements::First(count), xyz);
}

int Tsrn_CloudSetFloatVertex(int index, const char* layer, const float xyz[3]) {
    return SetVertices(layer, kCloud, Elements::One(index), xyz);
}

int Tsrn_CloudSetAllFloatVertices(const char* layer, int count, const float* xyz) {
    return SetVertices(layer, kCloud, Elements::First(count), xyz);
}

void Tsrn_TransferDone() {
    Call(FinishTransfer);
}
