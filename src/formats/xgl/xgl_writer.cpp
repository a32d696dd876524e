/*
 * Writes the model as XGL text, or as the same text deflated for ZGL. TRwxgl::Write splits clouds
 * by colour, collects the layers, sets up the file and hands over to XglWriter, which puts
 * lighting, background, textures and objects into one WORLD. Textures go out before the objects
 * because the mesh writer needs the ids they were given. The meshes come from lists built over the
 * combined records if there are any, and over the model's own otherwise.
 */
#include <algorithm>
#include <vector>

#include "core/axes.h"
#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/xgl/xgl_engine.h"
#include "formats/xgl/xgl_mesh_writer.h"
#include "formats/xgl/xgl_pixels.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/nested_layers.h"
#include "io/output_file.h"
#include "io/textures/texture_list.h"
#include "processing/image_identity.h"
#include "processing/writing/cloud_color_layers.h"

namespace tsrn {
namespace {

// Keeps references to the grid and to the combined records, so both have to outlive it. The
// initializer of lists_ reads state_, combined_ and model_, which therefore must stay declared
// before it.
class XglWriter {
public:
    XglWriter(TTsrnBase& state, OutputFile& out, std::vector<OutputLayer> sources,
              const std::optional<LandscapeOutput>& grid, RecordList& combined)
        : state_(state), out_(out), sources_(std::move(sources)), grid_(grid), combined_(combined) {}

    void Write(const std::string& path) {
        if (!model_.textures.empty()) lists_.WeldVerticesUv();
        lists_.BuildVNormalLists();
        out_.Enclose("<WORLD>", "</WORLD>", [&] {
            WriteLighting();
            WriteBackground();
            // The argument is evaluated before the constructor runs, so the TEXTURE elements are
            // already in the file when the first object is written.
            XglMeshWriter meshes(state_, out_, lists_, WriteTextures());
            WriteObjects(meshes, path);
        });
    }

private:
    void WriteLighting() {
        const ViewLights& lights = state_.lights;
        out_.Enclose("<LIGHTING>", "</LIGHTING>", [&] {
            WriteXglColor(out_, "AMBIENT", color_, lights.globalAmbient);
            // Of the directional lights the first enabled one is written. Without one, the return
            // leaves just the inner function, and the LIGHTING element keeps its ambient colour.
            const auto light = std::ranges::find_if(lights.directional, &DirectionalLight::enabled);
            if (light == lights.directional.end()) return;
            out_.Enclose("<DIRECTIONALLIGHT>", "</DIRECTIONALLIGHT>", [&] {
                WriteXglTriple(out_, "DIRECTION", coord_, ToVec3(light->direction));
                WriteXglColor(out_, "DIFFUSE", color_, light->diffuse);
                WriteXglColor(out_, "SPECULAR", color_, light->specular);
            });
        });
    }

    void WriteBackground() {
        out_.Enclose("<BACKGROUND>", "</BACKGROUND>",
                     [&] { WriteXglColor(out_, "BACKCOLOR", color_, ToRgb(state_.colorMap[kColorBackground])); });
    }

    /// An image that cannot be loaded gets no id.
    XglTextureIds WriteTextures() {
        std::vector<std::string> wanted;
        // The landscape's texture comes first and is not tested against options_.writeTextures
        // here, as those of the layers are.
        if (grid_ && grid_->textured()) wanted.push_back(grid_->layer().material.texture.Path());
        for (const OutputLayer& source : sources_) {
            const ImageFile& texture = source.layer.material.texture;
            if (options_.writeTextures && source.layer.hasUV && !texture.empty()) wanted.push_back(texture.Path());
        }
        XglTextureIds ids;
        for (const std::string& path : ListedTexturePaths(model_, wanted)) {
            TMy_Bitmap bitmap;
            if (!state_.LoadTextureImage(path, bitmap)) continue;
            // Ids count the images written so far, so they have no holes: if the second of three
            // images fails to load, the others get 0 and 1.
            const int id = static_cast<int>(ids.size());
            ids.emplace(ImageKey(path), id);
            WriteTexture(bitmap, id);
        }
        return ids;
    }

    void WriteTexture(TMy_Bitmap& bitmap, int id) {
        // A 32-bit bitmap keeps its alpha; other formats are converted to 24 bits first, so that
        // the element name agrees with the pixels that follow.
        const bool hasAlpha = bitmap.PixelFormat() == BitmapFormat::pf32bit;
        if (!hasAlpha) bitmap.SetPixelFormat(BitmapFormat::pf24bit);
        const std::string_view element = hasAlpha ? "TEXTURERGBA" : "TEXTURERGB";
        out_.OpenBlock("<TEXTURE ID=\"{}\">", id);
        out_.Indent(out_.level);
        out_.Print(R"(<{} WIDTH="{}" HEIGHT="{}">)", element, bitmap.Width(), bitmap.Height());
        WriteXglPixels(out_, bitmap);
        out_.Print("</{}>", element);
        out_.EndLine();
        out_.PutLine(options_.view.textureReplace ? "<REPLACE></REPLACE>" : "<MODULATE></MODULATE>");
        out_.Line("<REPEAT></REPEAT>");
        out_.CloseBlock("</TEXTURE>");
    }

