/*
 * Writes a single mesh with its vertices, faces, normals, texture coordinates and materials into
 * whichever encoding it was given. Layers and combined layers share WriteMesh and differ in their
 * materials, while a landscape is written straight from its grid. Lists state their length before
 * their items, so counts are worked out first and must match what the following walk delivers.
 * Vertices and UVs are walked in the same order, which is what ties a UV to its vertex.
 */
#include "formats/directx/x_mesh.h"

#include <algorithm>

#include "core/axes.h"
#include "core/state.h"
#include "core/text.h"

namespace tsrn::directx {

// A prefix in use goes before any name, whatever it begins with. Without one, an underscore is
// added where the name does not start with a letter or underscore: "3tree" becomes "_3tree", and
// an empty name "_".
std::string PrefixedName(std::string_view name, bool usePrefix, std::string_view prefix) {
    const bool startsWell = !name.empty() && (IsLetter(name[0]) || name[0] == '_');
    return fmt::format("{}{}", usePrefix ? prefix : startsWell ? "" : "_", name);
}

bool IsTextured(const Options& options, const tag_LAYER_DATA& layer) {
    return options.writeTextures && layer.hasUV && !layer.material.texture.empty();
}

MeshWriter::MeshWriter(TTsrnBase& state, XEncoding& out, const std::string& path)
    : state_(state), out_(out), path_(path), coord_(state.SetCoordFormat()), uv_(state.SetUvFormat()) {}

// The list of one layer lives on the stack, which suffices because WriteMesh is done with it on
// return. All faces get material 0.
void MeshWriter::WriteLayerMesh(const MeshLists& lists, const OutputLayer& layer) {
    const tag_LAYER_DATA* const own[] = {&layer.layer};
    WriteMesh(layer.layer.exportName, lists, layer, {.layers = own});
}

void MeshWriter::WriteCombinedMesh(std::string_view name, const MeshLists& lists, const OutputLayer& whole,
                                   std::span<const tag_LAYER_DATA* const> parts) {
    WriteMesh(name, lists, whole, {.layers = parts, .byPart = true});
}

// Normals, UVs and materials are nested in the mesh, so it is closed last. UVs are written for the
// whole mesh as soon as one of its materials is textured.
void MeshWriter::WriteMesh(std::string_view name, const MeshLists& lists, const OutputLayer& layer,
                           const Materials& materials) {
    const auto isTextured = [&](const tag_LAYER_DATA* source) { return IsTextured(state_.options, *source); };
    OpenMesh(name, lists.VertexCount(layer.meshes));
    lists.WriteVertexList(layer.meshes, [&](const ListedVertex& vertex) { WriteVector(vertex.point, coord_); });
    WriteFaces(lists, layer, &ListIndices::vertex);
    if (state_.options.writeVertexNormals) WriteMeshNormals(lists, layer);
    if (std::ranges::any_of(materials.layers, isTextured)) WriteMeshTextureCoords(lists, layer);
    WriteMeshMaterialList(lists, layer, materials);
    out_.Close();
}

void MeshWriter::WriteLandscapeMesh(const LandscapeOutput& grid) {
    constexpr int kCellCorners = 4;
    const bool textured = !grid.layer().material.texture.empty();

    OpenMesh(grid.layer().exportName, grid.vertexCount());
    // Grid positions are in model axes and are converted here. WriteMesh passes its points on
    // unchanged, as MeshLists was given the axes.
    grid.WriteLandscapeVertices(
        [&](const GridVertex& vertex) { WriteVector(FromModelAxes(vertex.position, kAxes), coord_); });
    out_.BeginFaces(grid.cellCount(), kCellCorners * grid.cellCount());
    grid.WriteLandscapeFaces([&](const GridCell& cell) {
        // The corners go round the cell, not row by row, or the quad would cross itself.
        out_.WriteFace(std::array{cell.nw.number, cell.ne.number, cell.se.number, cell.sw.number});
    });

    if (textured) {
        OpenMeshTextureCoords(grid.vertexCount());
        grid.WriteLandscapeVertices(
            [&](const GridVertex& vertex) { out_.WriteVector({vertex.uv.u, 1 - vertex.uv.v}, uv_); });
        out_.Close();
    }

    OpenMeshMaterialList(grid.cellCount(), 1);
    // Even with a single material, each face needs its index.
    for (int cell = 0; cell < grid.cellCount(); ++cell) out_.WriteMaterialIndex(0);
    WriteMaterial(grid.layer(), textured);
    out_.Close();
    out_.Close();
}

// Just a leading digit gets an underscore here, and an empty name stays empty. The mesh is left
// open, and its vertices must follow directly.
void MeshWriter::OpenMesh(std::string_view name, int vertexCount) {
    out_.Open("Mesh", fmt::format("{}{}", !name.empty() && IsDigit(name[0]) ? "_" : "", name));
    out_.BeginVectors(vertexCount, 3);
}

void MeshWriter::WriteVector(const Vec3& vector, const NumberFormat& format) {
    out_.WriteVector({vector.x, vector.y, vector.z}, format);
}

// Walks the polygons twice, since both totals must be known before the first face. The member
// pointer selects which index of a corner is written, so the faces of the normals come in the same
// order, and with the same corners, as those of the mesh.
void MeshWriter::WriteFaces(const MeshLists& lists, const OutputLayer& layer, int ListIndices::* index) {
    int faceCount = 0;
    int cornerTotal = 0;
    for (const OutputRecord& mesh : layer.meshes) {
        ForEachPolygon(mesh.record, mesh.quads, CornerOrder::Stored, [&](const WrittenPolygon& polygon) {
            ++faceCount;
            cornerTotal += polygon.size();
        });
    }
    out_.BeginFaces(faceCount, cornerTotal);
    lists.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        std::array<int, WrittenPolygon::kMaxCorners> corners;
        std::ranges::transform(face.corners, corners.begin(), index);
        // The buffer has room for the largest polygon, so just the corners in use are passed on.
        out_.WriteFace({corners.data(), face.corners.size()});
    });
}

