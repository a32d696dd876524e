// Which tool is working on the model. The views draw accordingly.
#pragma once

#include <initializer_list>
#include <memory>

namespace tsrn {

class tag_LAYER_DATA;
struct EditSession;

enum class EditTool { None = 0, Vertex = 10, Bevel = 11, Outline = 12 };

/// What a click does while an edit tool is active.
enum class PickAction { None = 0, PickVertex = 1, PickEdge = 2, DragVertex = 3, NewEdge = 4 };

/// How a pick changes the selection.
enum class PickMode { First = 0, Connect = 1, Anywhere = 2, Erase = 3, ClearAll = 4, SwitchFirst = 5 };

/// An edit of the picked vertices that waits for its okay or cancel.
enum class GroupEdit { None, Rotate, Scale, Snap };

struct ToolState {
    EditTool editTool = EditTool::None;
    tag_LAYER_DATA* editLayer = nullptr;
    PickAction pickAction = PickAction::None;
    PickMode pickMode = PickMode::First;
    GroupEdit openGroupEdit = GroupEdit::None;
    std::shared_ptr<EditSession> editSession;  ///< All else that the edit tools keep; made at their first use.

    bool alignMode = false;  ///< Faces are shown by the side that they turn to the viewer, to be flipped.
    bool alignShowAll = false;
    bool alignFlipOne = false;  ///< A click turns one face over, not its whole surface.
    tag_LAYER_DATA* alignLayer = nullptr;

    bool layerCompareMode = false;  ///< Two layers are singled out, as the pseudo-2D extruder shows them.
    tag_LAYER_DATA* targetLayer = nullptr;
    tag_LAYER_DATA* moveLayer = nullptr;

    bool reducing = false;  ///< The polygon reduction shows its preview.

    /// The bevel and outline tools work in a plane that is seen from above.
    bool IsEditingInPlane() const { return editTool == EditTool::Bevel || editTool == EditTool::Outline; }
    bool AnyActive() const { return editTool != EditTool::None || alignMode || reducing; }

    /// Drops every pointer to a layer that is about to be deleted.
    void Forget(const tag_LAYER_DATA& layer) {
        for (tag_LAYER_DATA** active : {&editLayer, &alignLayer, &targetLayer, &moveLayer}) {
            if (*active == &layer) *active = nullptr;
        }
    }
};

}  // namespace tsrn
