#pragma once

#include "platform/screen_types.h"

namespace tsrn {

class TMy_Bitmap;

enum class MouseButton { Left, Right, Middle };

/// The keys that the view reacts to.
enum class Key {
    Other,
    Shift,
    Control,
    Alt,
    Space,
    Left,
    Up,
    Right,
    Down,
    Keypad0,
    Keypad1,
    Keypad2,
    Keypad3,
    Keypad4,
    Keypad5,
    Keypad6,
    Keypad7,
    Keypad8,
    Keypad9,
    KeypadMultiply,
    KeypadAdd,
    KeypadSubtract,
    KeypadDecimal,
    KeypadDivide,
};

struct Modifiers {
    bool shift = false;
    bool control = false;
    bool alt = false;
};

struct MouseEvent {
    MouseButton button = MouseButton::Left;  ///< The one pressed or released.
    PixelPoint position;                     ///< In the view.
    PixelPoint screenPosition;
    Modifiers modifiers;
};

/// What happens to the view window, whichever of its surfaces is shown. The view keeps the mouse while a button is
/// held, and moves that pile up during a redraw arrive as one.
class ViewEvents {
public:
    virtual ~ViewEvents() = default;

    virtual void FormMouseDown(const MouseEvent& event) = 0;
    virtual void FormMouseUp(const MouseEvent& event) = 0;
    virtual void FormMouseMove(const MouseEvent& event) = 0;
    /// Comes just before the `FormMouseDown` of the second press.
    virtual void FormMouseDoubleClick(const MouseEvent& event) = 0;
    /// `delta` is 120 for a notch away from the user.
    virtual void HandleMouseWheel(const MouseEvent& event, int delta) = 0;
    virtual void SoftImageMouseEnter() = 0;
    virtual void SoftImageMouseLeave() = 0;
    virtual void FormKeyDown(Key key, Modifiers modifiers) = 0;
    virtual void FormKeyUp(Key key, Modifiers modifiers) = 0;
    /// The OpenGL panel must be drawn again.
    virtual void FormPaint() = 0;
    /// The software view's picture, asked for each time that it is shown.
    virtual const TMy_Bitmap& SoftImage() = 0;
};

}  // namespace tsrn
