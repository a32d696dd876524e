// Texture coordinates, normals and colours of a mesh's faces.
#include "api/host_values.h"
#include "api/lookup.h"
#include "api/model_refresh.h"
#include "processing/face_normals.h"
#include "processing/primitives/record_placement.h"
#include "processing/vertex_normals.h"
#include "tsrn/face_attributes.h"

namespace tsrn::api {
namespace {

// How many floats a corner has in the host's arrays.
constexpr int kUvFloats = 2;
constexpr int kNormalFloats = 3;
constexpr int kRgbFloats = 3;
constexpr int kRgbaFloats = 4;

/// Calls `visit(state, mesh, face, values)` for each face, with its `width` floats in the host's array. A constant
/// array is one to set the faces from.
template <class Float, class Visit>
int ForFaces(const char* layer, Elements which, Float* array, int width, Visit visit) {
    // Runs on the mesh record of the layer once that has been found; `which` decides the faces,
    // and its result becomes the export's answer.
    const auto body = [&](TTsrnBase& state, tag_DXF_DATA& mesh) {
        return which.ForEach(mesh.faceCount(), array, width,
                             [&](int index, Float* values) { visit(state, mesh, mesh.faces[index], values); });
    };
    // The constness of the array tells a setter from a getter: `const float*` takes the route for
    // changes, `float*` the one for plain reading. A getter declared with a const array would
    // therefore be handled as a change.
    return std::is_const_v<Float> ? ChangeRecord(layer, RecordKind::Mesh, body)
                                  : CallOnRecord(layer, RecordKind::Mesh, body);
}

/// The same for each corner of those faces: `visit(state, mesh, face, corner, values)`.
template <class Float, class Visit>
int ForCorners(const char* layer, Elements which, Float* array, int width, Visit visit) {
    // A face takes three corners' worth of floats. For texture coordinates that is 6, and corner 2
    // starts at offset 4.
    return ForFaces(layer, which, array, 3 * width, [&](auto& state, auto& mesh, auto& face, Float* values) {
        for (int corner = 0; corner < 3; ++corner) visit(state, mesh, face, corner, values + corner * width);
    });
}

int GetUvs(const char* layer, Elements which, float* uvs) {
    // Asks the layer first, so one without coordinates gives 0 and leaves the host's array
    // unwritten.
    if (!Tsrn_UVPresent(layer)) return 0;
    return ForCorners(layer, which, uvs, kUvFloats,
                      [](auto&, auto&, auto& face, int corner, float* values) { StoreUv(face.uv[corner], values); });
}

int SetUvs(const char* layer, Elements which, const float* uvs) {
    return ForCorners(layer, which, uvs, kUvFloats, [](auto&, auto& mesh, auto& face, int corner, const float* values) {
        face.uv[corner] = {SanitizeFloat(values[0]), SanitizeFloat(values[1])};
        // Marks the layer as well as the face, because Tsrn_UVPresent, and through it GetUvs,
        // looks only at the layer. Setting a single face is enough to make the layer report
        // coordinates.
        face.hasUV = mesh.layer()->hasUV = true;
    });
}

int GetVertexNormals(const char* layer, Elements which, float* normals, bool flip) {
    return ForCorners(layer, which, normals, kNormalFloats,
                      [&](auto& state, auto& mesh, auto& face, int corner, float* values) {
                          // A mesh without vertex normals still gives an answer: its three corners
                          // all get the normal of the face.
                          const Vec3f normal = mesh.normalsMode ? face.normal[corner] : FaceNormalF(mesh, face);
                          StoreNormal(normal, flip, state.options.axisOrder, values);
                      });
}

/// The faces that the host gives no normals go on being flat.
void BeginVertexNormals(tag_DXF_DATA& mesh) {
    // The normals are filled in before the mode is switched on, since from then on readers such as
    // GetVertexNormals take the stored corner normals instead of working out the face's.
    SetFaceNormals(mesh);
    mesh.normalsMode = 1;
}

int SetVertexNormals(const char* layer, Elements which, const float* normals, bool flip) {
    // Worked out at the first corner and kept for the rest of the call, since the layer is only
    // known once a mesh is being visited.
    std::optional<Matrix4> forNormals;
    return ForCorners(layer, which, normals, kNormalFloats,
                      [&](auto& state, auto& mesh, auto& face, int corner, const float* values) {
                          if (!forNormals) forNormals = MatrixForNormals(mesh.layer()->transform);
                          // Must run only for the first corner of a mesh without vertex normals.
                          // Running it again would replace the normals that this call has already
                          // stored.
                          if (!mesh.normalsMode) BeginVertexNormals(mesh);
                          const Vec3 turned = TransformDirection(*forNormals, SanitizeVector(LoadTriple(values)));
                          // Normalized after the transform, which can change the length. The axis
                          // order is undone here, as the host's values come in its own axes.
                          const Vec3f normal = ToVec3f(NormalizeXYZ(ToModelAxes(turned, state.options.axisOrder)));
                          face.normal[corner] = flip ? -normal : normal;
                          // Tells faces with normals from the host apart from those that
                          // BeginVertexNormals filled in.
                          face.hasOwnNormals = true;
                          mesh.normalsMode = 1;
                      });
}

// Worked out from the face itself, even when the mesh has vertex normals, so smoothing does not
// show in these values.
int GetSurfaceNormals(const char* layer, Elements which, float* normals, bool flip) {
    return ForFaces(layer, which, normals, kNormalFloats, [&](auto& state, auto& mesh, auto& face, float* values) {
        StoreNormal(FaceNormalF(mesh, face), flip, state.options.axisOrder, values);
    });
}

int GetVertexColors(const char* layer, Elements which, float* colors) {
    return ForCorners(layer, which, colors, kRgbaFloats, [](auto&, auto&, auto& face, int corner, float* values) {
        StoreColor(face.color[corner], values);
    });
}

int SetVertexColors(const char* layer, Elements which, const float* colors) {
    return ForCorners(layer, which, colors, kRgbaFloats,
                      [](auto&, auto& mesh, auto& face, int corner, const float* values) {
                          face.color[corner] = {SanitizeFloat(values[0]), SanitizeFloat(values[1]),
                                                SanitizeFloat(values[2]), SanitizeFloat(values[3])};
                          // Both marks are needed: Tsrn_VertColorPresent reads only the layer's,
                          // so the face's alone would leave the colours unreported.
                          face.hasColors = mesh.layer()->hasVertexColors = true;
                      });
}

int GetFaceColors(const char* layer, Elements which, float* rgb) {
    return ForFaces(layer, which, rgb, kRgbFloats,
                    [](auto&, auto&, auto& face, float* values) { StoreColor(face.faceColor, values); });
}

// Unlike texture coordinates and vertex colours, face colours set no mark on the face or its
// layer.
int SetFaceColors(const char* layer, Elements which, const float* rgb) {
    return ForFaces(layer, which, rgb, kRgbFloats,
                    [](auto&, auto&, auto& face, const float* values) { face.faceColor = LoadColor(values); });
}

// Gives the faces of the layer's mesh the diffuse colour of its material, replacing face colours
// set before. A layer without a mesh is skipped.
void MarkFaceColor(const tag_LAYER_DATA& layer) {
    tag_DXF_DATA* mesh = ApiFindRecord(layer, RecordKind::Mesh);
    if (!mesh) return;
    for (tag_CONNECT& face : mesh->faces) face.faceColor = layer.material.diffuseColor;
}

// An unknown name changes nothing and does not rebuild the view. The sign of the angle is dropped,
// so -30 smooths like 30.
void SmoothLayer(TTsrnBase& state, const char* name, double degrees) {
    tag_LAYER_DATA* layer = ApiFindLayer(state, name);
    if (!layer) return;
    CalculateLayerVertexNormals(*layer, std::abs(degrees));
    RebuildView(state);
}

void SmoothAllLayers(TTsrnBase& state, double degrees) {
    for (tag_LAYER_DATA& layer : state.model().layers) CalculateLayerVertexNormals(layer, std::abs(degrees));
    // Rebuilt once after the loop, not for each layer.
    RebuildView(state);
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_UVPresent(const char* name) {
    return CallOnLayer(name, [](TTsrnBase&, const tag_LAYER_DATA& layer) { return layer.hasUV; });
}

int Tsrn_GetUV_Face(int index, const char* layer, float uvs[6]) {
    return GetUvs(layer, Elements::One(index), uvs);
}

// The array holds 6 floats for each face, two for each corner, so 10 faces take 60.
int Tsrn_GetUV_AllFaces(const char* layer, int count, float* uvs) {
    return GetUvs(layer, Elements::First(count), uvs);
}

int Tsrn_SetUV_Face(int index, const char* layer, const float uvs[6]) {
    return SetUvs(layer, Elements::One(index), uvs);
}

int Tsrn_SetUV_AllFaces(const char* layer, int count, const float* uvs) {
    return SetUvs(layer, Elements::First(count), uvs);
}

// One record with vertex normals is enough for a yes, even if the layer's other records have none.
int Tsrn_VertNormPresent(const char* name) {
    return CallOnLayer(name, [](TTsrnBase&, const tag_LAYER_DATA& layer) {
        return std::ranges::any_of(layer.records(), [](const tag_DXF_DATA& record) { return record.normalsMode != 0; });
    });
}

int Tsrn_GetVertNorm_Face(int index, const char* layer, float normals[9], int flip) {
    return GetVertexNormals(layer, Elements::One(index), normals, flip);
}

// The array holds 9 floats for each face: x, y and z for each of the three corners.
int Tsrn_GetVertNorm_AllFaces(const char* layer, int count, float* normals, int flip) {
    return GetVertexNormals(layer, Elements::First(count), normals, flip);
}

int Tsrn_SetVertNorm_Face(int index, const char* layer, const float normals[9], int flip) {
    return SetVertexNormals(layer, Elements::One(index), normals, flip);
}

int Tsrn_SetVertNorm_AllFaces(const char* layer, int count, const float* normals, int flip) {
    return SetVertexNormals(layer, Elements::First(count), normals, flip);
}

int Tsrn_GetSurfNorm_Face(int index, const char* layer, float normals[3], int flip) {
    return GetSurfaceNormals(layer, Elements::One(index), normals, flip);
}

// Needs 3 floats for each face, a third of what the vertex normals take, because the corners share
// one normal.
int Tsrn_GetSurfNorm_AllFaces(const char* layer, int count, float* normals, int flip) {
    return GetSurfaceNormals(layer, Elements::First(count), normals, flip);
}

void Tsrn_CalculateVertNorm(const char* layer, double degrees) {
    Call([&](TTsrnBase& state) { SmoothLayer(state, layer, degrees); });
}

void Tsrn_CalculateVertNormAll(double degrees) {
    Call([&](TTsrnBase& state) { SmoothAllLayers(state, degrees); });
}

// Takes the angle from the options, where Tsrn_CalculateVertNorm takes it from the host.
void Tsrn_VertNormCalculate(const char* layer) {
    Call([&](TTsrnBase& state) { SmoothLayer(state, layer, state.options.hardNormalAngle); });
}

void Tsrn_VertNormAllCalculate() {
    Call([](TTsrnBase& state) { SmoothAllLayers(state, state.options.hardNormalAngle); });
}

void Tsrn_VertNormErase(const char* name) {
    CallOnLayer(name, [](TTsrnBase& state, tag_LAYER_DATA& layer) {
        // The view is rebuilt only when the erase reports that it did something.
        if (EraseLayerVertexNormals(layer)) RebuildView(state);
    });
}

void Tsrn_VertNormAllErase() {
    Call([](TTsrnBase& state) {
        // With no records there is nothing to erase, and the rebuild is skipped too.
        if (state.model().dxfDataList.empty()) return;
        for (tag_LAYER_DATA& layer : state.model().layers) EraseLayerVertexNormals(layer);
        RebuildView(state);
    });
}

int Tsrn_VertColorPresent(const char* name) {
    return CallOnLayer(name, [](TTsrnBase&, const tag_LAYER_DATA& layer) { return layer.hasVertexColors; });
}

int Tsrn_GetVertColor_Face(int index, const char* layer, float colors[12]) {
    return GetVertexColors(layer, Elements::One(index), colors);
}

// The array holds 12 floats for each face, four for each corner, so 10 faces take 120.
int Tsrn_GetVertColor_AllFaces(const char* layer, int count, float* colors) {
    return GetVertexColors(layer, Elements::First(count), colors);
}

int Tsrn_SetVertColor_Face(int index, const char* layer, const float colors[12]) {
    return SetVertexColors(layer, Elements::One(index), colors);
}

int Tsrn_SetVertColor_AllFaces(const char* layer, int count, const float* colors) {
    return SetVertexColors(layer, Elements::First(count), colors);
}

int Tsrn_GetFaceColor(int index, const char* layer, float rgb[3]) {
    return GetFaceColors(layer, Elements::One(index), rgb);
}

int Tsrn_GetAllFaceColors(const char* layer, int count, float* rgb) {
    return GetFaceColors(layer, Elements::First(count), rgb);
}

int Tsrn_SetFaceColor(int index, const char* layer, const float rgb[3]) {
    return SetFaceColors(layer, Elements::One(index), rgb);
}

// Uses 3 floats for each face, without the fourth that the vertex colours carry.
int Tsrn_SetAllFaceColors(const char* layer, int count, const float* rgb) {
    return SetFaceColors(layer, Elements::First(count), rgb);
}

void Tsrn_MarkFaceColor(const char* name) {
    CallOnLayer(name, [](TTsrnBase&, const tag_LAYER_DATA& layer) { MarkFaceColor(layer); });
}

// Does the same for each layer of the model, each one taking the colour of its own material.
void Tsrn_MarkObjectFaceColor() {
    Call([](TTsrnBase& state) { std::ranges::for_each(state.model().layers, MarkFaceColor); });
}
