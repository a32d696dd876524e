#pragma once

#include "platform/view_events.h"

namespace tsrn {

struct HeldButtons {
    bool left = false;
    bool right = false;
    bool middle = false;

    bool& operator[](MouseButton button) {
        return button == MouseButton::Left ? left : button == MouseButton::Right ? right : middle;
    }
    bool any() const { return left || right || middle; }
};

/// What the mouse does from a press to the release that ends it. The host can change the model in between, so a drag
/// holds on to nothing of it.
class Drag {
public:
    virtual ~Drag() = default;

    virtual void Move(const MouseEvent& event, HeldButtons held) = 0;
    /// Asked after each release.
    virtual bool GoesOn(HeldButtons held) const { return held.left; }
    virtual void Finish(const MouseEvent& release) = 0;
};

}  // namespace tsrn