    void WriteObjects(XglMeshWriter& meshes, const std::string& path) {
        // The order of the tests matters: a landscape wins over combined records, and these over
        // the layer tree. The flat list of layers is what remains, also when there is a tree but
        // no origin for it.
        if (grid_) return out_.Enclose("<OBJECT>", "</OBJECT>", [&] { meshes.WriteLandscapeMesh(*grid_); });
        if (!combined_.empty()) {
            return WriteObject(MakeExportName(SanitizeName(PathBaseName(path)), {}),
                               [&] { meshes.WriteCombinedMesh(lists_.layers().front(), sources_); });
        }
        const std::optional<Vec3> base = HierarchyOrigin(state_);
        if (base && !model_.layerTree.empty()) {
            return out_.Enclose("<OBJECT>", "</OBJECT>", [&] { WriteLayerTree(meshes, *base); });
        }
        lists_.ForEachLayer([&](const OutputLayer& layer) { WriteLayerObject(meshes, layer.layer); });
    }

    template <class WriteMesh>
    void WriteObject(std::string_view name, WriteMesh writeMesh) {
        out_.Enclose("<OBJECT>", "</OBJECT>", [&] {
            out_.Line("<NAME>{}</NAME>", name);
            writeMesh();
        });
    }

    void WriteLayerObject(XglMeshWriter& meshes, const tag_LAYER_DATA& layer) {
        WriteObject(layer.exportName, [&] { meshes.WriteLayerMesh(layer); });
    }

    // A written node becomes an OBJECT that holds its TRANSFORM, an inner OBJECT with its name and
    // mesh, and, if it has children, another one around them, so that they lie within the parent's
    // transform. The level rises for a node that is not written too, so leave has to undo the
    // steps of enter in exactly the reverse order.
    void WriteLayerTree(XglMeshWriter& meshes, const Vec3& base) {
        const auto enter = [&](const NestedLayer& node) {
            if (node.isWritten) out_.Line("<OBJECT>");
            ++out_.level;
            if (node.isWritten) {
                WriteTransform(node.offset);
                WriteLayerObject(meshes, *node.layer);
            }
            if (node.hasChildren) out_.OpenBlock("<OBJECT>");
        };
        const auto leave = [&](const NestedLayer& node) {
            if (node.hasChildren) out_.CloseBlock("</OBJECT>");
            --out_.level;
            if (node.isWritten) out_.Line("</OBJECT>");
        };
        WalkNestedLayers(state_, base, enter, leave);
    }

    void WriteTransform(const Vec3& offset) {
        out_.Enclose("<TRANSFORM>", "</TRANSFORM>", [&] {
            // Both directions are fixed, so the transform of a node moves it but does not turn it.
            out_.Line("<FORWARD>0,0,1</FORWARD>");
            out_.Line("<UP>0,1,0</UP>");
            WriteXglTriple(out_, "POSITION", coord_, FromModelAxes(offset * state_.outputScale, AxisOrder::XzMinusY));
        });
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const std::vector<OutputLayer> sources_;  ///< The layers that have something to write, before they are combined.
    const std::optional<LandscapeOutput>& grid_;
    RecordList& combined_;
    tag_OBJECT_DATA& model_ = state_.model();
    const Options& options_ = state_.options;
    const NumberFormat coord_ = state_.SetCoordFormat();
    const NumberFormat color_ = state_.SetColorFormat();
    MeshLists lists_{state_,
                     combined_.empty() ? model_.dxfDataList : combined_,
                     {.axes = AxisOrder::XzMinusY, .corners = CornerOrder::Reversed, .uvOrigin = UvOrigin::Top}};
};

}  // namespace

void TRwxgl::Write(const std::string& path) {
    // The clouds have to be split before CollectOutputLayers runs, so that it sees the layers that
    // result.
    CloudColorLayers colorLayers(state());
    colorLayers.SplitCloudsByColor();
    std::vector<OutputLayer> layers = CollectOutputLayers(state(), model().dxfDataList);
    if (layers.empty() && !model().hasLandscape) return;

    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    const bool compressed = state().outputFormat == OutputFormat::Zgl;
    // Starts before the first output, so that the whole text is compressed.
    if (compressed) out->BeginDeflate();
    out->layout.lineEnd = OutputFile::Layout{}.lineEnd;
    // Overrides the line end set just above: the text then has neither line breaks nor indents.
    if (state().options.xglSingleLine) out->layout = {.lineEnd = "", .indent = ""};
    state().ShowStatusText(compressed ? "Writing ZGL File" : "Writing XGL File");
    MakeUniqueExportNames(model().layers);
    // Stays empty without a landscape, and WriteObjects then goes on to the records and layers.
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    RecordList combined = CombineIfAsked(state());
    XglWriter(state(), *out, std::move(layers), grid, combined).Write(path);
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
