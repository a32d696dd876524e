#pragma once

#include <string>

#include "core/grid_clip.h"
#include "platform/controls.h"

namespace tsrn {

/// The part of an import dialog that chooses a clip of the file's grid and counts the mesh it would make.
class ClipPanel {
public:
    enum class Digits { Plain, Grouped };

    /// `columns` and `rows` are the size of the whole grid, which the dialog may change.
    ClipPanel(GridClip& clip, const int& columns, const int& rows, Digits digits = Digits::Grouped);

    /// The four edits of the clip, and the same with the grid's size beneath.
    ui::Control Edits();
    ui::Control EditsWithTotals();
    /// The vertices, edges and faces of the whole grid and of the clip, as of the last `Update`.
    ui::Control Counts();

    /// Reads the edits into the clip and fits that to the grid.
    void TakeClip();
    /// `TakeClip`, then shows the clip and the counts.
    void Update();
    void SetToFullSize();

private:
    struct MeshCounts {
        std::string vertices, edges, faces;
    };

    void ShowClipFields();
    MeshCounts CountMesh(int columns, int rows) const;

    GridClip& clip_;
    const int& columns_;
    const int& rows_;
    Digits digits_;
    std::string fromRow_, toRow_, fromColumn_, toColumn_;
    MeshCounts full_, clipped_;
};

}  // namespace tsrn
