/*
 * Writes Wavefront OBJ text, with an MTL library beside it, from a model that is either a set of
 * layers or a landscape grid. ObjFiles welds the model once and can then write several files from
 * it. For each file it makes an ObjWriter, which puts down the head and then, layer by layer, the
 * vertices, texture vertices, normals, faces and lines. OBJ counts its lists through the whole
 * file, so the writer carries a running index base from one layer to the next. Export names must
 * be settled before writing, since groups, library and material uses refer to them.
 */
#include "formats/obj/obj_writer.h"

#include "core/axes.h"
#include "core/export_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/obj/mtl_library.h"
#include "io/escape.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"
#include "io/source_files.h"

namespace tsrn {
namespace {

// Decides the axis order of the points, the role under which the library is opened and the layout
// of the texture paths.
enum class ObjDialect { Ordinary, MtxObject };

// Only the axis order depends on the dialect. MeshLists applies it to the points it hands out, so
// the writer puts them down as they come.
MeshStyle StyleOf(ObjDialect dialect) {
    return {.axes = dialect == ObjDialect::MtxObject ? AxisOrder::Xzy : AxisOrder::XzMinusY,
            .corners = CornerOrder::Reversed,
            .quads = QuadMode::Quads,
            .cornerValues = {.uvs = true, .normals = true},
            .leaveOut = &Geometry::IsCloud};
}

// Holds the numbering of one open file, so each file needs a writer of its own. State, file, path
// and lists are kept by reference and must outlive it.
class ObjWriter {
public:
    ObjWriter(TTsrnBase& state, OutputFile& out, const std::string& path, std::string libraryPath, ObjDialect dialect,
              const MeshLists& lists)
        : state_(state),
          out_(out),
          path_(path),
          libraryPath_(std::move(libraryPath)),
          dialect_(dialect),
          lists_(lists) {}

    // The layers are gone through twice, because the head names the library and the library needs
    // all materials before the first vertex is written.
    void WriteMeshes(std::span<const OutputLayer> layers) {
        std::vector<LibraryEntry> materials;
        for (const OutputLayer& layer : layers) materials.push_back({layer.layer, layer.HasUvs()});
        WriteHead(materials);
        for (const OutputLayer& layer : layers) {
            // After an abort or an error the remaining layers are passed over, and the caller
            // still closes the file.
            state_.CheckForUserAbort();
            if (!state_.Failed()) WriteLayer(layer);
        }
    }

    // Vertices and texture vertices come from the same walk over the grid, so one number serves
    // for both in the faces.
    void WriteLandscape(const LandscapeOutput& grid) {
        WriteHead({{grid.layer(), grid.textured()}});
        out_.EndLine();
        grid.WriteLandscapeVertices(
            [&](const GridVertex& vertex) { WriteTriple("v ", coord_, lists_.OutputPoint(vertex.point)); });
        out_.Line("# {} vertices", grid.vertexCount());
        if (grid.textured()) {
            out_.EndLine();
            grid.WriteLandscapeVertices([&](const GridVertex& vertex) { WriteUv(vertex.uv); });
            out_.Line("# {} texture vertices", grid.vertexCount());
        }
        WriteMaterialUse(grid.layer());
        out_.EndLine();
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            const auto corner = [](const GridVertex& vertex) {
                // The grid counts from 0 and OBJ from 1: vertex 0 becomes "1/1" with a texture and
                // "1" without.
                return ListIndices{vertex.number + 1, vertex.number + 1};
            };
            // The corners go round the cell in turn. Swapping two neighbours would make the
            // outline cross itself, and the reverse order would turn the face over.
            WriteFace(std::array{corner(cell.se), corner(cell.ne), corner(cell.nw), corner(cell.sw)}, grid.textured(),
                      false);
        });
        if (grid.cellCount() > 0) out_.Line("# {} faces", grid.cellCount());
    }

private:
    struct LibraryEntry {
        const tag_LAYER_DATA& layer;
        bool hasUvs;
    };

    void WriteHead(const std::vector<LibraryEntry>& materials) {
        WriteProducer(out_);
        // The order of the tests matters: with the option off, no library is opened. If writing it
        // fails, the OBJ file goes without "mtllib" rather than name a library that is not there.
        if (!options_.writeMtlFile || !WriteMaterialLibrary(materials)) return;
        out_.EndLine();
        out_.Line("mtllib {}", OnOneLine(PathFileName(libraryPath_)));
    }

