// Each layer with faces is a component with one PolygonMesh, and a last component, the root, refers to them all.
#include <algorithm>
#include <set>

#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/stk/stk_engine.h"
#include "io/escape.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

// Limits the names of the layers' components; the main body's name is cut to kMaxLayerNameLength
// instead.
constexpr std::size_t kMaxComponentNameLength = 31;

// Writes the components first and gathers two things on the way: OpenComponent collects the names
// that the main body refers to, and WriteVertex the box from which the bound radius is taken. Both
// must therefore come after all the components.
class StkWriter {
public:
    StkWriter(TTsrnBase& state, OutputFile& out, const std::string& path) : state_(state), out_(out), path_(path) {}

    void Write() {
        out_.Line("# AGI 3D Model file");
        out_.Line("#");
        if (!state_.model().hasLandscape) {
            // Without a landscape grid to write, the file still gets its main body, then with no
            // refers.
            WriteComponents();
        } else if (const auto grid = state_.BeginLandscapeOutput()) {
            WriteLandscape(*grid);
        }
        WriteMainBody();
        WriteBoundRadius();
        out_.Line("# End of {}", OnOneLine(PathFileName(path_)));
        out_.Line("###########################################################");
    }

private:
    void WriteComponents() {
        // Corners are reversed because the faces in memory run clockwise; reading flips them back.
        // A polygon has just one index per corner for position and uv together, so a point with
        // two different uvs must be listed as two vertices, which the key provides for.
        MeshLists lists(state_, state_.model().dxfDataList,
                        {.corners = CornerOrder::Reversed,
                         .quads = QuadMode::Quads,
                         .cornerValues = {.uvs = true},
                         .uvKey = UvKey::PositionAndUv});
        // Has to come before the counts and lists below, which depend on the welded vertices.
        lists.WeldVerticesUv();
        lists.ForEachLayer([&](const OutputLayer& layer) {
            // A layer without faces opens no component, and so the main body has no refer to it.
            if (layer.meshes.empty()) return;
            OpenComponent(layer.layer, layer.HasUvs());
            WriteList("NumVerts", lists.VertexCount(layer.meshes), layer.HasUvs() ? "DataTx" : "Data", [&] {
                lists.WriteVertexList(layer.meshes, [&](const ListedVertex& v) { WriteVertex(v.point, v.uv); });
            });
            WriteList("NumPolys", lists.PolygonCount(layer), "Polys", [&] {
                lists.WriteFaceList(layer, {}, [&](const ListedFace& face) { WritePolygon(face.corners); });
            });
            CloseComponent();
        });
    }

    void WriteLandscape(const LandscapeOutput& grid) {
        const bool textured = grid.textured();
        OpenComponent(grid.layer(), textured);
        WriteList("NumVerts", grid.vertexCount(), textured ? "DataTx" : "Data", [&] {
            grid.WriteLandscapeVertices(
                [&](const GridVertex& v) { WriteVertex(v.position, textured ? &v.uv : nullptr); });
        });
        WriteList("NumPolys", grid.triangleCount(), "Polys", [&] {
            grid.WriteLandscapeFaces([&](const GridCell& cell) {
                // The two triangles share the diagonal from se to nw and both run
                // counter-clockwise, seen from above with north up. They are the two lines per
                // cell that the triangle count announces.
                out_.PutLine("3 ", cell.sw.number, ' ', cell.se.number, ' ', cell.nw.number);
                out_.PutLine("3 ", cell.se.number, ' ', cell.ne.number, ' ', cell.nw.number);
            });
        });
        CloseComponent();
    }

    void OpenComponent(const tag_LAYER_DATA& layer, bool hasUvs) {
        const tag_MATERIAL& material = layer.material;
        // The keyword holds for the whole block, so one mesh record with normals is enough to make
        // the component smooth.
        const bool smooth = std::ranges::any_of(
            layer.records(), [](const tag_DXF_DATA& record) { return record.IsMesh() && record.normalsMode != 0; });
        // Kept as a view, so the export names must not change until the main body is written.
        componentNames_.push_back(layer.exportName);
        out_.OpenBlock("Component {}", layer.exportName);
        out_.OpenBlock("PolygonMesh");
        WriteColor("FaceColor", material.diffuseColor);
        WriteColor("FaceEmissionColor", material.secondColor);
        out_.Line("SmoothShading {}", smooth ? "Yes" : "No");
        // The opposite of double-sided, as in the parser, where anything but "Yes" makes the
        // material double-sided.
        out_.Line("BackfaceCullable {}", state_.options.doubleSidedFaces || material.doubleSided ? "No" : "Yes");
        out_.Line("Translucency {}", fraction_(material.transparency));
        out_.Line("Specularity {}", fraction_(material.specularFraction));
        // Rounded down to a whole number: 0.3 * 128 = 38.4 becomes 38, which would read back as
        // about 0.297. The Specularity line above keeps the finer value, and the parser prefers
        // it.
        out_.Line("Shininess {}", FloorToInt(material.specularFraction * TRwstk::kFullShininess));
        // Without uvs the vertices are written as plain "Data", and a texture would have nothing
        // to place it by.
        if (!hasUvs || material.texture.empty()) return;
        out_.Enclose("Texture", "EndTexture", [&] {
            out_.Line("RGB {}", OnOneLine(state_.MakeTextureOutputPath(path_, material.texture)));
            out_.Line("Parm AA");
            out_.Line("Parm Mipmap");
        });
    }

