// The frame of a Maya ASCII scene: its header, and the transforms that hold the shapes.
#include <algorithm>
#include <unordered_set>

#include "core/avatar_tags.h"
#include "core/axes.h"
#include "core/date_text.h"
#include "core/export_names.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/maya/ma_scene.h"
#include "formats/maya/maya_engine.h"
#include "io/escape.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/nested_layers.h"
#include "processing/writing/cloud_color_layers.h"

namespace tsrn::maya {
namespace {

// The option's number is an index into this list, so the order matters; the same holds for the two
// lists below.
constexpr std::string_view kLinearUnits[] = {"millimeter", "centimeter", "meter", "kilometer",
                                             "inch",       "foot",       "yard",  "mile"};
constexpr std::string_view kAngularUnits[] = {"degree", "radian"};
constexpr std::string_view kTimeUnits[] = {"hour", "min",  "sec",  "millisec", "game", "film",
                                           "pal",  "ntsc", "show", "palf",     "ntscf"};

/// The nodes that every scene has.
constexpr std::string_view kFixedNodes[] = {
    // Those that the file mentions
    "lightLinker1", "layerManager", "defaultLayer", "time1", "renderPartition", "renderGlobalsList1",
    "defaultShaderList1", "postProcessList1", "lightList1", "initialShadingGroup", "initialParticleSE",
    "hyperGraphLayout", "defaultLightSet",
    // Those that Maya makes by itself
    "persp", "perspShape", "top", "topShape", "front", "frontShape", "side", "sideShape", "lambert1", "particleCloud1",
    "shaderGlow1", "initialMaterialInfo", "defaultObjectSet", "renderLayerManager", "defaultRenderLayer",
    "defaultRenderGlobals", "defaultRenderQuality", "defaultResolution", "defaultTextureList1",
    "defaultRenderUtilityList1"};

bool HasTexture(const tag_LAYER_DATA& layer) {
    return !layer.material.texture.empty();
}

// Like `HasTexture`, a condition in `kNodeForms`: the suffix is taken into account only for layers
// that have such a node.
bool HasCloud(const tag_LAYER_DATA& layer) {
    return std::ranges::any_of(layer.records(), &Geometry::IsCloud);
}

/// The nodes that a layer has beside its transform.
constexpr NameForm kNodeForms[] = {{"", "_Shape"},        {"", "_particleShape", HasCloud},
                                   {"", "_ShadeEngine"},  {"", "_Material"},
                                   {"", "_MaterialInfo"}, {"", "_File", HasTexture}};

/// Connections go by name, so no two nodes may share one. A `nested` scene has a transform for every layer.
void NameNodes(LayerList& layers, bool nested) {
    // Makes the layers' names differ from each other. The second step below covers the names
    // derived from them: a layer "box" has a mesh node "box_Shape", which another layer could be
    // called.
    MakeUniqueExportNames(layers, {.startWithLetter = true, .noDashes = true, .noDollars = true});
    std::vector<tag_LAYER_DATA*> named;
    if (nested) {
        for (tag_LAYER_DATA& layer : layers) named.push_back(&layer);
    } else {
        // In a flat scene only the layers that are written have nodes, so the others need not take
        // part.
        for (tag_LAYER_DATA& layer : layers.Outputs()) named.push_back(&layer);
    }
    AvoidNameClashes(std::move(named), kNodeForms, kFixedNodes);
}

/// A number that names no unit gives the default one.
std::string_view UnitName(std::span<const std::string_view> names, const MayaOptions& options,
                          int MayaOptions::* unit) {
    // With eight linear units, 7 is "mile", while 8 and -1 fall back to the default of a fresh
    // `MayaOptions`.
    const bool known = options.*unit >= 0 && options.*unit < std::ssize(names);
    return names[known ? options.*unit : MayaOptions{}.*unit];
}

// Gives lower case with the first letter raised, and a leading '_' where the name is empty or
// starts with neither a letter nor '_'. "My-Scene" becomes "My_scene", and "2cars" becomes
// "_2Cars".
std::string MakeSceneName(std::string_view baseName) {
    std::string name = ToLower(WithoutQuotes(baseName));
    if (name.empty() || (!IsLetter(name[0]) && name[0] != '_')) name.insert(0, 1, '_');
    if (const auto letter = std::ranges::find_if(name, IsLetter); letter != name.end()) *letter = ToUpper(*letter);
    std::ranges::replace(name, '-', '_');
    return name;
}

/// Maya renames a node whose name has other characters than letters, digits and '_', and its children then miss their
/// parent. It also refuses a parent's name that two nodes have. No export name ends in '_'.
std::string MakeRootName(std::string name, const LayerList& layers) {
    // Spaces and other characters survive in the scene name, which only appears in comments, but
    // not here: "My_scene 2" becomes "My_scene_2".
    std::ranges::replace_if(name, [](char c) { return !IsLetter(c) && !IsDigit(c); }, '_');
    return IsExportName(layers, name) ? name + '_' : name;
}

// The first node of the layer tree decides: it must be a layer that is written and carries the
// root tag, and the avatar option must be on.
bool IsWrittenAsAvatar(const TTsrnBase& state) {
    const LayerTreeNode* top = state.model().layerTree.first();
    const tag_LAYER_DATA* root = top ? top->layer() : nullptr;
    return state.options.avatarOption && root && root->output && root->material.avatarTag == kAvatarRootTag;
}

// Decides between nested and flat. A landscape or an empty tree is always flat; otherwise an
// avatar is nested even when the hierarchy option is off.
bool FollowsLayerTree(const TTsrnBase& state) {
    const tag_OBJECT_DATA& model = state.model();
    if (model.hasLandscape || model.layerTree.empty()) return false;
    return state.options.writeHierarchyGroups || IsWrittenAsAvatar(state);
}

// Writes the parts in the order in which Maya needs them: header, root, transforms with their
// shapes, then the shading network that connects them by name. The layers' names must be final
// before it is made, as `rootName_` is checked against them.
class MaWriter {
public:
    explicit MaWriter(const MaScene& scene)
        : scene_(scene),
          state_(scene.state),
          out_(scene.out),
          sceneName_(MakeSceneName(PathBaseName(scene.path))),
          rootName_(MakeRootName(sceneName_, state_.model().layers)) {}

