/*
 * Works a dialog on its plain data, with or without a widget. Presses, choices, typing and drags
 * all pass through Act, which drops them while the dialog is closed or help mode is on. A modal
 * run marks its class, builds the controls and hands the dialog to the current user; a tool window
 * keeps a widget that Refresh updates. Leaving clears the open flag, so later input does nothing.
 */
#include "platform/dialog.h"

#include <algorithm>
#include <typeindex>
#include <utility>
#include <vector>

#include "platform/user.h"
#include "platform/window_hooks.h"

namespace tsrn {
namespace {

bool g_helpMode = false;

/// Marks a class of dialog as running for the length of a scope.
class RunningMark {
public:
    explicit RunningMark(const Dialog& dialog) { running_.emplace_back(typeid(dialog)); }
    RunningMark(const RunningMark&) = delete;
    RunningMark& operator=(const RunningMark&) = delete;
    ~RunningMark() { running_.pop_back(); }

    // Counts the dialog's own mark too: with A, B, A running, the second A finds 2 and is refused.
    bool IsFirstOfItsClass() const { return std::ranges::count(running_, running_.back()) == 1; }

private:
    static inline std::vector<std::type_index> running_;
};

}  // namespace

bool Dialog::RunModal() {
    const RunningMark mark(*this);
    if (!mark.IsFirstOfItsClass()) return false;
    controls();
    accepted_ = false;
    open_ = true;
    CurrentUser().Operate(*this);
    open_ = false;
    hooks::UpdateWindowsHook();
    return accepted_;
}

void Dialog::Show() {
    controls();
    // OnShow runs only on the change from closed to open; a second Show just refreshes and raises
    // the window.
    if (!std::exchange(open_, true)) OnShow();
    if (!toolWidget_) toolWidget_ = toolkit::MakeToolWidget(*this);
    Refresh();
    if (toolWidget_) toolWidget_->Raise();
}

void Dialog::Hide() {
    Leave();
    Refresh();
}

void Dialog::Refresh() {
    if (toolWidget_) toolWidget_->Update();
}

const ui::Control& Dialog::controls() {
    if (!controls_) controls_ = Layout();
    return *controls_;
}

void Dialog::Leave() {
    // The exchange lets OnHide run once per opening, however often the dialog is left.
    if (std::exchange(open_, false)) OnHide();
}

void Dialog::Act(const std::function<void()>& change) {
    if (open_ && !InHelpMode()) change();
}

void Dialog::Press(const ui::Control& control) {
    using ui::Kind;
    // Kept outside Act, which drops everything in help mode, so that this button can still end
    // that mode.
    if (control.kind == Kind::ContextHelp) return InHelpMode() ? LeaveHelpMode() : EnterHelpMode();
    Act([&] {
        switch (control.kind) {
            case Kind::Check:
            case Kind::Toggle: control.value.set(!control.value.get()); break;
            case Kind::Radio: control.value.set(control.choice); break;
            case Kind::DragButton: return control.drag(1);
            case Kind::Ok:
                // Accept runs while the dialog is open; when it returns false, the open flag stays
                // set and the values can be corrected.
                accepted_ = Accept();
                if (accepted_) Leave();
                return;
            case Kind::Cancel: return Leave();
            default: break;
        }
        if (control.action) control.action();
    });
}

void Dialog::Select(const ui::Control& control, int index) {
    Act([&] {
        control.value.set(index);
        if (control.action) control.action();
    });
}

void Dialog::Type(const ui::Control& edit, std::string text) {
    if (edit.text) Act([&] { *edit.text = std::move(text); });
}

void Dialog::PressEnter(const ui::Control& edit) {
    if (edit.text && edit.action) Act(edit.action);
}

void Dialog::Drag(const ui::Control& button, int pixels) {
    Act([&] { button.drag(pixels); });
}

bool InHelpMode() {
    return g_helpMode;
}

void EnterHelpMode() {
    g_helpMode = true;
    OverrideCursor(Cursor::Help);
}

void LeaveHelpMode() {
    g_helpMode = false;
    OverrideCursor(Cursor::Default);
}

}  // namespace tsrn
