#include "core/messages.h"

#include <algorithm>
#include <cerrno>
#include <system_error>

#include <fmt/format.h>

#include "core/state.h"

namespace tsrn {

Answer Messages::ShowMessageBox(std::string_view text, std::string_view caption, MessageIcon icon,
                                MessageButtons buttons) {
    return ShowMessage({text, caption, icon, buttons});
}

void Messages::ReportFailure(std::string_view text, std::string_view caption, MessageIcon icon) {
    RaiseError();
    if (!quiet) ShowMessageBox(text, caption, icon);
}

void Messages::ShowLastSystemError(std::string_view caption) {
    if (!quiet) ShowMessageBox(std::generic_category().message(errno), caption, MessageIcon::Information);
}

void Messages::ReportAllocationFailure(std::string_view label, std::uint64_t byteCount) {
    if (quiet) return;
    ShowMessageBox(fmt::format("Allocating: {}\nByte Count: {}\n\nMemory could NOT be allocated.", label, byteCount),
                   "Operation Aborted");
}

void Messages::ShowStatusText([[maybe_unused]] std::string_view text, [[maybe_unused]] StatusMode mode) {
    // TODO(SetStatusText): with the prefix "(File {} of {}) " during a multi-file read.
    CheckForUserAbort();
}

void Messages::ShowReadProgressOf([[maybe_unused]] std::uint64_t position, [[maybe_unused]] std::uint64_t total) {
    // TODO(SetStatusText): format "Percent Read: {}" only when the status bar will show it.
    CheckForUserAbort();
}

void Messages::CheckForUserAbort() {
    // TODO(DrainMessageQueue)
}

void Messages::CheckForUserCancel() {
    // TODO(DrainMessageQueue)
}

}  // namespace tsrn
