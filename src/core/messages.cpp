/*
 * Puts captions in the status bar, raises message boxes and polls Escape for long operations. The
 * calls that show progress first ask whether a text may appear now, then write it. They run the
 * abort check either way, so Escape is polled even when the caption is held back.
 */
#include "core/messages.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/state.h"
#include "platform/files.h"
#include "platform/user.h"
#include "platform/view_window.h"

namespace tsrn {

Answer Messages::ShowMessageBox(std::string_view text, std::string_view caption, MessageIcon icon,
                                MessageButtons buttons) {
    return ShowMessage({text, caption, icon, buttons});
}

void Messages::ReportAllocationFailure(std::string_view label, std::uint64_t byteCount) {
    ReportFailure(fmt::format("Allocating: {}\nByte Count: {}\n\nMemory could NOT be allocated.", label, byteCount),
                  "Operation Aborted");
}

bool Messages::TakeStatusTurn(StatusMode mode) {
    if (!state().form().IsStatusBarVisible()) return false;
    // An immediate text leaves the clock alone, so it does not postpone the next timed one.
    if (mode == StatusMode::AtOnce) return true;
    const auto now = std::chrono::steady_clock::now();
    if (now < nextStatusTurn_) return false;
    nextStatusTurn_ = now + std::chrono::seconds(1);
    return true;
}

void Messages::SetStatusText(std::string_view text) {
    if (multiReadFile.count == 0 || text.empty()) return state().form().SetStatusText(text);
    state().form().SetStatusText(fmt::format("(File {} of {}) {}", multiReadFile.number, multiReadFile.count, text));
}

void Messages::ShowStatusText(std::string_view text, StatusMode mode) {
    if (TakeStatusTurn(mode)) SetStatusText(text);
    CheckForUserAbort();
}

void Messages::ShowReadProgressOf(std::uint64_t position, std::uint64_t total) {
    constexpr std::uint64_t kWhole = 100;
    // Dividing the total first avoids overflow in position * 100, but a total below 100 would then
    // divide by 0. Rounding down can overshoot, hence the cap: 180 of 199 gives 180 / 1, shown as
    // 100.
    if (total >= kWhole && TakeStatusTurn(StatusMode::OncePerSecond)) {
        SetStatusText(fmt::format("Percent Read: {}", std::min(position / (total / kWhole), kWhole)));
    }
    CheckForUserAbort();
}

void Messages::CheckForUserAbort() {
    if (EscapePressed() && !Task::status.ignoresEscape) Task::status.aborted = true;
}

void Messages::CheckForUserCancel() {
    if (EscapePressed()) cancelled = true;
}

}  // namespace tsrn
