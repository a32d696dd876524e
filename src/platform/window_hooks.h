// The extension points that the platform layer calls; core/hooks.h adds all the others.
#pragma once

namespace tsrn::hooks {

inline void UpdateWindowsHook() {}     ///< A modal dialog has closed, or the edit mode has changed.
inline void DragCaptureStartHook() {}  ///< The mouse starts to drag the camera, or a value in a dialog.
inline void DragCaptureEndHook() {}

}  // namespace tsrn::hooks
