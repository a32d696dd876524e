#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/controls.h"
#include "platform/toolkit.h"

namespace tsrn {

/// The base of every dialog. A dialog is plain data and code: its constructor proposes the values, `Layout` names the
/// controls, and `Accept` is what OK does. The widgets are made from that, and only where there is a display.
///
///     class TScaleDialog final : public Dialog {
///     public:
///         explicit TScaleDialog(Settings& settings)
///             : Dialog("Scale"), settings_(settings), factor_(fmt::to_string(settings.factor)) {}
///
///     private:
///         ui::Control Layout() override {
///             using namespace ui;
///             return Column({Field("Factor", Edit(factor_)),
///                            Group("Axis", Radios(settings_.axis, {"X", "Y", "Z"})),
///                            Check("Mirror", settings_.mirror),
///                            OkCancelRow()});
///         }
///         bool Accept() override {
///             settings_.factor = TextToDouble(factor_);
///             return true;
///         }
///         Settings& settings_;
///         std::string factor_;
///     };
///
///     if (!TScaleDialog(settings).RunModal()) return;
class Dialog {
public:
    explicit Dialog(std::string caption) : caption_(std::move(caption)) {}
    Dialog(const Dialog&) = delete;
    Dialog& operator=(const Dialog&) = delete;
    virtual ~Dialog() = default;

    /// True when the dialog was left through OK; false at once while another of its class is running. With no display
    /// OK is pressed on the proposed values.
    bool RunModal();

    /// Opens the dialog as a tool window beside the view, or brings it to the front. OK and Cancel hide it.
    void Show();
    void Hide();
    bool IsOpen() const { return open_; }
    /// Shows a tool window's controls afresh, after something outside it has changed what they are bound to.
    void Refresh();

    const std::string& caption() const { return caption_; }
    const ui::Control& controls();
    /// The top left corner on the screen, inside the frame. Follows the window; when empty, the window opens in the
    /// middle of the screen.
    std::optional<PixelPoint> position;

    // What a person can do, for the widgets and for scripts. In help mode only the context-help button acts.

    /// Clicks a button of any kind, a check box or a radio button.
    void Press(const ui::Control& control);
    void PressOk() { Press(ui::OkButton()); }
    /// Chooses an item of a combo box, or a page.
    void Select(const ui::Control& control, int index);
    void Type(const ui::Control& edit, std::string text);
    void PressEnter(const ui::Control& edit);
    void Drag(const ui::Control& button, int pixels);

    /// For the toolkit, when it ends before the library does.
    void DropWidget() { toolWidget_.reset(); }

protected:
    /// Called once, before the dialog first opens.
    virtual ui::Control Layout() = 0;
    /// Checks and stores the values. False keeps the dialog open, usually after a message.
    virtual bool Accept() { return true; }
    /// Called each time a tool window opens, after `Layout`.
    virtual void OnShow() {}
    /// Called each time the dialog is left through its buttons or `Hide`.
    virtual void OnHide() {}

private:
    void Leave();
    void Act(const std::function<void()>& change);

    std::string caption_;
    std::optional<ui::Control> controls_;
    bool open_ = false;
    bool accepted_ = false;
    std::unique_ptr<toolkit::DialogWidget> toolWidget_;
};

/// In help mode a click asks what a control is for instead of working it. The library holds no help texts, so such a
/// click does nothing. The view ignores the mouse meanwhile.
bool InHelpMode();
void EnterHelpMode();
void LeaveHelpMode();

}  // namespace tsrn
