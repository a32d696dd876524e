/*
 * Plans the items of a MODO scene from the layers of a WritePlan. ScenePlanner adds items to an
 * ItemGraph, which gives back handles, and joins them by links; the result holds them in file
 * order together with the image paths that they view. The steps share the handles of the meshes,
 * the groups and the render item and a running index for the item list, so their order in Plan
 * matters: meshes come before what links to them, and groups before the stage and the shader tree.
 */
#include "formats/lightwave/modo/scene_items.h"

#include <algorithm>

#include "core/angles.h"
#include "core/axes.h"
#include "core/state.h"
#include "formats/lightwave/image_paths.h"
#include "formats/lightwave/modo/item_graph.h"

namespace tsrn::lightwave {
namespace {

constexpr SceneItem::Tag kLockedTag{FourCc("LOCK"), "locked"};
constexpr SceneItem::Link kOpenTransformLink{"xfrmCore", -1, -2};
constexpr int kNoUniqueIndex = -1;

Vec3f ColorValue(const Rgb& color) {
    return {color.r, color.g, color.b};
}

/// Gives a colour as its largest component and the colour at full strength. Black leaves the defaults.
void SplitColorAmount(const Rgb& color, std::string_view amountChannel, std::string_view colorChannel,
                      SceneItem& item) {
    // Anything below this counts as black, which also keeps the division further down away from
    // zero. A colour of 0.5, 0.25, 0 gives the amount 0.5 and the colour 1, 0.5, 0.
    constexpr float kFaintest = 0.0001f;
    const float amount = std::max({color.r, color.g, color.b});
    if (amount < kFaintest) return;
    item.channels.push_back({amountChannel, amount});
    item.channels.push_back({colorChannel, ColorValue(color) / amount});
}

/// Where the camera or the sun stands, in the model's axes, and how far it tilts.
struct Viewpoint {
    Vec3 position;
    double pitchDegrees = 0;
};

struct Viewpoints {
    Viewpoint camera;
    Viewpoint sun;
};

// Stands the camera in front of the model, towards negative y, and level with its centre. The sun
// stands above that spot by the same distance, tilted down. Over a landscape the camera is raised
// to the sun's place and tilted further down than the sun.
Viewpoints PlaceCameraAndSun(const TTsrnBase& state) {
    constexpr double kFilmAspect = 36.0 / 24.0;
    constexpr double kFieldOfView = 0.6911119865462105;  // Of a 50 mm lens, in radians.
    constexpr double kSunPitch = -10;
    constexpr double kCameraPitchOverLandscape = -37;
    constexpr double kSunPitchOverLandscape = -30;

    const tag_OBJECT_DATA& model = state.model();
    const Vec3 sides = state.OutputSize();
    // The height times 1.5 is the width of a picture that just shows it, so the larger of the two
    // decides. For a box 6 wide and 2 high that is 6 rather than 3, and 6 / tan(0.691) gives a
    // distance of about 7.25.
    const double distance = std::max(sides.x, sides.z * kFilmAspect) / std::tan(kFieldOfView);
    Vec3 level = state.VertexToOutput(model.center);
    // Measured from the front of the box, not from its centre. The minimum is taken after scaling,
    // so a negative outputScale, which swaps the extents, still gives the front.
    level.y = std::min(model.extentsMin.y * state.outputScale, model.extentsMax.y * state.outputScale) - distance;
    const Vec3 raised = level + Vec3{0, 0, distance};
    if (model.hasLandscape) return {{raised, kCameraPitchOverLandscape}, {raised, kSunPitchOverLandscape}};
    return {{level}, {raised, kSunPitch}};
}

class ScenePlanner {
public:
    ScenePlanner(const TTsrnBase& state, const WritePlan& plan) : state_(state), plan_(plan) {}

