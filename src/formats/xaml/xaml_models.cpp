/*
 * Writes the model groups of a XAML document: for each layer with meshes, or for the landscape
 * grid, a MeshGeometry3D and its materials. A layer with normals or a texture goes through welded
 * vertices, since one index must stand for position, normal and texture coordinate together; other
 * layers use the plain vertex and face lists. Both kinds and the grid pass through the same group
 * and material code. The mesh lists are set up once for XAML's axes, winding and texture origin,
 * which the position and index lists must share.
 */
#include "formats/xaml/xaml_models.h"

#include <algorithm>

#include "core/state.h"
#include "io/escape.h"
#include "io/mesh/mesh_lists.h"

namespace tsrn::xaml {
namespace {

// Leaves out the number sign so that a caller can put an alpha pair in front. Two digits per
// channel are forced, so bytes 255, 0 and 128 give ff0080.
std::string HexColor(const Rgb& color) {
    return fmt::format("{:02x}{:02x}{:02x}", UnitToByte(color.r), UnitToByte(color.g), UnitToByte(color.b));
}

// The largest channel decides, so values below zero count as black too.
bool IsBlack(const Rgb& color) {
    return std::max({color.r, color.g, color.b}) <= 0;
}

bool IsWhite(const Rgb& color) {
    return std::min({color.r, color.g, color.b}) >= 1;
}

class ModelWriter {
public:
    ModelWriter(TTsrnBase& state, OutputFile& out, const std::string& path) : state_(state), out_(out), path_(path) {}

    void WriteLayers() {
        const auto isWelded = [&](const OutputLayer& layer) { return IsWelded(layer); };
        // Welding has to be done before the first layer is written, because WriteWeldedMesh reads
        // its results. One call serves the whole model, and it is skipped when no layer needs it.
        if (std::ranges::any_of(lists_.layers(), isWelded)) lists_.WeldVerticesNormalUv();
        lists_.ForEachLayer([&](const OutputLayer& layer) {
            // A layer without meshes would otherwise leave a group with an empty geometry.
            if (layer.meshes.empty()) return;
            WriteGroup(layer.layer, IsTextured(layer),
                       [&] { IsWelded(layer) ? WriteWeldedMesh(layer) : WritePlainMesh(layer); });
        });
    }

    void WriteLandscape(const LandscapeOutput& grid) {
        WriteGroup(grid.layer(), grid.textured(), [&] { WriteGridMesh(grid); });
    }

private:
    // The three conditions belong together: without texture coordinates or an image name the layer
    // gets a plain brush. The same answer chooses the mesh form, the coordinate list and the
    // brush, so they cannot disagree.
    bool IsTextured(const OutputLayer& layer) const {
        return options_.writeTextures && layer.layer.hasUV && !layer.layer.material.texture.empty();
    }

    /// XAML has one index for a whole vertex, so corners that differ in more than position need vertices of their own.
    bool IsWelded(const OutputLayer& layer) const { return options_.writeVertexNormals || IsTextured(layer); }

    void WriteGroup(const tag_LAYER_DATA& layer, bool textured, const std::function<void()>& writeMesh) {
        out_.OpenBlock("<Model3DGroup>");
        out_.OpenBlock("<Model3DGroup.Children>");
        WriteElement(out_, "GeometryModel3D", [&] {
            // The mesh is a single tag made of attributes, so the callback may write nothing but
            // attributes.
            WriteElement(out_, "GeometryModel3D.Geometry", [&] { out_.Enclose("<MeshGeometry3D ", "/>", writeMesh); });
            const auto writeMaterials = [&] { WriteMaterials(layer.material, textured); };
            WriteElement(out_, "GeometryModel3D.Material", writeMaterials);
            // XAML shows a back face just when it has a material of its own, so the same materials
            // are written a second time for two-sided layers.
            if (options_.doubleSidedFaces || layer.material.ShowsBothSides()) {
                WriteElement(out_, "GeometryModel3D.BackMaterial", writeMaterials);
            }
        });
        out_.CloseBlock("</Model3DGroup.Children>");
        out_.CloseBlock("</Model3DGroup>");
    }

