#pragma once

#include <array>
#include <functional>
#include <string>

#include "platform/controls.h"
#include "view_gl/layer_controls/layer_choice.h"

namespace tsrn {

/// The Create-UV window's edits and drag buttons for the chosen layer's UV transform.
class TransformGroup {
public:
    /// `changed` is called when a value has been entered or dragged.
    TransformGroup(TTsrnBase& state, LayerChoice& choice, std::function<void()> changed);

    ui::Control Layout();

    /// Stores what the edits say, each value within its range. False, after a message, when one is no number.
    bool ApplyTransformEdits();
    void RefreshTransformEdits();

private:
    enum Field { kCenterU, kCenterV, kRotation, kScaleU, kScaleV, kTranslationU, kTranslationV, kFieldCount };

    ui::Control FieldRow(const std::string& caption, Field first, Field last);
    float& ValueOf(Field field);
    std::string TextOf(Field field);
    float WithinRange(Field field, float value);
    void Drag(Field field, int pixels);

    TTsrnBase& state_;
    LayerChoice& choice_;
    std::function<void()> changed_;
    std::array<std::string, kFieldCount> texts_;
    int stepIndex_ = 0;
};

}  // namespace tsrn
