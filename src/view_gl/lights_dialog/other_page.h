#pragma once

#include "view_gl/lights_dialog/value_editors.h"

namespace tsrn {

/// Edits the colours with which the view draws everything but the model's materials.
class OtherPage {
public:
    OtherPage(TTsrnBase& state, ValueEditors& editors) : state_(state), editors_(editors) {}

    ui::Control Layout();

private:
    int ChosenEntry() const;

    TTsrnBase& state_;
    ValueEditors& editors_;
    int otherColorIndex_ = 0;
};

}  // namespace tsrn
