/*
 * Builds the edits and drag buttons that change a number, a light's coordinate or a colour, and
 * keeps their texts in step with the values. Each row adds an Editor holding its texts and its
 * access functions. Input is written through those functions, and Changed() then refills the texts
 * of all editors and redraws the view if it is ready.
 */
#include "view_gl/lights_dialog/value_editors.h"

#include "core/drag_steps.h"
#include "core/state.h"
#include "core/text.h"
#include "io/number_format.h"

namespace tsrn {
namespace {

constexpr int kByteEditWidth = 4;
constexpr int kDecimalEditWidth = 7;

// Goes by way of the byte, so a drag lands on byte steps even if a finer decimal was typed before.
float StepUnit(float value, int pixels) {
    return ByteToUnit(StepByte(UnitToByte(value), pixels));
}

}  // namespace

// Calls the getter of hidden rows as well, so a getter must work whatever is chosen.
void ValueEditors::ShowValues() {
    constexpr int kDecimals = 4;
    for (Editor& editor : editors_) {
        const float value = editor.value.get();
        editor.byteText = fmt::to_string(UnitToByte(value));
        editor.decimalText = FormatFloatDigits(false, kDecimals, value);
    }
}

void ValueEditors::Changed() {
    ShowValues();
    const tag_OBJECT_DATA& model = state_.model();
    // Without a ready OpenGL view or any layer data, only the texts are refreshed.
    if (model.openGlMode && model.viewReady && !model.dxfDataList.empty()) state_.RefreshOpenGL();
}

void ValueEditors::Set(Editor& editor, float value) {
    editor.value.set(value);
    Changed();
}

ui::Control ValueEditors::DecimalEdit(Editor& editor, float lowest) {
    return ui::Edit(editor.decimalText).Width(kDecimalEditWidth).OnChange([this, &editor, lowest] {
        // In a 0..1 row, 1.5 is stored as 1 and -0.2 as 0; Set() then rewrites the text with the
        // stored value.
        Set(editor, std::clamp(TextToFloat(editor.decimalText), lowest, 1.0f));
    });
}

ui::Controls ValueEditors::UnitEditor(const std::string& name, Access<float> value, const std::string& editHint,
                                      const std::string& dragHint, const std::string& dragCaption) {
    // The functions below keep a reference to this element. A deque leaves it valid as more are
    // added at the end, where a vector could move it.
    Editor& editor = editors_.emplace_back(Editor{std::move(value)});
    const auto enterByte = [this, &editor] { Set(editor, ByteToUnit(TextToInt(editor.byteText))); };
    const auto drag = [this, &editor](int pixels) { Set(editor, StepUnit(editor.value.get(), pixels)); };
    return {ui::Edit(editor.byteText).Width(kByteEditWidth).Name(name).Hint(editHint).OnChange(enterByte),
            DecimalEdit(editor, 0).Name(name + " 0..1").Hint(editHint),
            ui::DragButton(dragCaption, drag).Name(name + " drag").Hint(dragHint)};
}

ui::Control ValueEditors::PositionEditor(const std::string& name, Access<float> value) {
    constexpr float kStepsPerUnit = 100;
    Editor& editor = editors_.emplace_back(Editor{std::move(value)});
    const auto drag = [this, &editor](int pixels) {
        // Drags count in hundredths: 0.256 becomes 26 steps, and 1.7 is first limited to 1, giving
        // 100.
        const auto steps = static_cast<int>(std::lround(std::clamp(editor.value.get(), -1.0f, 1.0f) * kStepsPerUnit));
        Set(editor, static_cast<float>(StepLightPosition(steps, pixels)) / kStepsPerUnit);
    };
    const std::string subject = ToLower(name) + " position of light";
    return ui::Row({ui::Label(name).Name(name + " label"),
                    DecimalEdit(editor, -1).Name(name).Hint("Enter " + subject + " and press Enter key"),
                    ui::DragButton("<|>", drag).Name(name + " drag").Hint("Scroll Button: Adjust " + subject)});
}

ui::Control ValueEditors::ColorEditor(const Access<Rgb>& color) {
    using namespace ui;
    const auto channelRow = [&](const std::string& name, float Rgb::* channel, const std::string& dragHint) {
        // Reads the whole colour, replaces one channel and writes it back, which keeps the other
        // two. The access is captured by copy because the controls outlive this call.
        const auto set = [color, channel](float value) {
            Rgb changed = color.get();
            changed.*channel = value;
            color.set(changed);
        };
        Controls cells = UnitEditor(name, {[color, channel] { return color.get().*channel; }, set},
                                    "Enter " + name + " component of color and press Enter key", dragHint,
                                    fmt::format("<{}>", name[0]));
        cells.insert(cells.begin(), Label(name).Name(name + " label"));
        return Row(std::move(cells));
    };
    const auto shown = [color] {
        const Rgb8 bytes = ToRgb8(color.get());
        return PixelColor{bytes.r, bytes.g, bytes.b};
    };
    const auto pick = [this, color, shown] {
        const PixelColor picked = state_.ChooseColor(shown());
        color.set(ToRgb({picked.red, picked.green, picked.blue}));
        Changed();
    };
    // Reads the colour once, then moves each channel by the same pixels. It bypasses Set(), so it
    // calls Changed() itself.
    const auto dragAll = [this, color](int pixels) {
        const Rgb now = color.get();
        color.set({StepUnit(now.r, pixels), StepUnit(now.g, pixels), StepUnit(now.b, pixels)});
        Changed();
    };
    return Grid({
        channelRow("Red", &Rgb::r, "Scroll Button: Adjust Red component of the color"),
        channelRow("Green", &Rgb::g, "Scroll Button: Adjust Green component of the color"),
        channelRow("Blue", &Rgb::b, "Scroll Button: Adjust Blue component of color"),
        Row({Stretch(), Swatch(shown).Hint("Displays the color"),
             Button("Pick...", pick).Hint("Use Windows Color dialog box to select color"),
             DragButton("<RGB>", dragAll)
                 .Hint("Scroll Button: Adjust Red, Green and Blue components of the color at the same time")}),
    });
}

}  // namespace tsrn