    void WritePlainMesh(const OutputLayer& layer) {
        WriteAttribute("Positions", [&] {
            lists_.WriteVertexList(layer.meshes, [&](const ListedVertex& vertex) { PutTriple(coord_, vertex.point); });
        });
        WriteAttribute("TriangleIndices", [&] {
            // Triangles index the Positions list above, so both must cover the same meshes in the
            // same order.
            lists_.WriteFaceList(layer, {}, [&](const ListedFace& face) {
                PutTriangle(face.corners[0].vertex, face.corners[1].vertex, face.corners[2].vertex);
            });
        });
    }

    void WriteWeldedMesh(const OutputLayer& layer) {
        const auto writeEntries = [&](std::string_view name, auto put) {
            WriteAttribute(name, [&] {
                // Runs through the entries of every mesh in a fixed order. Each attribute is
                // written this way, so the nth position, normal and texture coordinate describe
                // the same vertex.
                for (const OutputRecord& mesh : layer.meshes) std::ranges::for_each(mesh.wholeVertices.entries, put);
            });
        };
        using Entry = tag_WELD_NORMAL_UV;
        writeEntries("Positions", [&](const Entry& entry) { PutTriple(coord_, lists_.OutputPoint(entry.position)); });
        if (options_.writeVertexNormals) {
            writeEntries("Normals",
                         [&](const Entry& entry) { PutTriple(normal_, lists_.OutputDirection(entry.normal)); });
        }
        // No flip of v is done here, unlike in the grid, because the lists were set up with the
        // origin at the top.
        if (IsTextured(layer)) writeEntries("TextureCoordinates", [&](const Entry& entry) { PutUv(entry.uv); });
        WriteAttribute("TriangleIndices", [&] { PutWeldedTriangles(layer); });
    }

    void PutWeldedTriangles(const OutputLayer& layer) {
        // Corner numbers start anew in each mesh while the position list runs on, so base holds
        // the number of vertices already written. If the first mesh has 4 vertices, corners 0, 1,
        // 2 of the second become 6, 5, 4.
        int base = 0;
        for (const OutputRecord& mesh : layer.meshes) {
            const auto& corners = mesh.wholeVertices.corners;
            // Takes three corners at a time, so their number must be a multiple of three. They are
            // put out last to first to turn the winding round, as the plain path does through its
            // corner order.
            for (std::size_t first = 0; first < corners.size(); first += 3) {
                PutTriangle(base + corners[first + 2], base + corners[first + 1], base + corners[first]);
            }
            base += mesh.wholeVertices.size();
        }
    }

    void WriteGridMesh(const LandscapeOutput& grid) {
        WriteAttribute("Positions", [&] {
            grid.WriteLandscapeVertices(
                [&](const GridVertex& vertex) { PutTriple(coord_, lists_.OutputPoint(vertex.point)); });
        });
        if (grid.textured()) {
            WriteAttribute("TextureCoordinates", [&] {
                // The grid supplies its own coordinates, so the change to a top origin is made by
                // hand: a v of 0.25 becomes 0.75.
                grid.WriteLandscapeVertices([&](const GridVertex& vertex) { PutUv({vertex.uv.u, 1 - vertex.uv.v}); });
            });
        }
        WriteAttribute("TriangleIndices", [&] {
            grid.WriteLandscapeFaces([&](const GridCell& cell) {
                // The cell is split along the diagonal from south-east to north-west. Both
                // triangles run counter-clockwise with north up and east to the right, so their
                // front sides face the same way.
                PutTriangle(cell.sw.number, cell.se.number, cell.nw.number);
                PutTriangle(cell.se.number, cell.ne.number, cell.nw.number);
            });
        });
    }

    template <class Values>
    void WriteAttribute(std::string_view name, Values values) {
        // The attribute is put together by hand because its value is streamed entry by entry. Each
        // entry begins with a space, so no separator is needed between callbacks.
        out_.Indent(out_.level);
        out_.Put(name, "=\"");
        values();
        out_.Put(" \"");
        out_.EndLine();
    }

    void PutTriple(const NumberFormat& number, const Vec3& v) {
        // Commas part the numbers within an entry and the leading space parts the entries.
        out_.Put(' ', number(v.x), ',', number(v.y), ',', number(v.z));
    }
    void PutUv(const Uv& uv) { out_.Put(' ', uv_(uv.u), ',', uv_(uv.v)); }
    void PutTriangle(int a, int b, int c) { out_.Put(' ', a, ',', b, ',', c); }

