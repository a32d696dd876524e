/*
 * Writes a POV-Ray scene: a header, an optional camera with lights, and one "mesh2" block for a
 * landscape or for each layer that has triangles. TRwpov::Write checks that there is something to
 * write, opens the file and picks the source; PovWriter turns it into text. A block consists of
 * lists that each begin with their count, so the counts are found before the entries are written.
 * The index lists run over the same faces in the same order, which ties vertex, normal and texture
 * coordinates together. Vertices must be welded and normals built before a layer is written.
 */
#include "formats/povray/pov_engine.h"

#include <algorithm>

#include "core/axes.h"
#include "core/export_names.h"
#include "core/state.h"
#include "core/text.h"
#include "io/escape.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

// Used for the mesh lists, the landscape and the camera alike. If one of them differed, the camera
// would no longer look at the model.
constexpr AxisOrder kPovAxes = AxisOrder::Xzy;

// The extension is compared with its dot and without regard to case, so ".JPG" gives "jpeg". An
// unknown one falls back on "sys", the system's own image format.
std::string_view PovImageType(std::string_view extension) {
    constexpr std::pair<std::string_view, std::string_view> kTypes[] = {
        {".gif", "gif"}, {".tga", "tga"},   {".iff", "iff"},  {".ppm", "ppm"},   {".pgm", "pgm"},
        {".png", "png"}, {".jpeg", "jpeg"}, {".jpg", "jpeg"}, {".tiff", "tiff"}, {".tif", "tiff"}};
    for (const auto& [known, keyword] : kTypes) {
        if (EqualsNoCase(extension, known)) return keyword;
    }
    return "sys";
}

/// The number of entries in one weld of all the layer's meshes; 0 when any mesh lacks that weld.
template <class Entry>
int CompleteWeldSize(const OutputLayer& layer, CornerWeld<Entry> OutputRecord::* weld) {
    int size = 0;
    for (const OutputRecord& mesh : layer.meshes) {
        // Welds of 12 and 8 entries give 20, but 12 and 0 give 0. A block has one index list for
        // all its faces, so a mesh without entries would leave some faces with nothing to refer
        // to; the whole layer then goes without.
        if ((mesh.*weld).empty()) return 0;
        size += (mesh.*weld).size();
    }
    return size;
}

/// POV-Ray refuses a whole scene for one mesh without triangles, so none is written.
class PovWriter {
public:
    PovWriter(TTsrnBase& state, OutputFile& out)
        : state_(state),
          out_(out),
          coord_(state.SetCoordFormat()),
          normal_(state.SetNormalFormat()),
          uv_(state.SetUvFormat()),
          color_(state.SetColorFormat()) {}

    void WriteHeader() {
        Paragraph("// File produced by {}", OnOneLine(state_.options.producedBy));
        Paragraph("#version 3.5;");
        if (state_.options.povSceneSetup) WriteSceneSetup();
    }

    // Normals and texture coordinates are optional, and each vector list is written under the same
    // condition as its index list, so that neither stands without the other.
    void WriteLayer(const MeshLists& lists, const OutputLayer& layer) {
        const int normalCount = CompleteWeldSize(layer, &OutputRecord::normals);
        const int uvCount = CompleteWeldSize(layer, &OutputRecord::uvs);
        const int faceCount = lists.PolygonCount(layer);
        // Must come before BeginMesh, or an empty block would already be open.
        if (faceCount == 0) return;
        const auto writeIndices = [&](std::string_view name, int ListIndices::* index) {
            WriteList(name, faceCount, [&] {
                // The empty base makes indices start at 0 in each layer, as every block has vertex
                // lists of its own.
                lists.WriteFaceList(layer, {}, [&](const ListedFace& face) {
                    // Takes three corners, so the lists must be made of triangles; a fourth corner
                    // would be lost.
                    WriteEntry(face.corners[0].*index, face.corners[1].*index, face.corners[2].*index);
                });
            });
        };

        BeginMesh(layer.layer);
        WriteList("vertex_vectors", lists.VertexCount(layer.meshes), [&] {
            lists.WriteVertexList(layer.meshes, [&](const ListedVertex& vertex) { WriteVector(coord_, vertex.point); });
        });
        if (normalCount != 0) WriteList("normal_vectors", normalCount, [&] { WriteNormals(lists, layer); });
        if (uvCount != 0) WriteList("uv_vectors", uvCount, [&] { WriteUvs(layer); });
        writeIndices("face_indices", &ListIndices::vertex);
        if (normalCount != 0) writeIndices("normal_indices", &ListIndices::normal);
        if (uvCount != 0) writeIndices("uv_indices", &ListIndices::uv);
        EndMesh(layer.layer.material, uvCount != 0);
    }