    // The order of the calls also settles the indices in the item list: meshes, camera, groups,
    // sun. The render item has to exist before AddCamera links it to the camera.
    SceneItems Plan() {
        const bool staged = state_.options.lxoCameraAndLight;
        AddMeshes();
        render_ = graph_.AddNumbered({.type = &kPolyRenderTemplate, .tag = kLockedTag});
        // Without a stage the 0 goes unused, as AddStage is then not called either.
        const int camera = staged ? AddCamera() : 0;
        AddGroups();
        if (staged) AddStage(camera);
        if (plan_.relativeToPivots) AddPivotTransforms();
        AddShaderTree();
        scene_.items = graph_.TakeInFileOrder();
        // A member is not moved on return by itself, hence the explicit move. It leaves the
        // planner spent, so Plan serves for one call.
        return std::move(scene_);
    }

private:
    void AddMeshes() {
        constexpr std::uint32_t kActiveMeshFlags = 5;
        // Handles are stored in the order of the plan, so a layer's number has to be its place
        // there. When the layers are combined, the first one makes the single mesh.
        for (const tag_LW_WRITE_LAYER& entry : plan_.layers) {
            SceneItem mesh{.type = &kMeshTemplate, .name = plan_.MeshName(entry)};
            mesh.listing = {.index = nextListed_++, .color = ToRgb8(entry.layer.material.baseColor)};
            if (entry.number == 0) mesh.listing->flags = kActiveMeshFlags;
            meshes_.push_back(graph_.AddNumbered(std::move(mesh)));
            if (plan_.combinedName) break;
        }
        // Parents are linked in a second pass, because a parent may come later in the plan than
        // its child and needs a handle first.
        for (const tag_LW_WRITE_LAYER& entry : plan_.layers) {
            if (entry.parent)
                graph_[MeshOf(entry.number)].links = {{"parent", MeshOf(*entry.parent), entry.childOrdinal}};
        }
    }

    // Throws std::out_of_range for a number that has no mesh, such as 1 when the layers are
    // combined.
    int MeshOf(int layerNumber) const { return meshes_.at(layerNumber); }

    SceneItem::Listing NextListing() { return {.index = nextListed_++}; }

    int AddCamera() {
        const int camera = graph_.AddNumbered({.type = &kCameraTemplate, .listing = NextListing()});
        // The camera uses up two indices: after three meshes with 0 to 2 it gets 3, and the next
        // listed item gets 5.
        ++nextListed_;
        graph_[render_].links = {{"shadeLoc", camera}};
        return camera;
    }

    void AddGroups() {
        constexpr int kTextureGroupNumber = 1;
        constexpr int kCloudGroupNumber = 2;
        // AddLayerMask calls AddImageMaps under this same condition, and AddImageMap relies on the
        // group being there, so the two tests have to agree.
        if (std::ranges::any_of(plan_.layers, [](const auto& entry) { return !entry.uvMap.empty(); })) {
            textureGroup_ = AddGroup("Texture_Image_Group", kTextureGroupNumber, {FourCc("CUE "), "masterTLoc"});
        }
        for (const tag_LW_WRITE_LAYER& entry : plan_.layers) {
            if (!entry.isCloudColor) continue;
            // Made at the first cloud layer and shared by the later ones.
            if (!cloudGroup_) cloudGroup_ = AddGroup("Cloud_Color_Group", kCloudGroupNumber, {});
            SceneItem& mesh = graph_[MeshOf(entry.number)];
            // The mesh moves from the top level of the list to a place under the group. Its index
            // becomes -1, the one it had stays unused, and the new link replaces a parent that
            // AddMeshes may have set.
            mesh.listing->index = SceneItem::Listing{}.index;
            mesh.links = {graph_.NextChildOf(*cloudGroup_)};
        }
    }

    int AddGroup(std::string_view name, int number, SceneItem::Tag tag) {
        return graph_.Add({.type = &kGroupLocatorTemplate,
                           .name = name,
                           .listing = NextListing(),
                           .tag = tag,
                           .uniqueName = UniqueItemName(kGroupLocatorTemplate, number)});
    }

