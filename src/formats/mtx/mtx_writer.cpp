/*
 * Writes an XML scene and the OBJ files that it refers to. The constructor picks the layers and
 * decides once whether instances are nested; the instances and the object origins follow from that
 * choice. WriteScene emits the camera, the instances with their transform and material, and then
 * the elements that tie instances to object files. That tie is by name, so the export names must
 * be made unique before the scene is written.
 */
#include "formats/mtx/mtx_writer.h"

#include "core/angles.h"
#include "core/date_text.h"
#include "core/export_names.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/obj/obj_writer.h"
#include "io/escape.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/mesh_lists.h"
#include "io/mesh/nested_layers.h"
#include "io/output_file.h"
#include "io/source_files.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

class MtxWriter {
public:
    MtxWriter(TTsrnBase& state, const std::string& path)
        : state_(state), model_(state.model()), options_(state.options), path_(path), baseName_(PathBaseName(path)) {
        for (tag_LAYER_DATA& layer : model_.layers.Outputs()) {
            // With a landscape, its layer is the one that is kept, and other output layers are
            // left out.
            if (!model_.hasLandscape || &layer == state.LandscapeLayer()) layers_.push_back(&layer);
        }
        const bool canNest = layers_.size() > 1 && !options_.combineLayers && !model_.layerTree.empty();
        // Nesting needs several separate layers and a layer tree. HierarchyOrigin may still return
        // nothing, and then the instances stay flat and share the model's output origin.
        const std::optional<Vec3> top = canNest ? HierarchyOrigin(state) : std::nullopt;
        hierarchy_ = top.has_value();
        origin_ = top.value_or(model_.outputOrigin);
    }

    void Write() {
        // Checked before the file is opened, so a model without layers leaves no empty scene
        // behind.
        if (layers_.empty()) return;
        out_ = state_.OpenFileForWrite(path_);
        if (!out_) return;
        state_.ShowStatusText("Writing MTX File");
        if (!options_.noIndent) out_->layout.indent = "\t";
        // Comes before WriteScene and ObjectFiles, as both build names from exportName and must
        // arrive at the same ones.
        MakeUniqueExportNames(model_.layers, {.startWithLetter = true});

        WriteScene();
        WriteMtxObjects(state_, ObjectFiles());
        out_->Close();
        state_.ClearStatusText();
    }

private:
    bool IsOneObject() const { return !model_.hasLandscape && (layers_.size() == 1 || options_.combineLayers); }

    // With the base name "house" and the layer "Roof" this gives "house-Roof", plain "house" for a
    // single object, and "Roof" for a landscape.
    std::string MakeInstanceName(const tag_LAYER_DATA& layer) const {
        if (model_.hasLandscape) return layer.exportName;
        return IsOneObject() ? baseName_ : baseName_ + '-' + layer.exportName;
    }

    std::string ObjectPath(const tag_LAYER_DATA& layer) const {
        return sources_.SideFilePath(fmt::format("{}{}.obj", PathFolder(path_), MakeInstanceName(layer)), path_);
    }

    std::vector<MtxObject> ObjectFiles() const {
        std::vector<MtxObject> objects;
        for (const tag_LAYER_DATA* layer : layers_) {
            objects.push_back({.path = ObjectPath(*layer),
                               .layer = IsOneObject() ? nullptr : layer,
                               .origin = hierarchy_ ? layer->pivot : origin_});
            // A single object has one path whatever the layer, so further entries would name the
            // same file again.
            if (IsOneObject()) break;
        }
        return objects;
    }

    /// The layers that a scene without hierarchy has an instance for.
    std::vector<const tag_LAYER_DATA*> LayersWithContent() const {
        if (model_.hasLandscape) return layers_;
        std::vector<const tag_LAYER_DATA*> layers;
        for (const OutputLayer& layer : CollectOutputLayers(state_, model_.dxfDataList)) {
            // Layers without faces or lines get no instance. When layers are combined, the first
            // one with content is kept, and its material describes the whole object.
            if (layer.HasFacesOrLines() && (layers.empty() || !options_.combineLayers)) layers.push_back(&layer.layer);
        }
        return layers;
    }

    void WriteScene() {
        out_->Line("<?xml version=\"1.0\"?>");
        out_->Line("<!-- Viewpoint Experience Technology scene description file. -->");
        out_->Line("<!-- Created: {} -->", FormatCurrentDateTime());
        out_->Line("<!-- Creator: {} -->", EscapeXmlComment(options_.producedBy));
        out_->Line("<!-- Author: {} -->", options_.defaultObjectName);
        out_->EndLine();
        out_->OpenBlock("<MTSScene Version=\"3\" >");
        out_->Line(R"(<MTSSceneParms RenderMode="LightTexture"  BlendShadow="1"  EdgeBias="1" />)");
        WriteCamera();

        const std::vector<const tag_LAYER_DATA*> layers = LayersWithContent();
        if (hierarchy_) {
            WriteInstanceTree();
        } else {
            for (const tag_LAYER_DATA* layer : layers) {
                OpenInstance(layer);
                WriteInstance(*layer, {});
                out_->CloseBlock("</MTSInstance>");
            }
        }
        // These follow the instances because they refer to them by name.
        for (const tag_LAYER_DATA* layer : layers) WriteTimeElement(*layer);
        out_->CloseBlock("</MTSScene>");
    }

