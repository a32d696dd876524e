/*
 * Writes the model as a COLLADA document. WriteDaeDocument settles the export names first and then
 * picks one of three forms: a landscape, a single geometry that combines all layers, or one
 * geometry for each layer. All three end in WriteDocument, which puts the asset, the appearance,
 * the geometries and the scene in order, with the varying parts passed in as callbacks. The parts
 * refer to each other by ids formed from the same names, so names have to be final before the
 * first line is written.
 */
#include "formats/collada/dae_writer.h"

#include "core/date_text.h"
#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/collada/dae_effect_writer.h"
#include "formats/collada/dae_geometry_writer.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/nested_layers.h"
#include "io/mesh/whole_model_steps.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

/// An id is an XML name.
constexpr ExportNameRules kIdRules{.startWithLetter = true, .noDollars = true};
constexpr std::string_view kSceneId = "DefaultScene";

bool MayHaveUvs(const tag_LAYER_DATA& layer) {
    return layer.hasUV || !layer.material.texture.empty();
}

bool HasImage(const tag_LAYER_DATA& layer) {
    return !layer.material.texture.empty();
}

/// The ids that a layer has beside that of its geometry.
constexpr NameForm kIdForms[] = {{"S_", ""},
                                 {"Material_", ""},
                                 {"Effect_", ""},
                                 {"Image_", "", HasImage},
                                 {"", "-vertices"},
                                 {"", "-positions"},
                                 {"", "-positions-array"},
                                 {"", "-normals"},
                                 {"", "-normals-array"},
                                 {"", "-uvs", MayHaveUvs},
                                 {"", "-uvs-array", MayHaveUvs}};

void MakeIdsUnique(LayerList& layers) {
    // Only the layers for output are compared, along with the id of the scene. A layer "box" has
    // the id "box-positions" too, which would clash with a layer of that name.
    std::vector<tag_LAYER_DATA*> written;
    for (tag_LAYER_DATA& layer : layers.Outputs()) written.push_back(&layer);
    AvoidNameClashes(std::move(written), kIdForms, {&kSceneId, 1});
}

/// The id of a geometry that is named after the file. No id of the `surfaces` starts with '_'.
std::string MakeCombinedId(std::string_view modelName, std::span<const DaeSurface> surfaces) {
    const std::string id = MakeExportName(SanitizeName(modelName), kIdRules);
    const auto hasIt = [&](const DaeSurface& surface) {
        return std::ranges::any_of(std::array{"Material_", "Effect_", "Image_"}, [&](const char* prefix) {
            // The '-' on both sides lets only whole parts match. A file "Material_box" and a layer
            // "box-positions" would both lead to "Material_box-positions";
            // "Material_box-positions-" starts with "Material_box-", so the clash is found. A
            // layer "boxes" does no harm.
            return (prefix + surface.name() + '-').starts_with(id + '-');
        });
    };
    // The condition covers both tests, as `||` binds tighter than `?:`. A clash turns
    // "Material_box" into "_Material_box".
    return id == kSceneId || std::ranges::any_of(surfaces, hasIt) ? '_' + id : id;
}

/// The records of the one geometry that is written in place of the layers; empty when they are written one by one.
RecordList CombineLayers(TTsrnBase& state) {
    tag_OBJECT_DATA& model = state.model();
    if (!state.options.combineLayers || model.hasLandscape) return RecordList();
    // Has to run before the loop, which reads the face counts of the layers.
    CountLayersForWrite(state);
    bool anyTextured = false;
    bool anyPlain = false;
    for (const tag_LAYER_DATA& layer : model.layers.Outputs()) {
        // A layer without faces counts as plain, whatever its texture.
        const bool textured = layer.counts.faces > 0 && layer.hasUV && !layer.material.texture.empty();
        (textured ? anyTextured : anyPlain) = true;
    }
    // One geometry could not give texture coordinates to some layers and none to others, so a
    // mixed model is written layer by layer.
    if (state.options.writeTextures && anyTextured && anyPlain) return RecordList();
    return BuildCombinedWriteRecords(state, model.dxfDataList);
}

/// A list of faces has texture coordinates for all or for none.
bool LayerHasTexture(const OutputLayer& layer) {
    // A single mesh without coordinates makes the whole layer go without.
    const auto lacksUvs = [](const OutputRecord& mesh) { return mesh.uvs.empty(); };
    return layer.layer.hasUV && !layer.meshes.empty() && std::ranges::none_of(layer.meshes, lacksUvs);
}

class DocumentWriter {
public:
    DocumentWriter(TTsrnBase& state, OutputFile& out, const DaeTarget& target)
        : state_(state), out_(out), target_(target) {}

    void WriteLandscape(const LandscapeOutput& grid) {
        MakeIdsUnique(model_.layers);
        // Built after the ids have been made unique, as the name may have changed by then.
        const DaeSurface surface{grid.layer(), grid.textured()};
        WriteFlatDocument(grid.layer().exportName, {&surface, 1}, [&] { geometries_.WriteLandscape(grid); });
    }