    void WriteLandscape(const LandscapeOutput& grid) {
        if (grid.triangleCount() == 0) return;
        const auto writeTriangles = [&] {
            grid.WriteLandscapeFaces([&](const GridCell& cell) {
                // Each cell gives two triangles that share the diagonal from nw to se. Both go
                // round in the same direction, so that they face the same way.
                WriteEntry(cell.nw.number, cell.se.number, cell.sw.number);
                WriteEntry(cell.nw.number, cell.ne.number, cell.se.number);
            });
        };

        BeginMesh(grid.layer());
        WriteList("vertex_vectors", grid.vertexCount(), [&] {
            // The grid hands out positions in model axes, so they are turned here; the points of
            // the mesh lists are written as they come.
            grid.WriteLandscapeVertices(
                [&](const GridVertex& vertex) { WriteVector(coord_, FromModelAxes(vertex.position, kPovAxes)); });
        });
        if (grid.textured()) {
            WriteList("uv_vectors", grid.vertexCount(),
                      [&] { grid.WriteLandscapeVertices([&](const GridVertex& vertex) { WriteUv(vertex.uv); }); });
        }
        WriteList("face_indices", grid.triangleCount(), writeTriangles);
        // Vertices and texture coordinates are listed in the same order, so the same triangles
        // serve as indices for both.
        if (grid.textured()) WriteList("uv_indices", grid.triangleCount(), writeTriangles);
        EndMesh(grid.layer().material, grid.textured());
    }

private:
    /// A line, and a blank one after it.
    template <class... Args>
    void Paragraph(fmt::format_string<Args...> format, Args&&... args) {
        out_.Line(format, std::forward<Args>(args)...);
        out_.EndLine();
    }

    // A doubled brace is how a format string spells a single one.
    void EndBlock() {
        out_.CloseBlock("}}");
        out_.EndLine();
    }

    // Expects model axes, with z upwards. The scene setup calculates in these and leaves the
    // change of axes to this method.
    std::string PointText(const Vec3& point) const {
        const auto [x, y, z] = FromModelAxes(point, kPovAxes);
        return fmt::format("<{}, {}, {}>", coord_(x), coord_(y), coord_(z));
    }

    std::string ColorText(const Rgb& rgb) const {
        return fmt::format("{}, {}, {}", color_(rgb.r), color_(rgb.g), color_(rgb.b));
    }

    /// The camera and the lights stand in front of the model, as far away as its size asks.
    void WriteSceneSetup() {
        const tag_OBJECT_DATA& model = state_.model();
        const Vec3 center = state_.VertexToOutput(model.center);
        const Vec3 size = state_.OutputSize();
        // Take a plain model with its center at 0 and a size of (4, 6, 2). The distance is 2 * 6 =
        // 12, the camera stands at (2, -12, 0.5), the point light at (0, -18, 4) and the spotlight
        // at (0, -24, 0). For a landscape the camera would be at (0, -12, 2).
        const double distance = 2 * std::max(size.y, size.z);
        const Vec3 camera =
            center + (model.hasLandscape ? Vec3{0, -distance, size.z} : Vec3{size.x / 2, -distance, size.z / 4});
        const Vec3 pointLight{center.x, camera.y - 3 * size.z, center.z + 2 * size.z};
        const Vec3 spotLight{center.x, center.y - 2 * distance, center.z};
        const Rgb8 background = state_.colorMap[model.hasLandscape ? kColorShadedBackground : kColorSolidBackground];

        // Materials are made for an ambient light of 0.2, as the view has it.
        Paragraph("global_settings {{ assumed_gamma 2.2 ambient_light 0.2 }}");
        out_.OpenBlock("camera {{");
        out_.Line("location {}", PointText(camera));
        out_.PutLine("right x*image_width/image_height");  // By default it is 4:3, and stretched.
        out_.Line("look_at {}", PointText(center));
        EndBlock();
        Paragraph("light_source {{ {} color rgb<1, 1, 1> }}", PointText(pointLight));
        out_.OpenBlock("light_source {{");
        out_.PutLine(PointText(spotLight));
        for (const char* line : {"color rgb<1, 1, 1>", "spotlight", "radius 150", "falloff 20", "tightness 10"}) {
            out_.PutLine(line);
        }
        out_.Line("point_at {}", PointText(center));
        EndBlock();
        Paragraph("background {{ color rgb<{}> }}", ColorText(ToRgb(background)));
    }