    void WriteProducer(OutputFile& file) const { file.Line("# File produced by {}", OnOneLine(options_.producedBy)); }

    // False when the library cannot be opened or when closing it reports a failure.
    bool WriteMaterialLibrary(const std::vector<LibraryEntry>& materials) {
        const auto library = state_.OpenFileForWrite(
            libraryPath_, dialect_ == ObjDialect::Ordinary ? OutputRole::Material : OutputRole::Side);
        if (!library) return false;
        WriteProducer(*library);
        const NumberFormat number = state_.SetColorFormat();
        for (const auto& [layer, hasUvs] : materials) {
            // An image cannot be placed without texture coordinates, so the material of such a
            // layer is written with an empty texture.
            const std::string texture = hasUvs ? OnOneLine(TextureReference(layer.material.texture)) : std::string();
            library->EndLine();
            WriteMtlMaterial(*library, number, layer.exportName, layer.material, texture);
        }
        return library->Close();
    }

    std::string TextureReference(const ImageFile& texture) const {
        const bool forMtx = dialect_ == ObjDialect::MtxObject;
        return state_.MakeTextureOutputPath(path_, texture,
                                            forMtx ? TextureLayout::MtxObjects : TextureLayout::Ordinary);
    }

    // Faces must come before lines: the vertex list holds those of the meshes first and those of
    // the outlines after them, and base_ moves on in the same order.
    void WriteLayer(const OutputLayer& layer) {
        out_.EndLine();
        if (options_.writeObjGroups) {
            out_.Line("g {}", layer.layer.exportName);
            out_.EndLine();
        }
        WriteVertices(layer);
        if (layer.HasUvs()) WriteUvs(layer);
        if (options_.writeVertexNormals && !layer.meshes.empty()) WriteNormals(layer);
        WriteMaterialUse(layer.layer);
        if (!layer.meshes.empty()) WriteFaces(layer);
        if (!layer.outlines.empty()) WriteLines(layer);
    }

    void WriteMaterialUse(const tag_LAYER_DATA& layer) {
        out_.EndLine();
        out_.Line("s off");
        out_.EndLine();
        // The name must be spelled as in the library, which also takes it from exportName;
        // otherwise a reader finds no such material.
        out_.Line("usemtl {}", layer.exportName);
    }

    void WriteVertices(const OutputLayer& layer) {
        const auto writeVertex = [&](const ListedVertex& vertex) { WriteTriple("v ", coord_, vertex.point); };
        lists_.WriteVertexList(layer.meshes, writeVertex);
        lists_.WriteVertexList(layer.outlines, writeVertex);
        out_.Line("# {} vertices", lists_.VertexCount(layer.meshes) + lists_.VertexCount(layer.outlines));
    }

    void WriteUvs(const OutputLayer& layer) {
        int count = 0;
        out_.EndLine();
        for (const OutputRecord& mesh : layer.meshes) {
            // The entries must stay in the order of the meshes and their welds, since the faces
            // refer to them by position.
            for (const tag_WELD_UV& entry : mesh.uvs.entries) WriteUv(entry.uv);
            count += mesh.uvs.size();
        }
        out_.Line("# {} texture vertices", count);
    }

    void WriteNormals(const OutputLayer& layer) {
        int count = 0;
        out_.EndLine();
        for (const OutputRecord& mesh : layer.meshes) {
            for (const Vec3f& normal : mesh.normals.entries) {
                WriteTriple("vn ", normal_, FromModelAxes(ToVec3(normal), AxisOrder::XzMinusY));
            }
            count += mesh.normals.size();
        }
        out_.Line("# {} vertex normals", count);
    }

    void WriteUv(const Uv& uv) { out_.PutLine("vt ", uv_(uv.u), ' ', uv_(uv.v)); }

    void WriteTriple(std::string_view keyword, const NumberFormat& number, const Vec3& v) {
        out_.PutLine(keyword, number(v.x), ' ', number(v.y), ' ', number(v.z));
    }

    void WriteFaces(const OutputLayer& layer) {
        int count = 0;
        out_.EndLine();
        base_ = lists_.WriteFaceList(layer, base_, [&](const ListedFace& face) {
            // Asked of the mesh and not of the layer, because a mesh without texture coordinates
            // may share the layer with one that has them.
            WriteFace(face.corners, !face.mesh.uvs.empty(), !face.mesh.normals.empty());
            ++count;
        });
        out_.Line("# {} faces", count);
    }