    void AddStage(int camera) {
        const int sun = graph_.AddNumbered({.type = &kSunLightTemplate, .listing = NextListing()});
        const int environment = graph_.AddNumbered({.type = &kEnvironmentTemplate});
        graph_.AddNumbered({.type = &kSceneTemplate, .tag = kLockedTag, .uniqueIndex = kNoUniqueIndex});
        graph_.AddNumbered({.type = &kLightMaterialTemplate, .links = {graph_.NextChildOf(sun)}});
        // The texture group is preferred, then the cloud group, then the sun, so the environment's
        // material has a locator in every case.
        const int locator = textureGroup_.value_or(cloudGroup_.value_or(sun));
        graph_.AddNumbered(
            {.type = &kEnvMaterialTemplate, .links = {graph_.NextChildOf(environment), {"shadeLoc", locator}}});

        const Viewpoints viewpoints = PlaceCameraAndSun(state_);
        for (const auto& [item, view] : {std::pair(camera, viewpoints.camera), std::pair(sun, viewpoints.sun)}) {
            // AddTransform has added the translation too; what it returns is the rotation, which
            // still needs its angle. The pitch is a turn about x in radians, so -10 degrees
            // becomes about -0.175.
            SceneItem& rotation = graph_[AddTransform(item, view.position)];
            rotation.links.push_back(kOpenTransformLink);
            rotation.channels = {{"rot", ToVec3f({ToRadians(view.pitchDegrees), 0, 0})}};
        }
    }

    /// Adds a translation and a rotation, and returns the rotation.
    int AddTransform(int item, const Vec3& position) {
        // Callers give positions in the model's axes, and the change to the file's is made here
        // for all of them.
        const Vec3 at = FromModelAxes(position, AxisOrder::XzMinusY);
        // The translation and its rotation share this number, which is taken before the
        // translation is added. With a stage the camera gets 1 and the sun 2, and the pivots go on
        // from 3.
        const int index = graph_.CountOf(kTranslationTemplate) + 1;
        graph_.AddNumbered({.type = &kTranslationTemplate,
                            .links = {{"xfrmCore", item, 1}},
                            .channels = {{"pos", Vec3f{DoubleToFloat(at.x), DoubleToFloat(at.y), DoubleToFloat(at.z)}}},
                            .uniqueIndex = index});
        return graph_.AddNumbered({.type = &kRotationTemplate, .links = {{"xfrmCore", item, 0}}, .uniqueIndex = index});
    }

    void AddPivotTransforms() {
        for (const tag_LW_WRITE_LAYER& entry : plan_.layers) {
            // A child is placed relative to its parent's pivot: pivots at x = 5 and x = 2 give 3.
            // A layer without a parent is measured from the origin. The parent's number serves as
            // an index into the plan here.
            const Vec3 parent = entry.parent ? state_.VertexToOutput(plan_.layers[*entry.parent].layer.pivot) : Vec3{};
            AddTransform(MeshOf(entry.number), state_.VertexToOutput(entry.layer.pivot) - parent);
        }
    }

    /// The render item's children are, from the bottom: the base material, the masks, the shader and the outputs.
    void AddShaderTree() {
        // Reserved before the masks take theirs, so that the base material lies at the bottom
        // although it is added after them.
        const SceneItem::Link basePlace = graph_.NextChildOf(render_);
        std::vector<int> cloudMasks;
        for (const tag_LW_WRITE_LAYER& entry : plan_.layers) {
            const int mask = AddLayerMask(entry);
            // The mask of a cloud layer gets no parent yet. These masks are collected and go into
            // a group of their own above the others, which can be made once the loop has placed
            // the rest.
            entry.isCloudColor ? cloudMasks.push_back(mask) : graph_[mask].links.push_back(graph_.NextChildOf(render_));
        }
        graph_.AddNumbered({.type = &kAdvancedMaterialTemplate, .name = "Base Material", .links = {basePlace}});
        if (!cloudMasks.empty()) {
            const int group = graph_.AddNumbered(
                {.type = &kMaskTemplate, .name = "Cloud_Color_Material_Group", .links = {graph_.NextChildOf(render_)}});
            for (const int mask : cloudMasks) graph_[mask].links = {graph_.NextChildOf(group)};
        }
        graph_.Add({.type = &kDefaultShaderTemplate,
                    .name = "Base Shader",
                    .links = {graph_.NextChildOf(render_)},
                    .uniqueName = "BaseShader"});
        constexpr float kDisplayGamma = 2.2f;
        AddRenderOutput("shade.color", kDisplayGamma);
        AddRenderOutput("shade.alpha", 1);
    }