    void WriteMaterials(const tag_MATERIAL& material, bool textured) {
        out_.OpenBlock("<MaterialGroup>");
        WriteElement(out_, "MaterialGroup.Children", [&] {
            // The diffuse material comes first because the materials of a group are laid over each
            // other in order, with glow and highlight on top.
            textured ? WriteTexturedDiffuse(material) : WritePlainDiffuse(material);
            WriteBrushUnlessBlack("EmissiveMaterial", material.secondColor);
            WriteBrushUnlessBlack("SpecularMaterial", material.specularColor);
        });
        out_.CloseBlock("</MaterialGroup>");
    }

    void WritePlainDiffuse(const tag_MATERIAL& material) {
        // The alpha pair is the opacity, not the transparency, and stands before the colour. An
        // opacity byte of 191 puts bf in front of the six digits; an opaque material gets none.
        const std::string alpha =
            material.transparency > 0 ? fmt::format("{:02x}", UnitToByte(1 - material.transparency)) : "";
        out_.Line(R"(<DiffuseMaterial Brush="#{}{}" AmbientColor="#{}" />)", alpha, HexColor(material.diffuseColor),
                  HexColor(material.ambientColor));
    }

    void WriteTexturedDiffuse(const tag_MATERIAL& material) {
        // The tint multiplies the image, so white would change nothing and is left out. The
        // textureAsDiffuse option drops it for any colour.
        const bool tinted = !options_.textureAsDiffuse && !IsWhite(material.diffuseColor);
        const std::string tint = tinted ? fmt::format(R"(Color="#{}" )", HexColor(material.diffuseColor)) : "";
        // With an image there is no colour to carry alpha, so the brush takes the opacity: a
        // transparency of 0.25 is written as 0.75.
        const std::string opacity =
            material.transparency > 0 ? fmt::format(R"(Opacity="{}" )", color_(1 - material.transparency)) : "";
        out_.OpenBlock(R"(<DiffuseMaterial AmbientColor="#{}" {}>)", HexColor(material.ambientColor), tint);
        WriteElement(out_, "DiffuseMaterial.Brush", [&] {
            // Absolute units make the brush use the mesh's texture coordinates as they are,
            // instead of fitting the image to their bounds. Tiling repeats it outside 0 to 1.
            out_.Line(R"(<ImageBrush ImageSource="{}" ViewportUnits="Absolute" Stretch="Fill" TileMode="Tile" {}/>)",
                      ImageSource(material.texture), opacity);
        });
        out_.CloseBlock("</DiffuseMaterial>");
    }

    /// A value that starts with a brace would be run as a markup extension.
    std::string ImageSource(const ImageFile& texture) const {
        const std::string source = EscapeXml(state_.MakeTextureOutputPath(path_, texture));
        // The empty pair of braces is XAML's own escape and is dropped on reading, so {a}.png is
        // written as {}{a}.png.
        return source.starts_with('{') ? "{}" + source : source;
    }

    void WriteBrushUnlessBlack(std::string_view element, const Rgb& color) {
        // A black brush would add no light, so the element is left out.
        if (!IsBlack(color)) out_.Line(R"(<{} Brush="#{}" />)", element, HexColor(color));
    }

    TTsrnBase& state_;
    OutputFile& out_;
    // A reference, so the caller's string must outlive the writer.
    const std::string& path_;
    const Options& options_ = state_.options;
    // The formats and the lists below are built from state_, so it must stay declared before them:
    // members are initialised in order of declaration.
    const NumberFormat coord_ = state_.SetCoordFormat();
    const NumberFormat normal_ = state_.SetNormalFormat();
    const NumberFormat color_ = state_.SetColorFormat();
    const NumberFormat uv_ = state_.SetUvFormat();
    MeshLists lists_{state_,
                     state_.model().dxfDataList,
                     {.axes = AxisOrder::XzMinusY, .corners = CornerOrder::Reversed, .uvOrigin = UvOrigin::Top}};
};

}  // namespace

// The grid may be null, which means that the model's layers are written instead. The writer lives
// for this one call.
void WriteModelGroups(TTsrnBase& state, OutputFile& out, const std::string& path, const LandscapeOutput* grid) {
    ModelWriter writer(state, out, path);
    grid ? writer.WriteLandscape(*grid) : writer.WriteLayers();
}

}  // namespace tsrn::xaml
