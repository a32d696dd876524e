// What the three edit tools keep, and the handle through which their commands reach it.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "core/model.h"

namespace tsrn {

class TTsrnBase;

/// What is picked in the edited record.
struct EditSelection {
    enum class Kind { None, Vertex, Edge };

    tag_DXF_DATA& record;
    Kind selectKind = Kind::None;
    int pickedIndex = -1;      ///< The vertex that moves, turns and snaps go by.
    int secondIndex = -1;      ///< Of an edge: its other vertex,
    int selectedEdge = -1;     ///< and the edge itself.
    std::vector<bool> marked;  ///< For each vertex, whether it is selected. The picked one always is.
    std::vector<Vec3> saved;   ///< The positions when the open rotation, scaling or snap began.

    Vec3& pickedPosition() const { return record.vertices[pickedIndex].position; }
    bool IsMarked(int vertex) const { return static_cast<std::size_t>(vertex) < marked.size() && marked[vertex]; }
    /// The picked edge; or, when vertices are picked, each edge that touches one.
    bool IsHighlighted(int edgeIndex) const;

    /// Calls `visit(position, index)` for each selected vertex.
    template <class Visit>
    void ForEachMarked(Visit visit) const {
        for (int i = 0; i < std::ssize(marked); ++i) {
            if (marked[i]) visit(record.vertices[i].position, i);
        }
    }
};

/// The camera and the grid that the bevel tool and the outline tool each have.
struct PlaneView {
    std::optional<tag_VIEW_CAMERA> camera;  ///< As the tool last left it.
    double gridSpacing = 10;
    bool showGrid = false;
    bool snapToGrid = false;
};

struct EditSession {
    std::weak_ptr<EditSelection> selection;  ///< The record owns it.
    bool dragBox = false;                    ///< Picks are made by dragging a rectangle.
    bool editLayerSolid = true;              ///< The OpenGL view draws its faces.
    bool otherLayersSolid = true;

    Vec3 rotateAngles;  ///< Of the open rotation, about the picked vertex.
    Vec3 scaleFactors{1, 1, 1};
    std::optional<Vec3> snapTarget;
    bool snapShowOther = false;

    int bevelSetLayerId = 0;  ///< The layer whose bevel set is edited; 0 for the default set.
    LayerList bevelLayers;    ///< While the bevel tool is active: the upper profile's, then the lower one's.
    RecordList bevelRecords;
    bool ghostPick = false;  ///< The outline tool was entered to pick a ghost outline.
    bool useGhostOutline = false;

    PlaneView bevelView;
    PlaneView outlineView;
    tag_VIEW_CAMERA mainCamera;  ///< With the next two, the view to return to from those.
    int cameraIndex = 0;
    int viewType = 0;
};

/// Made afresh for each command and frame. The host may have deleted or rebuilt the edited record since the last, and
/// making an `Editor` drops a selection that no longer fits.
class Editor {
public:
    explicit Editor(TTsrnBase& state);

    TTsrnBase& state;
    tag_OBJECT_DATA& model;
    ToolState& tools;
    EditSession& session;

    /// Null without an edited record. The record stays the edited one after its selection is cleared.
    EditSelection* selection() const { return session.selection.lock().get(); }
    /// The same, but null while nothing is picked.
    EditSelection* pick() const;
    /// The same, but only under this pick action.
    EditSelection* pick(PickAction action) const { return tools.pickAction == action ? pick() : nullptr; }

    bool IsNothingOpen() const { return tools.openGroupEdit == GroupEdit::None; }
    bool IsEditingBevels() const { return tools.editTool == EditTool::Bevel; }
    /// The layers that the active tool shows.
    LayerList& layers() const { return IsEditingBevels() ? session.bevelLayers : model.layers; }
    PlaneView& planeView() const { return IsEditingBevels() ? session.bevelView : session.outlineView; }
    tag_BEVEL_SET& bevelSet() const;
    /// What the bevel tool shows beside the profiles; null for nothing.
    const Geometry* ghostOutline() const;

    /// Makes a record the edited one, with nothing picked; with null there is none. Closes any open edit.
    void SetEditedRecord(tag_DXF_DATA* record);
    /// Starts a new selection with one vertex.
    void SelectRecordVertices(tag_DXF_DATA& record, int vertex);
    /// Turns to a layer, picking single vertices and with no edited record.
    void SetEditLayer(tag_LAYER_DATA* layer);
    void SetPickAction(PickAction action, PickMode mode = PickMode::First);
    void CloseGroupEdit();

    /// Has the views build a layer again; `ShowChange` does so for the edit layer, and redraws.
    void MarkChanged(tag_LAYER_DATA* layer) const;
    void ShowChange() const;
};

/// Moves a bevel profile in its plane so that it starts at the origin.
void AnchorProfile(Geometry& profile);

}  // namespace tsrn
