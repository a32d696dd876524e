// The frame of a written file: the header, a group for each layer, the lines, and the table of contents.
#include "formats/3dmf/3dmf_writer.h"

#include "core/export_names.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/3dmf/3dmf_geometry_writer.h"
#include "formats/3dmf/3dmf_texture.h"

namespace tsrn::metafile {
namespace {

using MeshMode = MetafileOptions::MeshMode;

bool HasMappedTexture(const tag_LAYER_DATA& layer) {
    return layer.hasUV && !layer.material.texture.empty();
}

// Writes one file from start to end. The texture count runs on across the groups, because it
// numbers the labels that the table of contents refers to.
class FileWriter {
public:
    FileWriter(TTsrnBase& state, ObjectOutput& out)
        : state_(state), options_(state.options.metafile), out_(out), file_(out.file()) {}

    void Write() {
        // A mode outside the known range falls back to Mesh, also in the options themselves, so
        // the switch in `WriteFaces` covers each value it can meet.
        if (options_.meshOutputMode < MeshMode::Mesh || options_.meshOutputMode > MeshMode::TriMesh) {
            options_.meshOutputMode = MeshMode::Mesh;
        }
        MakeUniqueExportNames(state_.model().layers, {.noDashes = true});
        WriteHeader();
        state_.model().hasLandscape ? WriteLandscape() : WriteLayers();
        // Comes last, since it needs the final texture count.
        if (out_.isText() && options_.writeTableOfContents) WriteTableOfContents();
    }

private:
    void WriteHeader() {
        constexpr int kMajorVersion = 1, kMinorVersion = 5, kNormalFile = 0, kNoTableOfContents = 0;
        if (out_.isText()) return file_.Line("3DMetafile ( 1 5 Normal tableofcontents0> )");
        // The data is 2 + 2 + 4 + 8 = 16 bytes; the size is filled in when `header` goes out of
        // scope.
        const auto header = out_.Open(Object::Header);
        file_.Be<std::uint16_t>(kMajorVersion, kMinorVersion);
        file_.Be<std::uint32_t>(kNormalFile);
        file_.Be<std::uint64_t>(kNoTableOfContents);
    }

    void WriteLandscape() {
        const auto grid = state_.BeginLandscapeOutput();
        // A missing or empty grid leaves the file with its header and no group.
        if (!grid || grid->triangleCount() == 0) return;
        WriteGroup(grid->layer(), [&] {
            if (grid->textured()) WriteTextureShader(state_, out_, grid->layer().material.texture, ++textureCount_);
            // Overrides the indent of the group for the mesh's many rows.
            const ScopedValue unindented(file_.level, 0);
            GeometryWriter(state_, out_, grid->layer(), {.uvs = grid->textured()}).WriteMesh(*grid);
        });
    }

    void WriteLayers() {
        // Without a texture to show, texture coordinates would only split vertices.
        bool& writeTextures = state_.options.writeTextures;
        // Turns the option off for this call if no output layer has a texture to map. It must be
        // set before the lists are built and welded.
        const ScopedValue textures(
            writeTextures, writeTextures && std::ranges::any_of(state_.model().layers.Outputs(), HasMappedTexture));

        MeshLists lists(state_, state_.model().dxfDataList, {});
        lists.WeldVerticesNormalUv();
        // Faces of all layers come first, each layer in its own group; a layer without meshes gets
        // none. Lines follow in a second pass, outside the groups.
        lists.ForEachLayer([&](const OutputLayer& layer) {
            if (!layer.meshes.empty()) WriteGroup(layer.layer, [&] { WriteFaces(layer); });
        });
        lists.ForEachLayer(
            [&](const OutputLayer& layer) { GeometryWriter(state_, out_, layer.layer).WriteLines(layer); });
    }