    void CloseComponent() {
        out_.CloseBlock("EndPolygonMesh");
        out_.CloseBlock("EndComponent");
        out_.Line("#");
    }

    void WriteColor(std::string_view keyword, const Rgb& color) {
        // Padded with zeros, because the digits are read by position: pure red is "%255000000",
        // always ten characters.
        out_.Line("{} %{:03}{:03}{:03}", keyword, UnitToByte(color.r), UnitToByte(color.g), UnitToByte(color.b));
    }

    template <class WriteLines>
    void WriteList(std::string_view countKeyword, std::int64_t count, std::string_view keyword, WriteLines writeLines) {
        out_.Line("{} {}", countKeyword, count);
        out_.OpenBlock("{}", keyword);
        writeLines();
        // These lists have no end keyword, so the level is lowered by hand and nothing is written.
        --out_.level;
    }

    // Every vertex of the file passes through here, from layers and landscape alike, so the box
    // covers all of them. A null uv leaves the line at three numbers.
    void WriteVertex(const Vec3& point, const Uv* uv) {
        written_.Add(point);
        out_.Indent(out_.level);
        out_.Put(coord_(point.x), ' ', coord_(point.y), ' ', coord_(point.z));
        if (uv) out_.Put(' ', uv_(uv->u), ' ', uv_(uv->v));
        out_.EndLine();
    }

    void WritePolygon(std::span<const ListIndices> corners) {
        out_.Indent(out_.level);
        // The corner count leads the line, as in "3 0 1 2".
        out_.Put(corners.size());
        for (const ListIndices& corner : corners) out_.Put(' ', corner.vertex);
        out_.EndLine();
    }

    /// The file's name, numbered where a component has it.
    std::string MakeMainBodyName() const {
        // Compared without regard to case: a file named "wing" is numbered if a layer's component
        // is called "Wing". Otherwise the main body would share its name with a component that it
        // refers to.
        const std::set<std::string_view, NoCaseLess> taken(componentNames_.begin(), componentNames_.end());
        const std::string_view fileName = PathBaseName(path_).substr(0, kMaxLayerNameLength);
        const std::string base = fileName.empty() ? "main_body" : SanitizeName(fileName);
        const auto isTaken = [&](std::string_view name) { return taken.contains(name); };
        int lastNumber = 0;
        return isTaken(base) ? NextNumberedName(base, lastNumber, 1, isTaken) : base;
    }

    // The only component written with "Root", so a reader starts here. The refers carry no
    // transform, which leaves every vertex where it was written.
    void WriteMainBody() {
        out_.Line("# Main Body:");
        out_.OpenBlock("Component {}", MakeMainBodyName());
        out_.Line("Root");
        for (const std::string_view name : componentNames_) {
            out_.Enclose("Refer", "EndRefer", [&] { out_.Line("Component {}", name); });
        }
        out_.CloseBlock("EndComponent");
        out_.Line("#");
    }

    void WriteBoundRadius() {
        // Half the longest side of the box, but at least 1: a box of 10 by 4 by 2 gives 5, and one
        // of 1 by 1 by 1 gives 1.
        const Vec3 half = written_.box().Size() / 2;
        out_.Line("BoundRadius {}", coord_(std::max({1.0, half.x, half.y, half.z})));
        out_.Line("#");
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::string& path_;
    // The three formats are made from state_, which therefore has to be declared before them.
    const NumberFormat coord_ = state_.SetCoordFormat();
    const NumberFormat fraction_ = state_.SetColorFormat();
    const NumberFormat uv_ = state_.SetUvFormat();
    std::vector<std::string_view> componentNames_;
    BoxBuilder written_;
};

}  // namespace

void TRwstk::Write(const std::string& path) {
    // With no layers to write, return before the file is opened.
    if (model().layers.Outputs().empty()) return;
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    out->layout = {.indent = state().options.noIndent ? "" : "\t"};
    state().ShowStatusText("Writing Satellite Tool Kit File");
    // Must precede the writer, which takes each component's name from its layer's export name.
    MakeUniqueExportNames(model().layers, {.maxLength = kMaxComponentNameLength});
    StkWriter(state(), *out, path).Write();
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
