#pragma once

#include "core/state_facet.h"

namespace tsrn {

/// The commands of the tool that turns faces over; its state is in `ToolState`.
class AlignTool : public StateFacet<AlignTool> {
public:
    /// Ends whichever tool is active, this one or an editing tool.
    void StopActiveEditTool();

    void ToggleAlignMode();
    /// Gives every mesh of the output layers one winding. Asks first, except during a read through the interface.
    void PresetNormals();
    void ToggleAlignShowAll();
    void ToggleAlignFlipOne();

private:
    bool MayAlign() const;
    bool IsAligning() const;
};

}  // namespace tsrn