    void WriteCamera() {
        constexpr double kOrbitPerExtent = 1.5;
        const Vec3 size = state_.OutputSize();
        // The largest extent sets the distance: a size of 20 by 10 by 4 gives 30.
        out_->OpenBlock("<MTSCamera OrbitDist=\"{}\" >", coord_(kOrbitPerExtent * std::max({size.x, size.y, size.z})));
        // Taken relative to the origin, as the objects are in a flat scene.
        WritePoint("Pivot", model_.center - origin_);
        out_->Line(R"(<ViewLocation x="0"  y="0"  z="4" />)");
        out_->CloseBlock("</MTSCamera>");
    }

    // Takes model coordinates, scales them and swaps y and z. At scale 2 the point 1, 2, 3 is
    // written as x 2, y 6, z 4.
    void WritePoint(std::string_view element, Vec3 point) {
        point *= state_.outputScale;
        out_->Line(R"(<{} x="{}"  y="{}"  z="{}" />)", element, coord_(point.x), coord_(point.z), coord_(point.y));
    }

    // A null layer gives an instance with an empty name.
    void OpenInstance(const tag_LAYER_DATA* layer) {
        out_->OpenBlock("<MTSInstance Name=\"{}\" >", layer ? EscapeXml(MakeInstanceName(*layer)) : "");
    }

    void WriteInstanceTree() {
        // A node that is not written still opens its instance, so the nodes below it keep their
        // place in the tree. It gets no transform, geometry or material.
        const auto enter = [&](const NestedLayer& node) {
            OpenInstance(node.layer);
            if (node.isWritten) WriteInstance(*node.layer, node.offset);
        };
        WalkNestedLayers(state_, origin_, enter, [&](const NestedLayer&) { out_->CloseBlock("</MTSInstance>"); });
    }

    void WriteInstance(const tag_LAYER_DATA& layer, const Vec3& offset) {
        const tag_MATERIAL& material = layer.material;
        const std::string name = EscapeXml(MakeInstanceName(layer));
        out_->OpenBlock("<Transform>");
        out_->Line(R"(<Scale x="1"  y="1"  z="1" />)");
        WritePoint("Position", offset);
        out_->CloseBlock("</Transform>");

        // Either the option or the material's own flag is enough to keep back faces visible.
        const bool culled = !options_.doubleSidedFaces && !material.doubleSided;
        // The crease angle is converted from radians to degrees and held between zero and a half
        // turn.
        out_->Line(R"(<MTSGeometry Name="Geo_{}"  BackFaceDir="0"  BackFaceCull="{:d}"  CreaseAngle="{}" />)", name,
                   culled, color_(std::clamp(ToDegrees(CreaseAngle(layer, material.smoothingAngle)), 0.0, kHalfTurn)));

        out_->OpenBlock(R"(<MTSMaterial ID="0"  RenderMode="LightTexture" >)");
        // A texture needs texture coordinates on the layer; a landscape is exempt from that test.
        if (!material.texture.empty() && (layer.hasUV || model_.hasLandscape)) {
            out_->Line(
                R"(<MTSTextureMap Type="Diffuse"  Name="{}_Txt_0"  Filter="0"  Mip="0"  MipBias="1"  HasAlpha="0" />)",
                name);
        }
        const auto [red, green, blue] = material.diffuseColor;
        out_->Line(R"(<MTSColor Type="Diffuse"  r="{}"  g="{}"  b="{}" />)", color_(red), color_(green), color_(blue));
        out_->CloseBlock("</MTSMaterial>");
    }

    void WriteTimeElement(const tag_LAYER_DATA& layer) {
        const std::string name = EscapeXml(MakeInstanceName(layer));
        // Just the file name is written, without the folder that ObjectPath includes.
        out_->OpenBlock(R"(<MTSTimeElem Type="ObjectLoader"  On="1"  Path="{}" >)",
                        EscapeXml(PathFileName(ObjectPath(layer))));
        // Must repeat the name that OpenInstance wrote, so both use MakeInstanceName and
        // EscapeXml.
        out_->Line(R"(<Target Name="MTSInstance.{}" />)", name);
        out_->CloseBlock("</MTSTimeElem>");
    }

    // Members are initialised in this order, and sources_, coord_ and color_ use state_, so it
    // must stay ahead of them.
    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    const Options& options_;
    const std::string& path_;
    const std::string baseName_;
    const SourceFiles sources_{state_};
    const NumberFormat coord_ = state_.SetCoordFormat();
    const NumberFormat color_ = state_.SetColorFormat();
    std::vector<const tag_LAYER_DATA*> layers_;
    bool hierarchy_;  ///< Instances are nested, and each object lies about its layer's pivot.
    Vec3 origin_;
    std::unique_ptr<OutputFile> out_;
};

}  // namespace

void TRwmtx::Write(const std::string& path) {
    MtxWriter(state(), path).Write();
}

}  // namespace tsrn