    /// A corner is "v", "v/vt", "v//vn" or "v/vt/vn".
    void WriteFace(std::span<const ListIndices> corners, bool hasUvs, bool hasNormals) {
        out_.Put('f');
        for (const ListIndices& corner : corners) {
            out_.Put(' ', corner.vertex);
            // This slash is needed for either value, and the normal brings a second one. Vertex 5
            // with normal 2 and no texture coordinates thus gives "5//2".
            if (hasUvs || hasNormals) out_.Put('/');
            if (hasUvs) out_.Put(corner.uv);
            if (hasNormals) out_.Put('/', corner.normal);
        }
        out_.EndLine();
    }

    /// A line is a face with each end twice, which programs that know no "l" statement keep.
    void WriteLines(const OutputLayer& layer) {
        int count = 0;
        out_.EndLine();
        // Only the vertex base moves on, as lines use no texture coordinates or normals. A line
        // from 9 to 10 is written as "f 9 9 10 10".
        base_.vertex = lists_.WriteLineList(layer, base_.vertex, [&](const ListedLine& line) {
            out_.PutLine("f ", line.from, ' ', line.from, ' ', line.to, ' ', line.to);
            ++count;
        });
        if (options_.writeTextures && !lists_.hasQuads()) out_.Line("# {} lines", count);
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::string& path_;
    const std::string libraryPath_;
    const ObjDialect dialect_;
    const MeshLists& lists_;
    // This and the number formats below are set from state_, which must stay declared above them:
    // members are initialised in the order of their declaration.
    const Options& options_ = state_.options;
    const NumberFormat coord_ = state_.SetCoordFormat();
    const NumberFormat normal_ = state_.SetNormalFormat();
    const NumberFormat uv_ = state_.SetUvFormat();
    // The index that the next entry of each list will have in this file.
    ListIndices base_{.vertex = 1, .uv = 1, .normal = 1};
};

/// Writes any number of files from one welding of the model.
class ObjFiles {
public:
    ObjFiles(TTsrnBase& state, ObjDialect dialect)
        : state_(state), dialect_(dialect), lists_(state, state.model().dxfDataList, StyleOf(dialect)) {
        // Done once for all files, which is why Write can be const and be called repeatedly.
        lists_.WeldVerticesUv();
        lists_.BuildVNormalLists();
    }

    /// One layer, or for null all output layers.
    void Write(const std::string& path, OutputRole role, const tag_LAYER_DATA* layer = nullptr) const {
        const auto out = state_.OpenFileForWrite(path, role);
        if (!out) return state_.RaiseError();
        state_.ShowStatusText("Writing Wavefront File");
        ObjWriter writer(state_, *out, path, sources_.SideFilePath(ReplaceExtension(path, ".mtl"), path), dialect_,
                         lists_);
        if (!state_.model().hasLandscape) {
            // A layer that is not listed gives null and so an empty span: the file then has a head
            // and no geometry. For a landscape the layer is not looked at.
            const OutputLayer* listed = layer ? lists_.Find(*layer) : nullptr;
            writer.WriteMeshes(layer ? std::span(listed, listed ? 1 : 0) : lists_.layers());
        } else if (const auto grid = state_.BeginLandscapeOutput()) {
            writer.WriteLandscape(*grid);
        }
        out->Close();
        state_.ClearStatusText();
    }

private:
    TTsrnBase& state_;
    ObjDialect dialect_;
    MeshLists lists_;
    const SourceFiles sources_{state_};
};

}  // namespace

void WriteObj(TTsrnBase& state, const std::string& path) {
    // Must come before the writing, which uses these names in both files.
    MakeUniqueExportNames(state.model().layers, {.startWithLetter = true, .noDashes = true});
    ObjFiles(state, ObjDialect::Ordinary).Write(path, OutputRole::Main);
}

void WriteMtxObjects(TTsrnBase& state, std::span<const MtxObject> objects) {
    const ObjFiles files(state, ObjDialect::MtxObject);
    for (const MtxObject& object : objects) {
        if (state.Failed()) return;
        // Holds for one turn of the loop, so that each object is written about its own origin from
        // the same welding.
        const ScopedValue origin(state.model().outputOrigin, object.origin);
        files.Write(object.path, OutputRole::Side, object.layer);
    }
}

}  // namespace tsrn