    void Write() {
        // Kept on one line because it ends up in `//` comments, where a line break would turn the
        // rest into commands.
        const std::string fileName = sceneName_ + OnOneLine(PathExtension(scene_.path));
        WriteHeader(fileName);
        // Has to come before the transforms that name it as their parent.
        if (HasRoot()) out_.Line("createNode transform -n \"{}\";", rootName_);
        scene_.nested ? WriteLayerTree() : WriteLayers();
        WriteShadingNetwork(scene_);
        out_.Line("// End of {}", fileName);
    }

private:
    /// In a scene of one layer no transform has a parent.
    bool HasRoot() const { return scene_.layerCount() > 1; }

    void WriteHeader(std::string_view fileName) {
        // The version stands between quotes in the requires line, so it may not contain any
        // itself.
        const std::string version = WithoutQuotes(state_.options.mayaVersion);
        const MayaOptions& units = state_.options.maya;
        out_.Line("//Maya ASCII {} scene", version);
        out_.Line("//Name: {}", fileName);
        out_.Line("//Last modified: {}", FormatCurrentDateTime());
        out_.Line("requires maya \"{}\";", version);
        out_.Line("currentUnit -l {} -a {} -t {};", UnitName(kLinearUnits, units, &MayaOptions::linearUnit),
                  UnitName(kAngularUnits, units, &MayaOptions::angularUnit),
                  UnitName(kTimeUnits, units, &MayaOptions::timeUnit));
    }

    void WriteTransform(const tag_LAYER_DATA& layer, std::string_view parentName) {
        if (HasRoot()) {
            out_.Line("createNode transform -n \"{}\" -p \"{}\";", layer.exportName, parentName);
        } else {
            out_.Line("createNode transform -n \"{}\";", layer.exportName);
        }
    }

    void WriteShapes(const OutputLayer& layer) {
        // After a failure no more shapes are written; an abort by the user is looked for after
        // each layer.
        if (state_.Failed()) return;
        if (scene_.HasMesh(layer)) WriteMeshNode(scene_, layer);
        if (scene_.HasParticles(layer)) WriteParticleNode(scene_, layer);
        state_.CheckForUserAbort();
    }

    void WriteLayers() {
        for (const OutputLayer* layer : scene_.layers) {
            WriteTransform(layer->layer, rootName_);
            WriteShapes(*layer);
        }
    }

