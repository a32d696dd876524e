// Extension points: called at fixed moments, and empty in the library as it is shipped.
#pragma once

#include "platform/window_hooks.h"

namespace tsrn::hooks {

// Commands
inline void CommandDoneHook() {}  ///< A zoom or a command of the interface has ended.
inline void AfterMultiReadHook() {}
inline void WriteFlagHook() {}   ///< Option 136 was written.
inline void OnBitmapLoaded() {}  ///< A BMP file was read and no conversion follows.
inline void OnIffDelta() {}      ///< An IFF picture holds an animation frame, which is not decoded.
inline void OnLightsDialogClosed() {}
inline void EmptyTeardownHook() {}  ///< The library is stopping.

// Views
inline void ViewChangedHook() {}
inline void OnViewMouseMove(int /*x*/, int /*y*/) {}
inline void OnViewKeyDown() {}
inline void OnViewHitTest() {}
inline void OnRoamMouseDown() {}
inline void OnRoamMouseUp() {}
inline void OnOglListMaterial() {}
inline void OnOglListLayer() {}
inline void OnOglLightPass() {}
inline void TextureLoadHook() {}
inline void ReleaseTexturesHook() {}

// Editing
inline void OnEditTool10Begin() {}  ///< Vertex editing starts.
inline void OnEditTool10BeginDone() {}
inline void OnEditTool10End() {}
inline void OnVertexPicked() {}
inline void OnEditReset() {}
inline void OnEditToolRefresh() {}  ///< An edge was divided, or vertices were deleted or reduced.
inline void OnEditLayerChanged() {}
inline void OnEditGeometryChanged() {}
inline void OnEditGeometryChangedOther() {}
inline void OnEditNothingChanged() {}
inline void OnSelectModeChanged() {}
inline void OnSelectionChanged() {}

// The trueSpace writer
inline void OnTsWriteHiddenStart() {}
inline void OnTsWriteHiddenObject() {}
inline void OnTsWriteHiddenEnd() {}

}  // namespace tsrn::hooks