    template <class Entries>
    void WriteList(std::string_view name, int count, Entries writeEntries) {
        out_.OpenBlock("{} {{", name);
        // The count must equal the number of entries that the callback writes, since POV-Ray reads
        // as many as are announced here.
        out_.PutLine(count);
        writeEntries();
        out_.CloseBlock("}}");
    }

    template <class Number>
    void WriteEntry(const Number& a, const Number& b, const Number& c) {
        out_.PutLine('<', a, ", ", b, ", ", c, ">,");
    }
    void WriteVector(const NumberFormat& format, const Vec3& v) { WriteEntry(format(v.x), format(v.y), format(v.z)); }
    void WriteUv(const Uv& uv) { out_.PutLine('<', uv_(uv.u), ", ", uv_(uv.v), ">,"); }

    void WriteNormals(const MeshLists& lists, const OutputLayer& layer) {
        for (const OutputRecord& mesh : layer.meshes) {
            // Goes through meshes and entries in the order in which the normal indices count them.
            for (const Vec3f& normal : mesh.normals.entries) WriteVector(normal_, lists.OutputDirection(normal));
        }
    }

    void WriteUvs(const OutputLayer& layer) {
        for (const OutputRecord& mesh : layer.meshes) {
            for (const tag_WELD_UV& entry : mesh.uvs.entries) WriteUv(entry.uv);
        }
    }

    void BeginMesh(const tag_LAYER_DATA& layer) {
        // A line break in the name would end the comment and leave the rest to be parsed as scene
        // text, hence OnOneLine.
        out_.Line("// Layer: {}", OnOneLine(layer.name()));
        out_.Line("//");
        out_.OpenBlock("mesh2 {{");
    }

    // The image goes first, if there are texture coordinates to place it; next comes a plain color
    // with transparency, and last an opaque one. Closes the block that BeginMesh opened.
    void EndMesh(const tag_MATERIAL& material, bool hasUvs) {
        out_.OpenBlock("texture {{");
        if (hasUvs && !material.texture.empty()) {
            // A quote inside the name would end the string early, so quotes are taken out.
            out_.Line("pigment {{ uv_mapping image_map {{ {} \"{}\" }} }}", PovImageType(material.texture.ext),
                      WithoutQuotes(material.texture.name));
        } else if (material.transparency > 0) {
            // The fourth number of "rgbt" is the light let through: a red of 1, 0, 0 with a
            // transparency of 0.5 is half see-through.
            out_.Line("pigment {{ color rgbt<{}, {}> }}", ColorText(material.diffuseColor),
                      color_(material.transparency));
        } else {
            out_.Line("pigment {{ color rgb<{}> }}", ColorText(material.diffuseColor));
        }
        out_.Line("finish {{ ambient rgb<{}> diffuse 0.5 }}", ColorText(material.ambientColor));
        // The first call closes the texture, the second the mesh around it.
        EndBlock();
        EndBlock();
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const NumberFormat coord_;
    const NumberFormat normal_;
    const NumberFormat uv_;
    const NumberFormat color_;
};

}  // namespace

void TRwpov::Write(const std::string& path) {
    MeshLists lists(state(), model().dxfDataList, {.axes = kPovAxes});
    const auto hasMesh = [](const OutputLayer& layer) { return !layer.meshes.empty(); };
    // A quiet run skips this message and goes on, which leaves a scene without meshes.
    if (!model().hasLandscape && std::ranges::none_of(lists.layers(), hasMesh) && !state().quiet) {
        return state().ReportFailure("No data for output", "Write POV File", MessageIcon::Information);
    }
    MakeUniqueExportNames(model().layers);
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    // Comes before the file is opened, so that a landscape that fails creates no file.
    if (state().Failed()) return;

    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    state().ShowStatusText("Writing POV-Ray 3.5 File");
    // Must be set before the header, or the first lines would have other line ends than the rest.
    out->layout = {.lineEnd = "\r\n", .indent = "  "};

    PovWriter writer(state(), *out);
    writer.WriteHeader();
    if (grid) {
        writer.WriteLandscape(*grid);
    } else {
        // Needed for the layers alone, as the landscape brings its own vertices. Both steps must
        // be done before WriteLayer asks for the sizes of the welds.
        lists.WeldVerticesUv();
        lists.BuildVNormalLists();
        lists.ForEachLayer([&](const OutputLayer& layer) {
            if (hasMesh(layer)) writer.WriteLayer(lists, layer);
        });
    }
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