    void AddRenderOutput(std::string_view effect, float gamma) {
        graph_.AddNumbered({.type = &kRenderOutputTemplate,
                            .links = {graph_.NextChildOf(render_)},
                            .channels = {{"effect", FreeText{effect}}, {"gamma", gamma}}});
    }

    // The mask picks its surface by ptag and ptyp, here the material called exportName. Its
    // children are added from the bottom up: the material, the image maps, and then the colour
    // map.
    int AddLayerMask(const tag_LW_WRITE_LAYER& entry) {
        const tag_MATERIAL& material = entry.layer.material;
        const int mask = graph_.AddNumbered({.type = &kMaskTemplate,
                                             .channels = {{"effect", FreeText{"(all)"}},
                                                          {"ptag", FreeText{entry.layer.exportName}},
                                                          {"ptyp", FreeText{"Material"}}}});
        AddMaterial(material, mask);
        if (!entry.uvMap.empty()) AddImageMaps(entry, mask);
        if (!entry.colorMap.empty()) {
            graph_.Add({.type = &kVmapTextureTemplate,
                        .name = entry.layer.exportName,
                        .links = {graph_.NextChildOf(mask)},
                        .channels = {{"color1", ColorValue(material.baseColor)}, {"vmap", FreeText{entry.colorMap}}},
                        .uniqueName = UniqueItemName(kVmapTextureTemplate, entry.number + 1)});
        }
        return mask;
    }

    // A black secondColor sets radiance to 0 and another colour sets it to 1, while lumiCol takes
    // the colour unscaled. Specular and transparency are split into amount and colour, so for
    // black these channels are left to the template. The surface is double-sided when either the
    // material or the option asks for it.
    void AddMaterial(const tag_MATERIAL& material, int mask) {
        SceneItem item{.type = &kAdvancedMaterialTemplate,
                       .links = {graph_.NextChildOf(mask)},
                       .channels = {{"effect", FreeText{"(all)"}},
                                    {"diffCol", ColorValue(material.baseColor)},
                                    {"diffAmt", material.diffuseFraction},
                                    {"lumiCol", ColorValue(material.secondColor)},
                                    {"radiance", material.secondColor == Rgb{} ? 0.0f : 1.0f},
                                    {"dblSided", int{material.doubleSided || state_.options.doubleSidedFaces}}},
                       .uniqueIndex = graph_.CountOf(kAdvancedMaterialTemplate) + 1};
        SplitColorAmount(material.specularColor, "specAmt", "specCol", item);
        SplitColorAmount(material.transparencyColor, "tranAmt", "tranCol", item);
        graph_.AddNumbered(std::move(item));
    }