// The normals of all records are joined into one list in record order, and its length is the sum
// of theirs.
void MeshWriter::WriteMeshNormals(const MeshLists& lists, const OutputLayer& layer) {
    const NumberFormat format = state_.SetNormalFormat();
    int count = 0;
    for (const OutputRecord& mesh : layer.meshes) count += mesh.normals.size();

    out_.WriteBlankLine();
    out_.Open("MeshNormals");
    out_.BeginVectors(count, 3);
    for (const OutputRecord& mesh : layer.meshes) {
        for (const Vec3f& normal : mesh.normals.entries) WriteVector(lists.OutputDirection(normal), format);
    }
    WriteFaces(lists, layer, &ListIndices::normal);
    out_.Close();
}

void MeshWriter::WriteMeshTextureCoords(const MeshLists& lists, const OutputLayer& layer) {
    OpenMeshTextureCoords(lists.VertexCount(layer.meshes));
    lists.WriteVertexList(layer.meshes, [&](const ListedVertex& vertex) {
        // A vertex without a UV still gets a zero pair. Leaving it out would shift the UVs of all
        // vertices after it and break the count.
        const Uv uv = vertex.uv ? *vertex.uv : Uv{};
        out_.WriteVector({uv.u, uv.v}, uv_);
    });
    out_.Close();
}

// The indices refer to the materials by their place in the list, so the materials written after
// them must keep that order. A part number must be below the number of materials.
void MeshWriter::WriteMeshMaterialList(const MeshLists& lists, const OutputLayer& layer, const Materials& materials) {
    OpenMeshMaterialList(lists.PolygonCount(layer), static_cast<int>(materials.layers.size()));
    lists.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        out_.WriteMaterialIndex(materials.byPart ? face.polygon.face().part : 0);
    });
    for (const tag_LAYER_DATA* source : materials.layers) WriteMaterial(*source, IsTextured(state_.options, *source));
    out_.Close();
}

void MeshWriter::OpenMeshTextureCoords(int vertexCount) {
    out_.WriteBlankLine();
    out_.Open("MeshTextureCoords", "");
    out_.BeginVectors(vertexCount, 2);
}

void MeshWriter::OpenMeshMaterialList(int faceCount, int materialCount) {
    out_.WriteBlankLine();
    out_.Open("MeshMaterialList");
    out_.BeginMaterialIndices(faceCount, materialCount);
}

// A texture used as diffuse gets a white face colour, so that it is not tinted. Transparency
// becomes opacity, so 0.25 is written as 0.75, and a shininess of 0.5 becomes a power of 64. The
// second colour takes the emissive place.
void MeshWriter::WriteMaterial(const tag_LAYER_DATA& layer, bool textured) {
    constexpr float kHighestPower = 128;
    const Options& options = state_.options;
    const tag_MATERIAL& material = layer.material;
    const Rgb face = textured && options.textureAsDiffuse ? Rgb{1, 1, 1} : material.diffuseColor;

    out_.WriteBlankLine();
    out_.Open("Material", PrefixedName(layer.exportName, options.dxUseMaterialPrefix, options.dxMaterialPrefix));
    out_.WriteMaterialValues({face.r, face.g, face.b, 1 - material.transparency}, material.shininess * kHighestPower,
                             material.specularColor, material.secondColor, state_.SetColorFormat());
    if (textured) {
        out_.Open("TextureFilename");
        out_.WriteString(state_.MakeTextureOutputPath(path_, material.texture));
        out_.Close();
    }
    out_.Close();
}

}  // namespace tsrn::directx
