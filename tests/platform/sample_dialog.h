/*
 * Defines the dialog that the dialog tests work with, by script or in a real window. Layout binds
 * controls to the fields, so a click or a keystroke changes them at once, and Cancel does not undo
 * it. The column count is the exception: the edit holds text, and Accept turns it into a number.
 */
#pragma once

#include "core/drag_steps.h"
#include "core/numbers.h"
#include "core/state.h"
#include "platform/dialog.h"

namespace tsrn::test {

/// Uses every kind of control. OK is refused without a number of columns.
class SampleDialog final : public Dialog {
public:
    // The slot under which the state keeps this dialog when it is shown as a tool window.
    static constexpr ToolWindow kToolWindow = ToolWindow::Lights;
    enum class Order { Intel, Motorola };

    explicit SampleDialog(TTsrnBase& state) : Dialog("Sample"), state_(state) {}

    std::string columnsText = "12";
    int columns = 0;
    Order order = Order::Intel;
    int flags = 1;
    int unit = 0;
    int page = 0;
    int red = 250;
    int changes = 0;
    // Lets a test make the dialog taller than the screen; it must be set before the layout is
    // built.
    int extraRows = 0;

private:
    // The controls refer to members of this object and their callbacks capture it, so it has to
    // outlive them.
    ui::Control Layout() override {
        using namespace ui;
        Controls rows = {
            Row({DragButton("<|>", [this](int pixels) { red = StepByte(red, pixels); }),
                 Swatch([this] { return PixelColor{static_cast<std::uint8_t>(red), 0, 0}; }),
                 Label("UV").Bold().Color(PixelColor{255})}),
            Pages(page, {Group("Grid", {GridPage()}), Group("Units", {Combo(unit, {"Meters", "Feet"}).Name("Unit")})})};
        for (int i = 0; i < extraRows; ++i) rows.push_back(Label("One more row"));
        rows.push_back(Row({ContextHelpButton(), OkCancelRow()}));
        return Column(std::move(rows));
    }

    ui::Control GridPage() {
        using namespace ui;
        return Row(
            {Grid({Field("Columns", Edit(columnsText)),
                   Field("Total Count", Output([this] { return fmt::to_string(2 * TextToInt(columnsText)); })),
                   Check("Clip & fill", Bit(flags, 4)),
                   Row({Button("Reset", [this] { flags = 0; }), Toggle("Mask", Bit(flags, 1))}).VisibleIf([this] {
                       // Bit 4 belongs to "Clip & fill", so ticking that box shows the row and
                       // unticking it hides it.
                       return flags & 4;
                   })}),
             Group("Byte Order", Radios(order, {"Intel", "Motorola"})).OnChange([this] { ++changes; })});
    }

    bool Accept() override {
        // The number is stored even if it is then refused. Returning false keeps a modal dialog
        // open.
        columns = TextToInt(columnsText);
        if (columns < 1) state_.ShowMessageBox("No columns", "Sample");
        return columns >= 1;
    }

    TTsrnBase& state_;
};

}  // namespace tsrn::test
