/*
 * Runs two tools that edit in a plane and share one session: one shows the upper and lower profile
 * of a bevel set on temporary layers, the other the model's outlines. Starting a tool swaps the
 * display list and the main camera; ending it stores the profiles, puts both back and frees the
 * temporary layers. A change of tool or bevel set is therefore an end followed by a new start, and
 * extruding ends the tool first so that it works from the stored steps.
 */
#include "tools/editing/bevel_editing.h"

#include "core/angles.h"
#include "core/geometry_measures.h"
#include "core/hooks.h"
#include "core/model_change.h"
#include "core/state.h"
#include "processing/quads/triangle_pairing.h"
#include "tools/extrusion/extrude.h"
#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

/// The profile ends before the first step of no length.
void AddBevelLayer(EditSession& session, std::string_view name, std::span<const BevelStep> steps) {
    constexpr double kNoLength = 1e-12;
    tag_LAYER_DATA& layer = session.bevelLayers.Add(name);
    layer.hasData = layer.output = true;
    tag_DXF_DATA& profile = session.bevelRecords.PushBack();
    profile.SetLayer(&layer);
    profile.kind = RecordKind::Outline;
    // The profile starts at the origin and each step is added to the vertex before it: 1 across
    // and then 2 up give (0, 0), (1, 0) and (1, 2).
    profile.AddVertex({});
    for (const BevelStep& step : steps) {
        if (std::abs(step.offset) < kNoLength && std::abs(step.height) < kNoLength) break;
        profile.AddVertex(profile.vertices.back().position + Vec3{step.offset, step.height, 0});
    }
    BuildChain(profile, ChainEnds::Open);
}

void FreeBevelLayers(EditSession& session) {
    // The records point at the layers, so they go first.
    session.bevelRecords.Clear();
    session.bevelLayers.Clear();
}

tag_VIEW_CAMERA CameraFraming(const Editor& editor) {
    constexpr double kNoSize = 1e-12;
    constexpr double kSizeOfNothing = 100;
    constexpr double kProfileMargin = 3;
    constexpr double kOutlineMargin = 1.5;
    BoxBuilder builder;
    for (const tag_DXF_DATA& record : *editor.model.displayDataList) AddVertices(builder, record);
    const Box box = builder.box();
    // A box that begins or ends at zero counts double: from 0 to 5 gives 10, the width that a view
    // centred on zero needs to hold it. The camera for bevels looks at zero.
    const auto side = [&](int axis) { return box.Size()[axis] * (box.min[axis] == 0 || box.max[axis] == 0 ? 2 : 1); };
    const double size = std::max(side(0), side(1));

    tag_VIEW_CAMERA camera;
    camera.home = camera.target = editor.IsEditingBevels() ? Vec3{} : box.Center();
    // Two profiles without steps are single points of size 0, so the size of nothing stands in and
    // the distance becomes 100 * 3 = 300.
    camera.distance = camera.initialDistance =
        (size < kNoSize ? kSizeOfNothing : size) * (editor.IsEditingBevels() ? kProfileMargin : kOutlineMargin);
    return camera;
}

void EnterPlaneView(Editor& editor) {
    tag_OBJECT_DATA& model = editor.model;
    PlaneView& view = editor.planeView();
    // The camera kept from the last visit to this plane is used again. Without one, the camera is
    // framed on the display list, which must already be that of the tool.
    editor.session.mainCamera = std::exchange(model.mainCamera, view.camera ? *view.camera : CameraFraming(editor));
    editor.session.cameraIndex = std::exchange(model.cameraIndex, 0);
    editor.session.viewType = std::exchange(model.viewType, 1);
    model.mainCamera.angles = {kQuarterTurn, 0, 0};
    view.showGrid = view.snapToGrid = false;
}

void LeavePlaneView(Editor& editor) {
    tag_OBJECT_DATA& model = editor.model;
    // The plane's camera is kept for the next visit in the same move that brings the main one
    // back.
    editor.planeView().camera = std::exchange(model.mainCamera, editor.session.mainCamera);
    // The camera used before may no longer be found, and then index 0 takes its place.
    model.cameraIndex = editor.state.FindCamera(editor.session.cameraIndex) ? editor.session.cameraIndex : 0;
    model.viewType = editor.session.viewType;
}

/// The first that has outlines; for a ghost pick, the one whose bevel set is being edited.
tag_LAYER_DATA* FirstOutlineLayer(const Editor& editor) {
    tag_LAYER_DATA* owner = editor.model.layers.FindById(editor.session.bevelSetLayerId);
    // If the owner is not found, even a ghost pick goes on to the first layer with outlines.
    if (editor.session.ghostPick && owner) return owner;
    for (tag_LAYER_DATA& layer : editor.model.layers) {
        if (!layer.sideRecords().empty()) return &layer;
    }
    return nullptr;
}