    /// A layer without any image gets a map all the same, since that is what ties its surface to its UV map.
    void AddImageMaps(const tag_LW_WRITE_LAYER& entry, int mask) {
        const tag_MATERIAL& material = entry.layer.material;
        const bool hasAlpha = entry.layer.textureData && entry.layer.textureData->hasAlpha;
        // A mask without a texture is the layer's single map. With both, the texture comes first
        // and the mask becomes a second map. With neither, the texture passed on is empty and the
        // map is made without a still.
        const bool maskAlone = material.texture.empty() && !material.mask.empty();
        const int locator = maskAlone ? AddImageMap(entry, mask, material.mask, "stencil")
                                      : AddImageMap(entry, mask, material.texture, hasAlpha ? "RGBA" : "diffColor");
        if (!maskAlone && !material.mask.empty()) {
            // Raised before the call, so that the mask's map is numbered after the texture's.
            ++secondImages_;
            AddImageMap(entry, mask, material.mask, "stencil");
        }
        // The scale, rotation and translation go to the locator of the first map; that of a second
        // map gets none.
        graph_.AddNumbered(
            {.type = &kScaleTemplate, .links = {{"xfrmCore", locator, 0}}, .uniqueIndex = kNoUniqueIndex});
        graph_.AddNumbered({.type = &kRotationTemplate, .links = {{"xfrmCore", locator, 1}, kOpenTransformLink}});
        graph_.AddNumbered(
            {.type = &kTranslationTemplate, .links = {{"xfrmCore", locator, 2}}, .uniqueIndex = kNoUniqueIndex});
    }

    /// Returns the map's locator.
    int AddImageMap(const tag_LW_WRITE_LAYER& entry, int mask, const ImageFile& image, std::string_view effect) {
        // Counts in the second maps so far, which keeps the unique names apart. If layer 0 has a
        // texture and a mask they get 1 and 2, and layer 1 starts at 1 + 1 + 1 = 3.
        const int number = entry.number + secondImages_ + 1;
        const int locator = graph_.Add({.type = &kTxtrLocatorTemplate,
                                        .listing = SceneItem::Listing{},
                                        .links = {graph_.NextChildOf(*textureGroup_)},
                                        .channels = {{"uvMap", FreeText{entry.uvMap}}},
                                        .uniqueName = UniqueItemName(kTxtrLocatorTemplate, number)});
        SceneItem map{.type = &kImageMapTemplate,
                      .links = {graph_.NextChildOf(mask), {"shadeLoc", locator}},
                      .channels = {{"effect", FreeText{effect}}},
                      .uniqueName = UniqueItemName(kImageMapTemplate, number)};
        // The still shares its graph with the locator, so the order of the two links tells them
        // apart. It comes third, after the mask and the locator, and Items::Read keeps just three
        // links of an imageMap.
        if (!image.empty()) map.links.push_back({"shadeLoc", AddStill(image)});
        graph_.Add(std::move(map));
        return locator;
    }

    int AddStill(const ImageFile& image) {
        // The filename channel views this string, so it has to live in the scene and stay put. A
        // deque does not move earlier paths when another is added.
        const std::string& path = scene_.paths.emplace_back(MakeClipPath(state_, plan_.path, image));
        // Skips one leading dot, so .png and png both give png.
        const std::string_view format = std::string_view(image.ext).substr(image.ext.starts_with('.'));
        return graph_.Add({.type = &kVideoStillTemplate,
                           .channels = {{"filename", FreeText{path}}, {"format", FreeText{format}}},
                           .tag = SceneItem::Tag{}});
    }

    const TTsrnBase& state_;
    const WritePlan& plan_;
    SceneItems scene_;
    ItemGraph graph_;
    std::vector<int> meshes_;  ///< Their handles, by the numbers of their layers; just one when these are combined.
    int render_ = 0;
    std::optional<int> textureGroup_;
    std::optional<int> cloudGroup_;
    // The next free index in the item list. A listing of -1 does not use one up.
    int nextListed_ = 0;
    int secondImages_ = 0;  ///< The layers so far that have both a texture and a mask.
};

}  // namespace

// Many names and texts in the result are views of strings in the plan, so the plan has to outlive
// it. The image paths are an exception, since the result owns them.
SceneItems PlanSceneItems(const TTsrnBase& state, const WritePlan& plan) {
    return ScenePlanner(state, plan).Plan();
}

}  // namespace tsrn::lightwave
