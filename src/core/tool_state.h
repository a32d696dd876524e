// Which tool is working on the model. The views draw accordingly.
#pragma once

#include <initializer_list>

namespace tsrn {

class tag_LAYER_DATA;

enum class EditTool { None = 0, Vertex = 10, Bevel = 11, Outline = 12 };

/// What a click does while an edit tool is active.
enum class PickAction { None = 0, PickVertex = 1, PickEdge = 2, DragVertex = 3, NewEdge = 4 };

/// An edit of the picked vertices that waits for its okay or cancel.
enum class GroupEdit { None, Rotate, Scale, Snap };

struct ToolState {
    EditTool editTool = EditTool::None;
    tag_LAYER_DATA* editLayer = nullptr;
    PickAction pickAction = PickAction::None;
    int pickMode = 0;  ///< 0..5: how a pick changes the selection.
    GroupEdit openGroupEdit = GroupEdit::None;

    bool alignMode = false;  ///< Faces are shown by the side that they turn to the viewer, to be flipped.
    bool alignShowAll = false;
    bool alignFlipOne = false;  ///< A click turns one face over, not its whole surface.
    tag_LAYER_DATA* alignLayer = nullptr;

    bool layerCompareMode = false;  ///< Two layers are singled out, as the pseudo-2D extruder shows them.
    tag_LAYER_DATA* targetLayer = nullptr;
    tag_LAYER_DATA* moveLayer = nullptr;

    int faceMarkMode = 0;   ///< What a click on a face marks; 0 when nothing.
    bool reducing = false;  ///< The polygon reduction shows its preview.

    bool AnyActive() const { return editTool != EditTool::None || alignMode || faceMarkMode != 0 || reducing; }

    /// Drops every pointer to a layer that is about to be deleted.
    void Forget(const tag_LAYER_DATA& layer) {
        for (tag_LAYER_DATA** active : {&editLayer, &alignLayer, &targetLayer, &moveLayer}) {
            if (*active == &layer) *active = nullptr;
        }
    }
};

}  // namespace tsrn