void SetUpEditTool(Editor& editor, ViewSetUp setUp) {
    editor.model.refreshFlag = Refresh::Everything;
    editor.model.viewSetUp = setUp;
    editor.state.ClearSoftViewState(false);
    editor.state.ResetSoftView();
    editor.state.SetUpSoftView();
}

void PairExtrudedTriangles(TTsrnBase& state) {
    const QuadAngles limits{state.options.triQuadAngle, state.options.triQuadEdgeAngle};
    for (tag_DXF_DATA& record : state.model().dxfDataList) {
        if (record.IsMesh() && record.layer() && record.layer()->extruded) PairRecordTriangles(record, limits);
    }
    state.UpdateHasQuadsFlag();
    state.CountLayerData();
    // Without quads the option is left as it was, not switched off.
    if (state.model().hasQuads) state.options.view.showQuads = true;
}

/// Whether the edited set was that of a layer which has since been deleted.
bool IsBevelSetGone(const Editor& editor) {
    // An id that is set while `bevelSet()` yields the default set means that the id led to no set
    // of its own. The addresses are compared, so equal contents do not count.
    return editor.session.bevelSetLayerId != 0 && &editor.bevelSet() == &editor.model.defaultBevelSet;
}

/// Starts the bevel tool or the outline tool.
void MakeBevelLayers(Editor& editor, EditTool tool) {
    EditSession& session = editor.session;
    if (tool == EditTool::Bevel) {
        // The upper profile has to be added first: `BevelProfile` takes the first record as the
        // upper one and the last as the lower, and `EditedProfile` compares with the first layer.
        AddBevelLayer(session, kUpperBevelLayer, editor.bevelSet().upper);
        AddBevelLayer(session, kLowerBevelLayer, editor.bevelSet().lower);
    }
    editor.tools.editTool = tool;
    editor.model.displayDataList = tool == EditTool::Bevel ? &session.bevelRecords : &editor.model.outlineDataList;
    EnterPlaneView(editor);
    editor.SetEditLayer(tool == EditTool::Bevel ? session.bevelLayers.first() : FirstOutlineLayer(editor));
    SetUpEditTool(editor, ViewSetUp::KeepCamera);
}

/// Puts the edited profiles back into their set, unless that has gone with its layer.
void StoreProfiles(Editor& editor) {
    // With the layer gone, `bevelSet()` is the default set, and storing would overwrite that with
    // the profiles of the deleted layer.
    if (!editor.IsEditingBevels() || IsBevelSetGone(editor)) return;
    editor.bevelSet().upper = StepsOfProfile(BevelProfile(editor, BevelHalf::Upper));
    editor.bevelSet().lower = StepsOfProfile(BevelProfile(editor, BevelHalf::Lower));
}

/// Ends either tool.
void ApplyBevelLayers(Editor& editor) {
    EditSession& session = editor.session;
    // The order matters. The profiles are read before their records are freed, and the edit layer
    // and the display list are turned away from the temporary data before it goes.
    StoreProfiles(editor);
    editor.SetEditLayer(nullptr);
    LeavePlaneView(editor);
    editor.model.displayDataList = &editor.model.dxfDataList;
    FreeBevelLayers(session);
    session.ghostPick = false;
    editor.tools.editTool = EditTool::None;
    editor.SetPickAction(PickAction::None);
    // The id is kept until here because `StoreProfiles` needs it to notice that the set has gone.
    if (IsBevelSetGone(editor)) session.bevelSetLayerId = 0;
}

void ShowProfile(Editor& editor, const tag_DXF_DATA& profile) {
    editor.MarkChanged(profile.layer());
    editor.state.RedrawView();
}

}  // namespace

void StartExtrudeEdit(Editor& editor) {
    // With a stale id left in place, `StoreProfiles` would take the set for a deleted one and drop
    // the edits made in this session.
    if (IsBevelSetGone(editor)) editor.session.bevelSetLayerId = 0;
    MakeBevelLayers(editor, EditTool::Bevel);
}

void SwitchBevelsOutlines(Editor& editor) {
    const EditTool other = editor.IsEditingBevels() ? EditTool::Outline : EditTool::Bevel;
    ApplyBevelLayers(editor);
    MakeBevelLayers(editor, other);
}

void ExtrudeNow(Editor& editor) {
    const Task extrusion(Task::Escape::Ignored);
    const ModelChange change(editor.model);
    // Ending the tool stores the edited profiles, so this comes before the extrusion that uses
    // them.
    ApplyBevelLayers(editor);
    editor.state.ClearSoftViewState(true);
    // Without outlines nothing is extruded, but the tool has still ended and the view is set up
    // again.
    if (!editor.model.outlineDataList.empty()) {
        editor.state.engine<TExtrude>().ExtrudeOutlines();
        editor.state.JoinRecordsForHost();
        editor.state.CountLayerData();
    }
    editor.state.UpdateLayerBounds(editor.model.dxfDataList);
    PairExtrudedTriangles(editor.state);
    SetUpEditTool(editor, ViewSetUp::RefitDistance);
}

