/*
 * Writes each layer, or a landscape grid, as one Model object with surface, material and texture
 * points. The two public WriteModel overloads turn their source into a Lists of counts and
 * callbacks, and the private one writes the object from that without knowing the source. Whether a
 * callback is set steers the rest: normals make the mesh smooth, and texture points make the
 * material textured. The callbacks refer to locals of the overload that made them, so they must be
 * run before it returns.
 */
#include "formats/kerkythea/kerkythea_models.h"

#include "core/state.h"
#include "core/text.h"
#include "io/mesh/joined_meshes.h"

namespace tsrn::kerkythea {
namespace {

// The frame is the identity because vertices are already written in output coordinates.
constexpr Parameter kModelParameters[] = {
    {"Frame", "Transform", "1 0 0 0 0 1 0 0 0 0 1 0 "},
    {"Enabled", "Boolean", "1"},
    {"Visible", "Boolean", "1"},
    {"Shadow Caster", "Boolean", "1"},
    {"Shadow Receiver", "Boolean", "1"},
    {"Caustics Transmitter", "Boolean", "1"},
    {"Caustics Receiver", "Boolean", "1"},
    {"Exit Blocker", "Boolean", "0"},
};

// The layer's material has no say in these. An index of refraction of 1 lets light through unbent.
constexpr Parameter kMaterialParameters[] = {
    {"Transmitted Shininess", "Real", "128"},     {"Index of Refraction", "Real", "1"},
    {"Specular Sampling", "Boolean", "0"},        {"Transmitted Sampling", "Boolean", "0"},
    {"Specular Attenuation", "String", "Cosine"}, {"Transmitted Attenuation", "String", "Cosine"},
};

bool IsBlack(const Rgb& color) {
    // Far below one step of an 8-bit channel, which is 1/255 or about 0.004, so even the darkest
    // such tone still counts as a colour.
    constexpr float kDarkest = 1e-6f;
    return std::max({std::abs(color.r), std::abs(color.g), std::abs(color.b)}) <= kDarkest;
}

}  // namespace

/// What writes each of a mesh's lists. Normals and texture points may be absent.
struct ModelWriter::Lists {
    // The counts are written ahead of the items, so each callback has to put out exactly as many
    // lines as its count says.
    int vertexCount;
    int triangleCount;
    std::function<void()> positions = {};
    std::function<void()> triangles = {};
    std::function<void()> normals = {};
    std::function<void()> texturePoints = {};
};

ModelWriter::ModelWriter(TTsrnBase& state, Document& document, const std::string& path)
    : state_(state), document_(document), path_(path), uvFormat_(state.SetUvFormat()) {}

void ModelWriter::WriteModel(const OutputLayer& layer) {
    const Options& options = state_.options;
    // The material can show a texture only if all three hold: the option, coordinates on the layer
    // and an image to show.
    const bool textured = options.writeTextures && layer.layer.hasUV && !layer.layer.material.texture.empty();
    const JoinedMeshes mesh(layer, textured || options.writeVertexNormals);

    Lists lists{mesh.vertexCount(), mesh.triangleCount()};
    lists.positions = [&] {
        mesh.ForEachVertex(
            [&](const auto& vertex) { WritePoint(state_.VertexToOutput(vertex.position), document_.coordFormat); });
    };
    lists.triangles = [&] { mesh.ForEachTriangle([&](int a, int b, int c) { WriteTriangle(a, b, c); }); };
    // A triangle has a single index per corner, which serves position, normal and texture point
    // alike. That works only if each vertex has one of each, so unwelded meshes go without.
    if (mesh.welded() && options.writeVertexNormals) {
        // The format is fetched once and kept in the callback by value, as it is needed after this
        // block has ended.
        lists.normals = [&, format = state_.SetNormalFormat()] {
            mesh.ForEachVertex([&](const auto& vertex) { WritePoint(ToVec3(vertex.normal), format); });
        };
    }
    if (mesh.welded() && textured) {
        lists.texturePoints = [&] { mesh.ForEachVertex([&](const auto& vertex) { WriteTexturePoint(vertex.uv); }); };
    }
    WriteModel(layer.layer, lists);
}

// Sets no normals, so a landscape is written with Smooth off.
void ModelWriter::WriteModel(const LandscapeOutput& grid) {
    Lists lists{grid.vertexCount(), grid.triangleCount()};
    lists.positions = [&] {
        grid.WriteLandscapeVertices(
            [&](const GridVertex& vertex) { WritePoint(vertex.position, document_.coordFormat); });
    };
    lists.triangles = [&] {
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            // The cell is split from south-east to north-west, and both halves run
            // counter-clockwise seen from above. Corners numbered sw 0, se 1, nw 3 and ne 4 give 0
            // 1 3 and 1 4 3.
            WriteTriangle(cell.sw.number, cell.se.number, cell.nw.number);
            WriteTriangle(cell.se.number, cell.ne.number, cell.nw.number);
        });
    };
    if (grid.textured()) {
        lists.texturePoints = [&] {
            // The grid's v is turned over to count from the top, as the mesh lists are asked to do
            // for layers: 0.25 becomes 0.75.
            grid.WriteLandscapeVertices(
                [&](const GridVertex& vertex) { WriteTexturePoint({vertex.uv.u, 1 - vertex.uv.v}); });
        };
    }
    WriteModel(grid.layer(), lists);
}

