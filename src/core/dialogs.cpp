/*
 * Puts questions to the user and keeps the tool windows. The message box is set up here and its
 * answer reduced to a bool, while file and colour choices go on to the current user object. Each
 * tool window has a slot of its own, filled at the first showing and emptied by
 * `CloseToolWindows`.
 */
#include "core/dialogs.h"

#include "core/hooks.h"
#include "core/state.h"
#include "platform/dialog.h"
#include "platform/view_window.h"

namespace tsrn {

Dialogs::Dialogs() = default;

Dialogs::~Dialogs() = default;

bool Dialogs::RunMsgBoxDialog(std::string_view text, std::string_view caption, MessageButtons buttons,
                              bool* showAgain) {
    const ViewWindow& form = state().form();
    const PixelSize screen = ScreenSize();
    bool noDisplay = false;
    // The box is held within the form while that is visible, else within the whole screen.
    const Answer answer = ShowMessage({
        .text = text,
        .caption = caption,
        .icon = buttons == MessageButtons::Ok ? MessageIcon::Information : MessageIcon::Question,
        .buttons = buttons,
        .noDisplay = showAgain ? &noDisplay : nullptr,
        .atPointerWithin = form.settings().visible ? form.GetFormRect() : PixelRect{0, 0, screen.width, screen.height},
    });
    hooks::UpdateWindowsHook();
    // A ticked box clears the flag even when the answer is No; otherwise the caller's value stays.
    if (showAgain && noDisplay) *showAgain = false;
    return answer == Answer::Ok || answer == Answer::Yes;
}

std::optional<FileChoice> Dialogs::OpenFileDialog(const FileRequest& request) {
    return CurrentUser().ChooseFile(FileUse::Open, request);
}

std::optional<FileChoice> Dialogs::SaveFileDialog(const FileRequest& request) {
    return CurrentUser().ChooseFile(FileUse::Save, request);
}

PixelColor Dialogs::ChooseColor(PixelColor color) {
    return CurrentUser().ChooseColor(color, customColors_);
}

void Dialogs::ShowToolWindow(ToolWindow which, std::unique_ptr<Dialog> (*make)(TTsrnBase&)) {
    if (model().dxfDataList.empty() || model().hasLandscape) return;
    std::unique_ptr<Dialog>& window = toolWindows_[static_cast<std::size_t>(which)];
    // `make` runs just for an empty slot, so a hidden window comes back with its state.
    if (!window) window = make(state());
    window->Show();
}

void Dialogs::CloseToolWindows() {
    for (std::unique_ptr<Dialog>& window : toolWindows_) window.reset();
}

}  // namespace tsrn