void PickGhostOutline(Editor& editor) {
    ApplyBevelLayers(editor);
    // `ApplyBevelLayers` clears this flag, so it is set after that call, and before
    // `MakeBevelLayers`, which chooses its first layer by it.
    editor.session.ghostPick = true;
    MakeBevelLayers(editor, EditTool::Outline);
}

void PickGhostOkay(Editor& editor) {
    const EditSelection* pick = editor.pick(PickAction::PickVertex);
    if (!pick) return;
    Geometry ghost{.edges = pick->record.edges};
    for (const tag_FVECTOR& vertex : pick->record.vertices) {
        // The picked vertex becomes the origin of the ghost: with a pick at (4, 3), a vertex at
        // (6, 7) moves to (2, 4). The vertices keep their order, so the copied edges still fit
        // them.
        const Vec3 place = vertex.position - pick->pickedPosition();
        ghost.AddVertex({place.x, place.y, 0});
    }
    // Stored before the switch below, which ends the outline tool and its pick action.
    editor.bevelSet().ghostOutline = std::move(ghost);
    editor.session.useGhostOutline = true;
    SwitchBevelsOutlines(editor);
}

void MakeBevelSets(Editor& editor) {
    StoreProfiles(editor);
    for (tag_LAYER_DATA& layer : editor.model.layers) {
        if (!layer.bevelSet) layer.bevelSet = editor.state.engine<TExtrude>().NewBevelSet();
    }
}

void SelectBevelSet(Editor& editor, const tag_LAYER_DATA& layer) {
    if (layer.bevelSet.get() == &editor.bevelSet()) return;
    ApplyBevelLayers(editor);
    // Changed between the end and the new start, so the old profiles go into the old set and the
    // new ones come from the new set.
    editor.session.bevelSetLayerId = layer.id();
    MakeBevelLayers(editor, EditTool::Bevel);
    editor.SetEditedRecord(&EditedProfile(editor));
}

tag_DXF_DATA& BevelProfile(const Editor& editor, BevelHalf half) {
    const RecordList& profiles = editor.session.bevelRecords;
    return half == BevelHalf::Upper ? *profiles.first() : *profiles.last();
}

tag_DXF_DATA& EditedProfile(const Editor& editor) {
    const bool upper = editor.tools.editLayer == editor.session.bevelLayers.first();
    return BevelProfile(editor, upper ? BevelHalf::Upper : BevelHalf::Lower);
}

void EditProfile(Editor& editor, BevelHalf half) {
    tag_DXF_DATA& profile = BevelProfile(editor, half);
    editor.SetEditLayer(profile.layer());
    editor.SetEditedRecord(&profile);
    editor.ShowChange();
}

void ClearProfile(Editor& editor, BevelHalf half) {
    tag_DXF_DATA& profile = BevelProfile(editor, half);
    // The first vertex stays, because `SetProfileStep` can add a step only behind an existing
    // vertex.
    profile.vertices.Resize(1);
    profile.edges.Clear();
    if (profile.selection) editor.SetEditedRecord(&profile);
    ShowProfile(editor, profile);
}

bool SetProfileStep(Editor& editor, BevelHalf half, int index, const BevelStep& step) {
    tag_DXF_DATA& profile = BevelProfile(editor, half);
    if (!profile.vertices.Contains(index)) return false;
    // Step `index` runs from that vertex to the next, so a step set at the last vertex makes the
    // profile one longer. An index beyond it was refused above, which leaves no gaps.
    if (index == profile.vertexCount() - 1) profile.AddEdge(index, profile.AddVertex({}));
    // Only the end of the step moves, so the step after it changes as well. In (0, 0), (1, 0), (1,
    // 2), setting step 0 to 3 across moves the middle vertex to (3, 0), and step 1 becomes (-2,
    // 2).
    profile.vertices[index + 1].position = profile.vertices[index].position + Vec3{step.offset, step.height, 0};
    ShowProfile(editor, profile);
    return true;
}

void MoveBevelZero(Editor& editor) {
    tag_DXF_DATA& profile = EditedProfile(editor);
    // Swapping from both ends inwards reverses the profile, so its old end comes first. With an
    // odd number of vertices the middle one stays where it is.
    for (int low = 0, high = profile.vertexCount() - 1; low < high; ++low, --high) {
        std::swap(profile.vertices[low], profile.vertices[high]);
    }
    AnchorProfile(profile);
    hooks::OnEditGeometryChanged();
    editor.ShowChange();
}

}  // namespace tsrn