    VertexAttributes AttributesOf(const OutputLayer& layer) const {
        // Texture coordinates and normals are written just for welded meshes; others go out with
        // bare points.
        if (!JoinedMeshes(layer, true).welded()) return {};
        return {.uvs = state_.options.writeTextures && HasMappedTexture(layer.layer),
                .normals = state_.options.writeVertexNormals};
    }

    void WriteFaces(const OutputLayer& layer) {
        const VertexAttributes attributes = AttributesOf(layer);
        const MeshMode mode = options_.meshOutputMode;
        // Raised before use, so numbers start at 1. In TriMesh mode no shader is written here;
        // `WriteTriMesh` gets the number instead.
        if (attributes.uvs) ++textureCount_;
        if (attributes.uvs && mode != MeshMode::TriMesh) {
            WriteTextureShader(state_, out_, layer.layer.material.texture, textureCount_);
        }
        GeometryWriter geometry(state_, out_, layer.layer, attributes);
        switch (mode) {
            case MeshMode::Mesh: return geometry.WriteMesh(layer);
            case MeshMode::Triangles: return geometry.WriteFaceObjects(layer, QuadMode::Triangles);
            case MeshMode::PolygonsAndTriangles: return geometry.WriteFaceObjects(layer, QuadMode::Quads);
            case MeshMode::TriMesh: return geometry.WriteTriMesh(layer, textureCount_);
        }
    }

    template <class WriteContents>
    void WriteGroup(const tag_LAYER_DATA& layer, WriteContents writeContents) {
        constexpr Keyword kBoth{"Both", 0}, kCulled{"Culled", 1};
        // The name is cut to 47 characters.
        state_.ShowStatusText(fmt::format("Writing 3D Metafile Object:\n{:.47}", layer.exportName),
                              StatusMode::OncePerSecond);
        if (options_.writeGroups) WriteBeginGroup();
        {
            // Ends with this block, so that EndGroup stands at the same level as BeginGroup.
            const ScopedValue indented(file_.level, 1);
            // Either the option or the layer's material is enough to show both sides.
            const bool doubleSided = state_.options.doubleSidedFaces || layer.material.doubleSided;
            if (options_.writeBackfacingStyle) out_.Leaf(Object::BackfacingStyle, doubleSided ? kBoth : kCulled);
            writeContents();
        }
        if (options_.writeGroups) out_.Leaf(Object::EndGroup);
    }

    void WriteBeginGroup() {
        if (out_.isText()) return file_.Line("BeginGroup ( DisplayGroup ( ) )");
        // The DisplayGroup lies inside, so the size of BeginGroup becomes 8: the type and the zero
        // size of the empty inner object.
        const auto group = out_.Open(Object::BeginGroup);
        out_.Leaf(Object::DisplayGroup);
    }

    void WriteTableOfContents() {
        // The label that the header's `tableofcontents0>` refers to.
        file_.Line("tableofcontents0:");
        const auto table = out_.Open(Object::TableOfContents);
        file_.Line("tableofcontents1> # next TOC");
        // One more than the highest number in use: three textures give 4.
        file_.Line("{} # reference seed", textureCount_ + 1);
        file_.Line("-1 # typeSeed");
        file_.Line("1 # tocEntryType");
        file_.Line("16 # tocEntrySize");
        file_.Line("{} # nEntries", textureCount_);
        for (int number = 1; number <= textureCount_; ++number) {
            // Entry 2 reads `2 textureshader2>` and so points to the label that
            // `WriteTextureShader` puts before the second texture. Without textures the table has
            // no entries.
            file_.Line("{0} textureshader{0}>", number);
            file_.Line("TextureShader");
        }
    }

    TTsrnBase& state_;
    MetafileOptions& options_;
    ObjectOutput& out_;
    OutputFile& file_;
    int textureCount_ = 0;
};

}  // namespace

// A new `FileWriter` for each call starts the texture numbers at 1 again.
void WriteModel(TTsrnBase& state, ObjectOutput& out) {
    FileWriter(state, out).Write();
}

}  // namespace tsrn::metafile