    void WriteCombined(const MeshLists& lists) {
        // Needs at least one layer in the lists; WriteMeshes comes here only with combined
        // records.
        const OutputLayer& whole = lists.layers().front();
        std::vector<DaeSurface> surfaces;
        for (const OutputLayer& part : CollectOutputLayers(state_, model_.dxfDataList)) {
            // The geometry is one, but each original layer keeps its material. Its texture counts
            // only if the combined geometry has coordinates as well.
            surfaces.push_back({part.layer, part.layer.hasUV && whole.HasUvs()});
        }
        // The geometry is named after the file and not after a layer, so it needs its own test for
        // clashes.
        const std::string name = MakeCombinedId(target_.modelName, surfaces);
        WriteFlatDocument(name, surfaces, [&] { geometries_.WriteCombined(name, lists, whole, surfaces); });
    }

    void WriteLayers(const MeshLists& lists) {
        MakeIdsUnique(model_.layers);
        std::vector<DaeSurface> surfaces;
        for (const OutputLayer& layer : lists.layers()) surfaces.push_back(SurfaceOf(layer));
        const std::optional<Vec3> root = HierarchyRoot();
        const auto writeGeometry = [&](const OutputLayer& layer) {
            // In a hierarchy, a geometry is written relative to the pivot of its layer, and the
            // translation of its node moves it to its place. The old origin returns after each
            // layer; in a flat scene the value does not change at all.
            const ScopedValue origin(model_.outputOrigin, root ? layer.layer.pivot : model_.outputOrigin);
            geometries_.WriteLayer(lists, layer, SurfaceOf(layer));
        };
        const auto writeNodes = [&] {
            // The tree writes a node for each nested layer that is to be written, the flat form
            // one for each surface.
            if (root) return WriteNodeTree(lists, *root);
            for (const DaeSurface& surface : surfaces) WriteNode(surface.name(), {&surface, 1});
        };
        WriteDocument(surfaces, [&] { lists.ForEachLayer(writeGeometry); }, writeNodes);
    }

private:
    using Section = std::function<void()>;

    static DaeSurface SurfaceOf(const OutputLayer& layer) { return {layer.layer, LayerHasTexture(layer)}; }

    /// The point that the top nodes of a hierarchy are placed from; nothing when the scene is flat.
    std::optional<Vec3> HierarchyRoot() const {
        // A KMZ file always gets flat nodes, even if the model has a hierarchy.
        if (target_.container == DaeContainer::Kmz || model_.layerTree.empty()) return std::nullopt;
        return HierarchyOrigin(state_);
    }

    void WriteFlatDocument(const std::string& name, std::span<const DaeSurface> surfaces, const Section& geometry) {
        WriteDocument(surfaces, geometry, [&] { WriteNode(name, surfaces); });
    }

