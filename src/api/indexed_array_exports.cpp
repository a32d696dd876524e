// Meshes as arrays of distinct values with index triples.
#include "api/host_values.h"
#include "api/lookup.h"
#include "core/scope_guard.h"
#include "io/mesh/corner_weld.h"
#include "processing/face_normals.h"
#include "tsrn/geometry.h"
#include "tsrn/indexed_arrays.h"

namespace tsrn {

struct IndexedArrays {
    CornerWeld<tag_WELD_UV> uvs;
    CornerWeld<Vec3f> normals;
    CornerWeld<Rgba> colors;
    CornerWeld<Vec3> vertices;  ///< The mesh's own; with corners only where they stand in for `uvs`.
    bool hasUV = false;
    bool hasVertexColors = false;
};

}  // namespace tsrn

namespace tsrn::api {
namespace {

constexpr double kPositionTolerance = 1e-9;
constexpr double kNormalTolerance = 1e-9;
constexpr double kUvTolerance = 1e-6;  ///< They are floats.

void DropArrays(tag_OBJECT_DATA& model) {
    for (tag_LAYER_DATA& layer : model.layers) layer.indexedArrays.reset();
}

CornerWeld<Vec3> CopyVertices(const Geometry& mesh, bool withCorners) {
    CornerWeld<Vec3> copy;
    copy.entries.reserve(mesh.vertexCount());
    for (const tag_FVECTOR& vertex : mesh.vertices) copy.entries.push_back(vertex.position);
    if (!withCorners) return copy;
    copy.corners.reserve(3 * mesh.faceCount());
    for (const tag_CONNECT& face : mesh.faces) copy.corners.insert(copy.corners.end(), face.c.begin(), face.c.end());
    return copy;
}

/// False when the mesh lacks something that its layer claims to have.
bool BuildArrays(TTsrnBase& state, tag_LAYER_DATA& layer, UvKey key) {
    tag_DXF_DATA* mesh = ApiFindRecord(layer, RecordKind::Mesh);
    if (!mesh || mesh->faces.empty()) return true;
    if (!mesh->normalsMode) SetFaceNormals(*mesh);

    IndexedArrays arrays{
        .vertices = CopyVertices(*mesh, !layer.hasUV), .hasUV = layer.hasUV, .hasVertexColors = layer.hasVertexColors};
    if (state.options.writeTextures) {
        const UvWeldRules rules{.key = key, .positionTolerance = kPositionTolerance, .uvTolerance = kUvTolerance};
        arrays.uvs = WeldVerticesUv(*mesh, QuadMode::Triangles, rules);
    }
    arrays.normals = BuildVNormalList(*mesh, QuadMode::Triangles, kNormalTolerance);
    arrays.colors = BuildVColorList(*mesh, QuadMode::Triangles);
    if ((layer.hasUV && arrays.uvs.empty()) || (layer.hasVertexColors && arrays.colors.empty())) return false;
    layer.indexedArrays = std::make_shared<IndexedArrays>(std::move(arrays));
    return true;
}

bool BuildAllArrays(TTsrnBase& state, UvKey key) {
    bool built = false;
    ScopeExit dropUnlessBuilt([&] {
        if (!built) DropArrays(state.model());
    });
    built = std::ranges::all_of(state.model().layers, [&](auto& layer) { return BuildArrays(state, layer, key); });
    return built;
}

/// Null outside a transfer, and for a layer that had no mesh at its start.
const IndexedArrays* FindArrays(const char* name) {
    return Call<Series::GoesOn>(static_cast<const IndexedArrays*>(nullptr), [&](TTsrnBase& state) {
        const tag_LAYER_DATA* layer = ApiFindLayer(state, name);
        return layer ? layer->indexedArrays.get() : nullptr;
    });
}

bool Had(const char* layer, bool IndexedArrays::* attribute) {
    const IndexedArrays* arrays = FindArrays(layer);
    return arrays && arrays->*attribute;
}

/// Runs the body of an export on the state and the layer's arrays. Gives 0 when there are none.
template <class Body>
int CallOnArrays(const char* name, Body body) {
    return CallOnLayer(name, [&](TTsrnBase& state, const tag_LAYER_DATA& layer) -> int {
        return layer.indexedArrays ? body(state, *layer.indexedArrays) : 0;
    });
}

template <class Weld>
int CountEntries(const char* layer, Weld IndexedArrays::* weld) {
    return CallOnArrays(layer, [&](TTsrnBase&, const IndexedArrays& arrays) { return (arrays.*weld).size(); });
}

template <class Weld>
int GetIndices(const char* layer, Weld IndexedArrays::* weld, Elements which, int* indices) {
    return CallOnArrays(layer, [&](TTsrnBase&, const IndexedArrays& arrays) {
        const std::span<const int> corners = (arrays.*weld).corners;
        return which.ForEach(static_cast<int>(corners.size() / 3), indices, 3,
                             [&](int face, int* values) { std::copy_n(&corners[3 * face], 3, values); });
    });
}

/// Hands out exactly the first |count| entries, each through `store(entry, values)`.
template <class Weld, class Store>
int GetEntries(const char* layer, Weld IndexedArrays::* member, int count, float* array, int width, Store store) {
    return CallOnArrays(layer, [&](TTsrnBase&, const IndexedArrays& arrays) {
        const Weld& weld = arrays.*member;
        if (count < -weld.size() || count > weld.size()) return false;
        return Elements::First(std::abs(count)).ForEach(weld.size(), array, width, [&](int index, float* values) {
            store(weld.entries[index], values);
        });
    });
}

template <class Real>
int GetPositionAndUv(int index, const char* layer, Real* xyz, float* uv) {
    const auto get = [&](const TTsrnBase& state, int count, auto entryAt) {
        return uv && Elements::One(index).ForEach(count, xyz, 3, [&](int i, Real*) {
            const tag_WELD_UV entry = entryAt(i);
            StoreTriple(FromModelAxes(entry.position, state.options.axisOrder), xyz);
            StoreUv(entry.uv, uv);
        });
    };
    if (!FindArrays(layer)) {
        return CallOnRecord(layer, RecordKind::Mesh, [&](TTsrnBase& state, const Geometry& mesh) {
            return get(state, mesh.vertexCount(), [&](int i) { return tag_WELD_UV{mesh.vertices[i].position}; });
        });
    }
    return CallOnArrays(layer, [&](TTsrnBase& state, const IndexedArrays& arrays) {
        const int entryCount = arrays.hasUV ? arrays.uvs.size() : 0;
        return get(state, std::max(entryCount, arrays.vertices.size()), [&](int i) {
            return i < entryCount ? arrays.uvs.entries[i] : tag_WELD_UV{arrays.vertices.entries[i]};
        });
    });
}

int GetPositionAndUvIndices(const char* layer, Elements which, int* indices) {
    return Had(layer, &IndexedArrays::hasUV) ? GetIndices(layer, &IndexedArrays::uvs, which, indices)
                                             : GetIndices(layer, &IndexedArrays::vertices, which, indices);
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_TransferFrom_Start(int mode) {
    return Call(0, [&](TTsrnBase& state) {
        if (!state.model().HasEditableGeometry()) return 0;
        DropArrays(state.model());
        state.CountLayerData();
        if (mode != TSRN_TRANSFER_UVS && mode != TSRN_TRANSFER_POSITIONS_WITH_UVS) return 0;
        return BuildAllArrays(state, mode == TSRN_TRANSFER_UVS ? UvKey::UvAlone : UvKey::PositionAndUv) ? mode : 0;
    });
}

void Tsrn_TransferFrom_Stop() {
    Call([](TTsrnBase& state) { DropArrays(state.model()); });
}

int Tsrn_UV_Array_Count(const char* layer) {
    return CountEntries(layer, &IndexedArrays::uvs);
}

int Tsrn_GetUV_Array(const char* layer, int count, float* uvs) {
    return GetEntries(layer, &IndexedArrays::uvs, count, uvs, 2,
                      [](const tag_WELD_UV& entry, float* values) { StoreUv(entry.uv, values); });
}

int Tsrn_GetUV_Array_Face(int index, const char* layer, int indices[3]) {
    return Had(layer, &IndexedArrays::hasUV) && GetIndices(layer, &IndexedArrays::uvs, Elements::One(index), indices);
}

int Tsrn_GetUV_Array_AllFaces(const char* layer, int count, int* indices) {
    return Had(layer, &IndexedArrays::hasUV) && GetIndices(layer, &IndexedArrays::uvs, Elements::First(count), indices);
}

int Tsrn_XYZ_UV_Array_Count(const char* layer) {
    if (const IndexedArrays* arrays = FindArrays(layer))
        return arrays->hasUV ? arrays->uvs.size() : arrays->vertices.size();
    return CallOnRecord(layer, RecordKind::Mesh, [&](TTsrnBase& state, const tag_DXF_DATA& mesh) {
        return state.model().hasLandscape || mesh.faces.empty() || mesh.layer()->hasUV ? 0 : mesh.vertexCount();
    });
}

int Tsrn_GetXYZ_UV_Array(int index, const char* layer, double xyz[3], float uv[2]) {
    return GetPositionAndUv(index, layer, xyz, uv);
}

int Tsrn_GetFloatXYZ_UV_Array(int index, const char* layer, float xyz[3], float uv[2]) {
    return GetPositionAndUv(index, layer, xyz, uv);
}

int Tsrn_GetXYZ_UV_Array_Face(int index, const char* layer, int indices[3]) {
    return FindArrays(layer) ? GetPositionAndUvIndices(layer, Elements::One(index), indices)
                             : Tsrn_GetFace(index, layer, indices);
}

int Tsrn_GetXYZ_UV_Array_AllFaces(const char* layer, int count, int* indices) {
    return FindArrays(layer) ? GetPositionAndUvIndices(layer, Elements::First(count), indices)
                             : Tsrn_GetAllFaces(layer, count, indices);
}

int Tsrn_VertNorm_Array_Count(const char* layer) {
    return CountEntries(layer, &IndexedArrays::normals);
}

int Tsrn_GetVertNorm_Array(const char* layer, int count, float* normals, int flip) {
    return CallOnArrays(layer, [&](TTsrnBase& state, const IndexedArrays& arrays) {
        return Elements::First(count).ForEach(arrays.normals.size(), normals, 3, [&](int index, float* values) {
            StoreNormal(arrays.normals.entries[index], flip, state.options.axisOrder, values);
        });
    });
}

int Tsrn_GetVertNorm_Array_Face(int index, const char* layer, int indices[3]) {
    return GetIndices(layer, &IndexedArrays::normals, Elements::One(index), indices);
}

int Tsrn_GetVertNorm_Array_AllFaces(const char* layer, int count, int* indices) {
    return GetIndices(layer, &IndexedArrays::normals, Elements::First(count), indices);
}

int Tsrn_VertColor_Array_Count(const char* layer) {
    return CountEntries(layer, &IndexedArrays::colors);
}

int Tsrn_GetVertColor_Array(const char* layer, int count, float* colors) {
    return GetEntries(layer, &IndexedArrays::colors, count, colors, 4,
                      [](const Rgba& entry, float* values) { StoreColor(entry, values); });
}

int Tsrn_GetVertColor_Array_Face(int index, const char* layer, int indices[3]) {
    return Had(layer, &IndexedArrays::hasVertexColors) &&
           GetIndices(layer, &IndexedArrays::colors, Elements::One(index), indices);
}

int Tsrn_GetVertColor_Array_AllFaces(const char* layer, int count, int* indices) {
    return Had(layer, &IndexedArrays::hasVertexColors) &&
           GetIndices(layer, &IndexedArrays::colors, Elements::First(count), indices);
}
