// Working the view with mouse and keys, without a window.
#pragma once

#include <vector>

#include "platform/view_events.h"
#include "support/sample_models.h"

namespace tsrn::test {

inline constexpr Modifiers kShift{.shift = true};
inline constexpr Modifiers kCtrl{.control = true};

void Press(PixelPoint pixel, MouseButton button = MouseButton::Left, Modifiers modifiers = {});
void MoveTo(PixelPoint pixel);
void Release(PixelPoint pixel, MouseButton button = MouseButton::Left);
void Click(PixelPoint pixel, MouseButton button = MouseButton::Left, Modifiers modifiers = {});
/// Only the second click of the two.
void DoubleClick(PixelPoint pixel);
/// Presses at the first pixel, moves through the others and releases at the last.
void DragThrough(const std::vector<PixelPoint>& path, MouseButton button = MouseButton::Left, Modifiers modifiers = {});
void TurnWheel(int notches, Modifiers modifiers = {});
void Type(Key key, Modifiers modifiers = kCtrl);

/// Where the active view shows a point of the model.
PixelPoint PixelOf(const Point& point);
Point CameraAngles();

}  // namespace tsrn::test