void ModelWriter::WriteModel(const tag_LAYER_DATA& layer, const Lists& lists) {
    document_.OpenObject({"./Models/" + layer.exportName, "Default Model", layer.exportName, "Model"});
    WriteSurface(lists);
    WriteMaterial(layer, lists);
    // The channel is written even without texture points, as an empty list with count 0.
    document_.OpenList("Map Channel", "Point2D List", lists.texturePoints ? lists.vertexCount : 0);
    if (lists.texturePoints) lists.texturePoints();
    document_.CloseList();
    document_.Write(kModelParameters);
    document_.CloseObject();
}

void ModelWriter::WriteSurface(const Lists& lists) {
    const auto writeList = [&](std::string_view name, std::string_view type, int count, const auto& writeItems) {
        document_.OpenList(name, type, count);
        writeItems();
        document_.CloseList();
    };
    document_.OpenObject({"Triangular Mesh", "Triangular Mesh", "", "Surface"});
    writeList("Vertex List", "Point3D List", lists.vertexCount, lists.positions);
    // Unlike the map channel, this list is left out altogether when there are no normals.
    // Positions and triangles are called unchecked, so both must be set: calling an empty
    // std::function throws.
    if (lists.normals) writeList("Normal List", "Point3D List", lists.vertexCount, lists.normals);
    writeList("Index List", "Triangle Index List", lists.triangleCount, lists.triangles);
    document_.WriteBoolean("Smooth", lists.normals != nullptr);
    document_.Write({{"AA Tolerance", "Real", "15"}});
    document_.CloseObject();
}

void ModelWriter::WriteMaterial(const tag_LAYER_DATA& layer, const Lists& lists) {
    constexpr double kFullShininess = 128;
    const KerkytheaOptions& options = state_.options.kerkythea;
    const tag_MATERIAL& material = layer.material;
    const bool textured = lists.texturePoints != nullptr;
    // Only a PNG that is really mapped onto the mesh can serve as a cut-out mask.
    const bool hasAlpha = textured && options.pngAlpha && EqualsNoCase(material.texture.ext, ".png");
    const auto writeUnlessBlack = [&](std::string_view slot, const Rgb& color) {
        if (!IsBlack(color)) document_.WriteConstantTexture(slot, color);
    };

    document_.OpenObject({layer.exportName, "Whitted Material", layer.exportName, "Material"});
    writeUnlessBlack("./Ambient/", material.ambientColor);
    // The bitmap is smoothed only on a mesh with normals, and not when its alpha channel is in
    // use.
    WriteDiffuse(material, textured, lists.normals && !hasAlpha);
    writeUnlessBlack("./Specular/", material.specularColor);
    writeUnlessBlack("./Refraction/", material.transparencyColor);
    // Scales the model's shininess to the file's range: 0.25 becomes 32.
    document_.WriteReal("Shininess", material.shininess * kFullShininess);
    document_.Write(kMaterialParameters);
    document_.CloseObject();

    // The mask stands beside the material in the model, not inside it, so the material is closed
    // first. The same image is written a second time, now read for its alpha.
    if (hasAlpha) {
        document_.OpenObject({"Alpha Mapping", "Alpha Mapping", "", "Acceptance Modifier"});
        WriteBitmap("./Texture/", material.texture, false, true);
        document_.Write({{"Threshold", "Real", "0.5"}});
        document_.CloseObject();
    }
    if (options.writeEmittance && !IsBlack(material.secondColor)) WriteEmittance(material.secondColor);
}

