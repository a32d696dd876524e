/*
 * Writes the model as a scene file. WithOutput opens the output, readies the layers and hands a
 * Target to its callback, through which WriteFile builds a format's subclass and runs WriteScene.
 * The constructor builds the welded lists that the shapes index, so it has to finish before
 * anything is written. WriteScene then sends an output layer either through the layer tree,
 * between OpenNode and CloseNode, or through WriteLayer. Both lead to WriteShape, which picks the
 * face, line or point method of the subclass; a landscape is written from its grid instead of the
 * welded lists.
 */
#include "io/scene/scene_writer.h"

#include <algorithm>

#include "core/avatar_tags.h"
#include "core/axes.h"
#include "core/export_names.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "io/mesh/avatar_root.h"
#include "io/mesh/nested_layers.h"
#include "processing/writing/cloud_color_layers.h"

namespace tsrn::scene {

void SceneWriter::WithOutput(TTsrnBase& state, const std::string& path, const SceneRules& rules,
                             const std::function<void(const Target&)>& write) {
    const auto grid = state.model().hasLandscape ? state.BeginLandscapeOutput() : std::nullopt;
    if (state.Failed()) return;
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    out->layout.lineEnd = "\r\n";
    state.ShowStatusText(rules.caption);

    // A format without corner colours, or a write with them turned off, can give a cloud just the
    // one colour of its layer, so clouds are split by colour first. The names are made unique
    // after that, for the layers as the split leaves them.
    CloudColorLayers colorLayers(state);
    if (!rules.cornerColors || !state.options.writeVertexColors) colorLayers.SplitCloudsByColor();
    MakeUniqueExportNames(state.model().layers, {.startWithLetter = true, .noDollars = rules.xmlNames});
    // The target refers to locals of this function, among them the grid, so a writer built from it
    // must not outlive the callback.
    write({state, *out, path, rules, grid ? &*grid : nullptr});
    out->Close();
    state.ClearStatusText();
}

// The members are initialised in the order of their declaration. ShapeLists gets a reference to
// meshes_, so it sees the lists that the body builds afterwards.
SceneWriter::SceneWriter(const Target& target)
    : state_(target.state),
      out_(target.out),
      path_(target.path),
      options_(state_.options),
      color_(state_.SetColorFormat()),
      rules_(target.rules),
      grid_(target.grid),
      coord_(state_.SetCoordFormat()),
      meshes_(state_, state_.model().dxfDataList, {.axes = AxisOrder::XzMinusY, .corners = CornerOrder::Reversed}),
      lists_(state_, out_, meshes_) {
    if (grid_) return;
    meshes_.WeldVerticesUv();
    meshes_.BuildVNormalLists();
    if (rules_.cornerColors) meshes_.BuildVColorLists();
}

void SceneWriter::WriteScene() {
    tag_OBJECT_DATA& model = state_.model();
    const std::optional<Vec3> top = rules_.hierarchy ? HierarchyOrigin(state_) : std::nullopt;
    // The origin holds for head, layers and tail. An elevation grid comes first and takes zero,
    // then the origin of the hierarchy; failing both, the model keeps its own.
    const ScopedValue origin(model.outputOrigin,
                             grid_ && rules_.elevationGrid ? Vec3{} : top.value_or(model.outputOrigin));

    WriteHead();
    if (top) WriteHierarchy(*top);
    for (const tag_LAYER_DATA& layer : model.layers.Outputs()) {
        // A failure ends the write before the next layer, and the tail is then left out.
        if (state_.Failed()) return;
        // Layers in the tree have been written by WriteHierarchy. Without a hierarchy every output
        // layer comes through here.
        if (!top || !model.layerTree.FindLayerTreeNode(layer)) WriteLayer(layer);
    }
    WriteTail();
}

// The walk calls enter before a node's children and leave after them. The node's own shape is
// written before the level rises, and leave must lower the level by the same amount before it
// closes the node.
void SceneWriter::WriteHierarchy(const Vec3& top) {
    const auto enter = [&](const NestedLayer& node) {
        OpenNode({node.layer, meshes_.OutputOffset(node.offset)});
        if (node.layer) WriteShape(*node.layer, true);
        out_.level += rules_.childIndent;
    };
    const auto leave = [&](const NestedLayer&) {
        out_.level -= rules_.childIndent;
        CloseNode();
    };
    WalkNestedLayers(state_, top, enter, leave, {.placesUnwritten = true, .treeOnly = true});
}

void SceneWriter::WriteShape(const tag_LAYER_DATA& layer, bool inNode) {
    if (state_.Failed()) return;
    // With a landscape, only the layer of the grid gives a shape.
    if (grid_) {
        if (&layer == &grid_->layer()) WriteFaceShape(FaceShapeOf(*grid_), inNode);
    } else if (const OutputLayer* found = meshes_.Find(layer)) {
        // One layer can give three shapes, which need different names. A layer Roof with faces,
        // lines and points gives Roof, L_Roof and P_Roof; with points alone it gives Roof.
        const bool hasFaces = !found->meshes.empty();
        if (hasFaces) WriteFaceShape(FaceShapeOf(*found), inNode);
        if (!found->outlines.empty()) WriteLineShape((hasFaces ? "L_" : "") + layer.exportName, *found);
        if (!found->clouds.empty()) WritePointShape((found->HasFacesOrLines() ? "P_" : "") + layer.exportName, *found);
    }
    state_.CheckForUserAbort();
}

ModelFrame SceneWriter::Frame() const {
    ModelFrame frame = FrameOfModel(state_);
    if (!grid_ || !rules_.elevationGrid) return frame;
    // Wherever the landscape lies in the model, an elevation grid runs from the origin towards +x and +z.
    const double halfStep = grid_->step() * state_.outputScale / 2;
    // Half the written width: 5 columns with spacing 10, step 2 and scale 1 are 80 wide, so the
    // centre is at 4 * 10 * 1 = 40.
    frame.center.x = (grid_->columns - 1) * grid_->landscape().spacingX * halfStep;
    frame.center.z = (grid_->rows - 1) * grid_->landscape().spacingY * halfStep;
    return frame;
}

std::string SceneWriter::NodeName(const tag_LAYER_DATA& layer) {
    const int tag = layer.material.avatarTag;
    return tag >= kAvatarRootTag && tag < kAvatarTagCount ? AvatarTagName(AvatarNames::Sequence, tag)
                                                          : layer.exportName;
}

std::string SceneWriter::UnlikeKeywords(std::string_view name) {
    constexpr std::string_view kKeywords[] = {"DEF",     "EXTERNPROTO", "FALSE",        "IS",   "NULL",
                                              "PROTO",   "ROUTE",       "TO",           "TRUE", "USE",
                                              "eventIn", "eventOut",    "exposedField", "field"};
    // The comparison minds case: TO becomes TO_, while to stays as it is.
    return fmt::format("{}{}", name, std::ranges::count(kKeywords, name) > 0 ? "_" : "");
}

std::string SceneWriter::TexturePath(const tag_LAYER_DATA& layer) const {
    return state_.MakeTextureOutputPath(path_, layer.material.texture);
}

// The axes are not turned here, so the point must already be in those of the output.
std::string SceneWriter::PointText(const Vec3& point) const {
    return fmt::format("{} {} {}", coord_(point.x), coord_(point.y), coord_(point.z));
}

std::string SceneWriter::ColorText(const Rgb& color) const {
    return fmt::format("{} {} {}", color_(color.r), color_(color.g), color_(color.b));
}

std::string_view SceneWriter::FieldOfViewText() const {
    return options_.numbers.compact ? ".785398" : "0.785398";
}

// Browsers cut off what is nearer than half of the first value, which is 0.25 by default. The others are the defaults.
std::string SceneWriter::AvatarSizeText() const {
    // A largest side of 1 gives a nearness of 0.1 and the text "0.1 1.6 0.75"; from a side of 2
    // on, the text is empty.
    const std::optional<double> nearness = NearnessOfSmallModel(Frame());
    return nearness ? fmt::format("{:.2g} 1.6 0.75", *nearness) : "";
}

bool SceneWriter::IsSolid(const FaceShape& shape) const {
    const bool doubleSided = options_.doubleSidedFaces || shape.layer.material.ShowsBothSides();
    // An elevation grid stays solid even when its material or the options ask for double-sided
    // faces.
    return !doubleSided || IsElevationGrid(shape);
}

bool SceneWriter::WritesInfo(int headerMask) const {
    return (headerMask & kInfoPart) != 0 && !options_.producedBy.empty();
}

bool SceneWriter::HasPointColors(const OutputLayer& layer) const {
    const auto isColored = [](const OutputRecord& cloud) { return !cloud.record.cloudColors.empty(); };
    // One coloured cloud is enough, since WritePointColors gives uncoloured points the colour of
    // the layer.
    return options_.writeVertexColors && std::ranges::any_of(layer.clouds, isColored);
}

std::pair<Decimal, Decimal> SceneWriter::GridSpacing(const LandscapeOutput& grid) const {
    const double factor = grid.step() * state_.outputScale;
    return {coord_(grid.landscape().spacingX * factor), coord_(grid.landscape().spacingY * factor)};
}

}  // namespace tsrn::scene