    /// A layer that is not written still gets its transform; a group gets none.
    void WriteLayerTree() {
        // For an avatar, places are counted from the origin of its hierarchy; otherwise, or if it
        // has none, from zero.
        const Vec3 origin = IsWrittenAsAvatar(state_) ? HierarchyOrigin(state_).value_or(Vec3{}) : Vec3{};
        // A stack of the layers above the current node, with the root at the bottom. Groups
        // neither push nor pop, so their children go below the nearest layer above. It holds
        // views, so the names may not change during the walk.
        std::vector<std::string_view> parentNames{rootName_};
        const auto enter = [&](const NestedLayer& node) {
            if (!node.layer) return;
            // Without a root no transform has a parent, so each is placed from the top.
            WriteNestedLayer(*node.layer, parentNames.back(), HasRoot() ? node.offset : node.layer->pivot - origin);
            parentNames.push_back(node.layer->exportName);
        };
        const auto leave = [&](const NestedLayer& node) {
            // Must mirror the test in `enter`, or later layers would get the wrong parent.
            if (node.layer) parentNames.pop_back();
        };
        WalkNestedLayers(state_, origin, enter, leave, {.placesUnwritten = true});
    }

    void WriteNestedLayer(const tag_LAYER_DATA& layer, std::string_view parentName, const Vec3& offset) {
        const NumberFormat coord = state_.SetCoordFormat();
        const auto [x, y, z] = FromModelAxes(offset * state_.outputScale, AxisOrder::XzMinusY);
        WriteTransform(layer, parentName);
        // Must stand between the transform and its shapes: setAttr applies to the node created
        // last, and a shape would take the position instead.
        out_.LineAt(1, "setAttr \".t\" -type \"double3\" {} {} {};", coord(x), coord(y), coord(z));
        // A layer that is not in the lists ends with its transform, which still holds the layers
        // below it.
        if (const OutputLayer* output = scene_.lists.Find(layer)) WriteShapes(*output);
    }

    const MaScene& scene_;
    TTsrnBase& state_;
    OutputFile& out_;
    const std::string sceneName_;
    const std::string rootName_;
};

void WriteSceneFile(TTsrnBase& state, const std::string& path, const MeshLists& lists, const LandscapeOutput* grid,
                    std::vector<const OutputLayer*> layers) {
    // With nothing to write, no file is opened.
    if (layers.empty()) return;
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    state.ShowStatusText("Writing Maya MA File");
    out->layout = {.lineEnd = "\r\n", .indent = "\t"};
    // Has to precede `MaWriter`, which picks the root's name by comparing it with these. The
    // nested flag is worked out in the same way for both, so that each layer with a transform has
    // had its name checked.
    NameNodes(state.model().layers, FollowsLayerTree(state));

    const MaScene scene{state, *out, path, lists, grid, std::move(layers), FollowsLayerTree(state)};
    MaWriter(scene).Write();
    out->Close();
    state.ClearStatusText();
}

}  // namespace

bool MaScene::HasUvs(const OutputLayer& layer) const {
    // A landscape answers for itself; for other models both the option and the layer's own
    // coordinates are needed.
    return grid ? grid->textured() : state.options.writeTextures && layer.layer.hasUV;
}

}  // namespace tsrn::maya

namespace tsrn {

void TRwmaya::WriteMa(const std::string& path) {
    CloudColorLayers colorLayers(state());
    // Comes before the lists are built, so that they see the clouds already divided.
    colorLayers.SplitCloudsByColor();
    // The reversed corner order is also the one in which `EdgeLoops` looks for sides, and the two
    // must stay alike.
    MeshLists lists(state(), model().dxfDataList,
                    {.axes = AxisOrder::XzMinusY,
                     .corners = CornerOrder::Reversed,
                     .quads = QuadMode::Quads,
                     .cornerValues = {.uvs = true, .normals = true}});

    if (model().hasLandscape) {
        const std::optional<LandscapeOutput> grid = state().BeginLandscapeOutput();
        if (!grid) return;
        // Stands in for the list of layers. It has no records, and the shapes come from `grid`,
        // which must live until the write returns.
        const OutputLayer terrain{grid->layer()};
        return maya::WriteSceneFile(state(), path, lists, &*grid, {&terrain});
    }

    // Runs before the mesh writer counts and lists the texture coordinates.
    lists.WeldVerticesUv();
    std::vector<const OutputLayer*> layers;
    for (const OutputLayer& layer : lists.layers()) {
        // Empty layers are left out here, so that the layer count, which decides whether there is
        // a root, covers only those with a shape. The pointers lead into `lists`, which must not
        // change until the file is written.
        if (!layer.meshes.empty() || !layer.clouds.empty()) layers.push_back(&layer);
    }
    maya::WriteSceneFile(state(), path, lists, nullptr, std::move(layers));
}

}  // namespace tsrn