// There are three outcomes: the plain colour without a texture, the bitmap alone if it is to
// replace the colour, or else both under a weighted texture. The weights of 1 take image and
// colour in full.
void ModelWriter::WriteDiffuse(const tag_MATERIAL& material, bool textured, bool smoothTexture) {
    if (!textured) return document_.WriteConstantTexture("./Diffuse/", material.diffuseColor);
    if (state_.options.textureAsDiffuse) return WriteBitmap("./Diffuse/", material.texture, smoothTexture);

    document_.OpenObject({"./Diffuse/Weighted Texture", "Weighted Texture", "", "Texture"});
    // The enclosing object's identifier already names the diffuse slot, so the two parts inside
    // carry no slot of their own.
    WriteBitmap("", material.texture, smoothTexture);
    document_.WriteConstantTexture("", material.diffuseColor);
    document_.Write({{"Weight #0", "Real", "1"}, {"Weight #1", "Real", "1"}});
    document_.CloseObject();
}

void ModelWriter::WriteBitmap(std::string_view slot, const ImageFile& image, bool smooth, bool asAlpha) {
    // Needs a variable of its own, because the parameters below hold only a view of the text.
    const std::string fileName = state_.MakeTextureOutputPath(path_, image);
    const Parameter parameters[] = {
        {"Filename", "String", fileName}, {"Projection", "String", "UV"},
        {"Offset X", "Real", "0"},        {"Offset Y", "Real", "0"},
        {"Scale X", "Real", "1"},         {"Scale Y", "Real", "1"},
        {"Rotation", "Real", "0"},        {"Smooth", "Boolean", smooth ? "1" : "0"},
        {"Inverted", "Boolean", "0"},     {"Alpha Channel", "Boolean", asAlpha ? "1" : "0"},
    };
    document_.WriteObject({fmt::format("{}Bitmap Texture", slot), "Bitmap Texture", "", "Texture"}, parameters);
}

void ModelWriter::WriteEmittance(const Rgb& color) {
    document_.OpenObject({"Diffuse Light", "Diffuse Light", "", "Emittance"});
    document_.WriteConstantTexture("./Radiance/", color);
    document_.Write({
        {"Attenuation", "String", "Inverse Square"},
        {"Emitter", "Boolean", state_.options.kerkythea.emitter ? "1" : "0"},
        {"Front Side", "Boolean", "1"},
        {"Back Side", "Boolean", "1"},
        {"Power", "Real", "1"},
        {"Efficiency", "Real", "1"},
        {"Unit", "String", "Watts/sr/m2"},
    });
    document_.CloseObject();
}

// The format is passed in because positions and normals share this element but not their number
// format.
void ModelWriter::WritePoint(const Vec3& point, NumberFormat format) {
    document_.file.PutLine("<P xyz=\"", format(point.x), ' ', format(point.y), ' ', format(point.z), "\"/>");
}

void ModelWriter::WriteTexturePoint(const Uv& uv) {
    document_.file.PutLine("<P xy=\"", uvFormat_(uv.u), ' ', uvFormat_(uv.v), "\"/>");
}

void ModelWriter::WriteTriangle(int a, int b, int c) {
    document_.file.PutLine("<F ijk=\"", a, ' ', b, ' ', c, "\"/>");
}

}  // namespace tsrn::kerkythea
