/*
 * Keeps seven text edits and the chosen layer's UV transform in step. The texts are a working
 * copy: `ApplyTransformEdits` parses them, brings them into range and stores them, and
 * `RefreshTransformEdits` writes the stored values back as text. A drag changes the layer
 * directly, after saving whatever was typed. Entering and dragging both end in `changed_`, through
 * which the owner can project again.
 */
#include "tools/uv/transform_group.h"

#include "core/drag_steps.h"
#include "core/numbers.h"
#include "core/state.h"
#include "io/number_format.h"

namespace tsrn {
namespace {

constexpr std::array kDragSteps{0.0001, 0.001, 0.01, 0.1, 1.0};
// Staying above zero keeps the period 1 / scale in `WrapTranslation` finite.
constexpr double kSmallestScale = 0.0001;
constexpr float kLargestScale = 100;

std::string ShownNumber(double value) {
    constexpr int kDecimals = 4;
    return FormatFloatDigits(false, kDecimals, value);
}

/// Brings a translation within one repeat of the texture, or of the scaled-down coordinates.
float WrapTranslation(float translation, float scale) {
    // At scale 0.5 the period is 2, so a translation of 3.5 becomes 1.5. From scale 1 upwards the
    // period is 1.
    const double period = scale < 1 && scale >= kSmallestScale ? 1.0 / scale : 1.0;
    const double rest = std::fmod(translation, period);
    // A negative rest moves up by one period: -0.25 becomes 0.75. A positive whole multiple gives
    // the full period instead of 0, so 2 becomes 1 at scale 1, while 0 itself stays 0.
    return static_cast<float>(rest < 0 || (rest == 0 && translation > 0) ? rest + period : std::abs(rest));
}

}  // namespace

TransformGroup::TransformGroup(TTsrnBase& state, LayerChoice& choice, std::function<void()> changed)
    : state_(state), choice_(choice), changed_(std::move(changed)) {
    RefreshTransformEdits();
}

ui::Control TransformGroup::Layout() {
    using namespace ui;
    std::vector<std::string> steps;
    steps.reserve(std::size(kDragSteps));
    for (const double step : kDragSteps) steps.push_back(ShownNumber(step));
    return Group("Texture Transform",
                 {Grid({FieldRow("Center", kCenterU, kCenterV), FieldRow("Rotation", kRotation, kRotation),
                        FieldRow("Scale", kScaleU, kScaleV), FieldRow("Translation", kTranslationU, kTranslationV)}),
                  Row(Radios(stepIndex_, steps))});
}

ui::Control TransformGroup::FieldRow(const std::string& caption, Field first, Field last) {
    using namespace ui;
    constexpr int kEditWidth = 7;
    const auto enter = [this] {
        if (ApplyTransformEdits()) changed_();
    };
    Controls cells{Label(caption).Name(caption + " label")};
    // This counts from `first` to `last`, so the u and v of a pair have to be neighbours in
    // `Field`.
    for (int index = first; index <= last; ++index) {
        const std::string name = first == last ? caption : caption + (index == first ? " u" : " v");
        const auto drag = [this, index](int pixels) { Drag(static_cast<Field>(index), pixels); };
        cells.push_back(Edit(texts_[index]).Width(kEditWidth).Name(name).OnChange(enter));
        cells.push_back(DragButton("<|>", drag).Bold().Name(name + " drag"));
    }
    return Row(std::move(cells));
}

float& TransformGroup::ValueOf(Field field) {
    auto& [center, rotation, scale, translation] = choice_.layer().uvTransform;
    // The order has to match `Field`: index 3, for example, is `kScaleU` and picks `scale.u`. The
    // reference leads into the layer chosen at the moment, so it must not be kept across a change
    // of layer.
    return *std::array{&center.u, &center.v, &rotation, &scale.u, &scale.v, &translation.u, &translation.v}[field];
}

std::string TransformGroup::TextOf(Field field) {
    return ShownNumber(ValueOf(field));
}

float TransformGroup::WithinRange(Field field, float value) {
    switch (field) {
        case kCenterU:
        case kCenterV: return ClampUnit(value);
        // A step of 0 puts a typed angle through the same rule as a dragged one.
        case kRotation: return StepUvRotation(value, 0);
        case kScaleU:
        case kScaleV: return std::clamp(value, static_cast<float>(kSmallestScale), kLargestScale);
        // The wrap depends on the scale of the same direction. `ApplyTransformEdits` goes through
        // the fields in order and has stored the scales by then.
        default: return WrapTranslation(value, ValueOf(field == kTranslationU ? kScaleU : kScaleV));
    }
}

bool TransformGroup::ApplyTransformEdits() {
    // Having no layer counts as success, so that a first layer can be chosen.
    if (!choice_.IsChosen()) return true;
    for (int index = 0; index < kFieldCount; ++index) {
        const std::optional<double> number = ParseGroupedNumber(texts_[index]);
        if (!number) {
            state_.ShowMessageBox(fmt::format("'{}' is not a number.", texts_[index]), "Texture Transform");
            // Fields before this one are already stored. The texts stay as typed, so the wrong one
            // can be corrected.
            return false;
        }
        const auto field = static_cast<Field>(index);
        ValueOf(field) = WithinRange(field, DoubleToFloat(SanitizeDouble(*number)));
    }
    // Shows what was really stored: a typed scale of 500 now reads 100.
    RefreshTransformEdits();
    return true;
}

void TransformGroup::RefreshTransformEdits() {
    for (int index = 0; index < kFieldCount; ++index) texts_[index] = TextOf(static_cast<Field>(index));
}

void TransformGroup::Drag(Field field, int pixels) {
    if (!choice_.CanEdit()) return;
    bool typedInto = false;
    // Texts are compared with texts, because they are rounded to four decimals. A stored 0.33333
    // reads 0.3333, and applying untouched edits would needlessly store the rounded number.
    for (int index = 0; index < kFieldCount; ++index) typedInto |= texts_[index] != TextOf(static_cast<Field>(index));
    if (typedInto && !ApplyTransformEdits()) return;

    const float change = DoubleToFloat(pixels * kDragSteps[stepIndex_]);
    float& value = ValueOf(field);
    switch (field) {
        case kCenterU:
        case kCenterV: value = StepUvCenter(value, change); break;
        case kRotation: value = StepUvRotation(value, change); break;
        case kScaleU:
        case kScaleV: value = StepUvScale(value, change); break;
        // A dragged translation is not wrapped here; the next `ApplyTransformEdits` does it.
        default: value += change;
    }
    // Has to come before `changed_`, whose receiver may apply the edits again. Old texts would
    // then undo the drag.
    RefreshTransformEdits();
    changed_();
}

}  // namespace tsrn