    void WriteDocument(std::span<const DaeSurface> surfaces, const Section& geometries, const Section& nodes) {
        // The callbacks write straight to the file, so they have to run exactly where their
        // section belongs.
        out_.Line(R"(<?xml version="1.0" encoding="utf-8"?>)");
        out_.OpenBlock(R"(<COLLADA xmlns="http://www.collada.org/2005/11/COLLADASchema" version="1.4.1">)");
        WriteAsset();
        WriteDaeAppearance(state_, out_, target_, surfaces);
        out_.Enclose("<library_geometries>", "</library_geometries>", geometries);
        WriteVisualScene(nodes);
        out_.CloseBlock("</COLLADA>");
    }

    void WriteVisualScene(const Section& nodes) {
        out_.OpenBlock("<library_visual_scenes>");
        out_.Enclose(fmt::format(R"(<visual_scene id="{}">)", kSceneId), "</visual_scene>", nodes);
        out_.CloseBlock("</library_visual_scenes>");
        // Must name the scene that was written above, hence the shared constant.
        out_.Enclose("<scene>", "</scene>", [&] { out_.Line(R"(<instance_visual_scene url="#{}"/>)", kSceneId); });
    }

    void WriteAsset() {
        constexpr std::string_view kAxisNames[] = {"X_UP", "Y_UP", "Z_UP"};
        // Taken once, so that both times agree.
        const std::string now = FormatIsoTimeUtc();
        out_.OpenBlock("<asset>");
        out_.Line("<created>{}</created>", now);
        out_.Line("<modified>{}</modified>", now);
        out_.Line(R"(<unit meter="1.0" name="meter" />)");
        // The names have to stay in the order of the enumerators, whose values serve as index.
        out_.Line("<up_axis>{}</up_axis>", kAxisNames[static_cast<int>(upAxis_)]);
        out_.CloseBlock("</asset>");
    }

    void WriteNode(const std::string& name, std::span<const DaeSurface> surfaces) {
        // Nodes have the prefix "S_" because the bare name is already the id of the geometry.
        out_.OpenBlock(R"(<node id="S_{}">)", name);
        WriteInstanceGeometry(name, surfaces);
        out_.CloseBlock("</node>");
    }

    void WriteInstanceGeometry(const std::string& name, std::span<const DaeSurface> surfaces) {
        out_.OpenBlock(R"(<instance_geometry url="#{}">)", name);
        out_.OpenBlock("<bind_material>");
        out_.OpenBlock("<technique_common>");
        for (const DaeSurface& surface : surfaces) WriteInstanceMaterial(surface);
        out_.CloseBlock("</technique_common>");
        out_.CloseBlock("</bind_material>");
        out_.CloseBlock("</instance_geometry>");
    }

    void WriteInstanceMaterial(const DaeSurface& surface) {
        // The symbol equals the id of the material, so faces can name it without a separate table.
        const std::string start =
            fmt::format(R"(<instance_material symbol="Material_{0}" target="#Material_{0}")", surface.name());
        // Without texture coordinates there is no input to bind, so the element is closed at once.
        if (!surface.hasUvs) return out_.Line("{}/>", start);
        out_.OpenBlock("{}>", start);
        out_.Line(R"(<bind_vertex_input semantic="{}-TEX0" input_semantic="TEXCOORD" input_set="0"/>)", surface.name());
        out_.CloseBlock("</instance_material>");
    }

    /// A layer with nothing to write only carries its children.
    void WriteNodeTree(const MeshLists& lists, const Vec3& root) {
        const auto enter = [&](const NestedLayer& node) {
            if (!node.isWritten) return;
            // Scaled and turned to the axes of the file, since the translation is read in the
            // coordinates of the document.
            const auto [x, y, z] = ToDaeAxes(node.offset * state_.outputScale, upAxis_);
            out_.OpenBlock(R"(<node id="S_{}">)", node.layer->exportName);
            out_.Line("<translate>{} {} {}</translate>", coord_(x), coord_(y), coord_(z));
            // The lists may have nothing for this layer; the node is still opened, as its children
            // go inside it.
            if (const OutputLayer* content = lists.Find(*node.layer)) {
                WriteInstanceGeometry(node.layer->exportName, std::array{SurfaceOf(*content)});
            }
        };
        const auto leave = [&](const NestedLayer& node) {
            // Has to test the same as `enter`, or opened and closed blocks would no longer match.
            if (node.isWritten) out_.CloseBlock("</node>");
        };
        WalkNestedLayers(state_, root, enter, leave, {.skipsUnwrittenBranches = true});
    }

    TTsrnBase& state_;
    OutputFile& out_;
    const DaeTarget& target_;
    tag_OBJECT_DATA& model_ = state_.model();
    // KMZ gets Z up regardless of the option.
    const ColladaOptions::UpAxis upAxis_ =
        target_.container == DaeContainer::Kmz ? ColladaOptions::UpAxis::Z : state_.options.collada.upAxis;
    const NumberFormat coord_ = state_.SetCoordFormat();
    // Takes `upAxis_` and therefore has to stay below it, as members are initialised in the order
    // of their declaration.
    DaeGeometryWriter geometries_{state_, out_, upAxis_};
};

void WriteMeshes(TTsrnBase& state, DocumentWriter& writer) {
    // Holds for the whole function, so the combining and the lists both see it. The user's setting
    // returns at the end.
    const ScopedValue noClouds(state.options.writePointRecords, false);
    // An empty list stands for "layer by layer" and is asked for twice below, so it must stay
    // unchanged in between. Declared before `lists`, it also outlives them.
    RecordList combined = CombineLayers(state);
    MeshLists lists(state, combined.empty() ? state.model().dxfDataList : combined,
                    {.quads = QuadMode::Quads, .cornerValues = {.uvs = true, .normals = true}});
    lists.BuildVNormalLists();
    lists.WeldVerticesUv();
    combined.empty() ? writer.WriteLayers(lists) : writer.WriteCombined(lists);
}

}  // namespace

bool HasDaeContent(TTsrnBase& state) {
    tag_OBJECT_DATA& model = state.model();
    // A landscape is content in itself, so the records are not looked at then.
    return model.hasLandscape || !CollectOutputLayers(state, model.dxfDataList, &Geometry::IsCloud).empty();
}

void WriteDaeDocument(TTsrnBase& state, OutputFile& out, const DaeTarget& target) {
    state.ShowStatusText("Writing DAE File");
    // Comes before the writer, because the ids of all sections are built from these names.
    MakeUniqueExportNames(state.model().layers, kIdRules);
    DocumentWriter writer(state, out, target);
    // A landscape takes the place of all other geometry. If its output cannot begin, nothing is
    // written to the file.
    if (!state.model().hasLandscape) {
        WriteMeshes(state, writer);
    } else if (const auto grid = state.BeginLandscapeOutput()) {
        writer.WriteLandscape(*grid);
    }
    state.ClearStatusText();
}

}  // namespace tsrn
