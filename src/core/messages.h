#pragma once

#include <chrono>
#include <cstdint>
#include <new>
#include <stdexcept>
#include <string_view>

#include "core/state_facet.h"
#include "platform/message_box.h"

namespace tsrn {

/// When a status text reaches the status bar.
enum class StatusMode { AtOnce = 0, OncePerSecond = 1 };

/// Message boxes, progress captions, and the error counter that stops every long operation.
class Messages : public StateFacet<Messages> {
public:
    /// Raised by a user abort and by any step that gives up. Long loops test it through `Failed`.
    int errorCounter = 0;
    /// The user has aborted something since this was last cleared; it outlasts `ResetErrors`.
    bool userAborted = false;
    /// The second abort word: Escape has cancelled the painting of a view.
    bool cancelled = false;
    /// A read or write runs on behalf of the interface, which reports through its result alone.
    bool quiet = false;
    /// A read through the interface is running: cursor changes and redraws wait for its end.
    bool batch = false;

    /// Where a multi-file read stands, for the captions. The count is 0 when none is running.
    struct {
        int number = 0;
        int count = 0;
    } multiReadFile;

    bool Failed() const { return errorCounter != 0; }
    void RaiseError() { ++errorCounter; }
    void ResetErrors() {
        errorCounter = 0;
        cancelled = false;
    }

    /// Shows a box whether or not `quiet` is set.
    Answer ShowMessageBox(std::string_view text, std::string_view caption, MessageIcon icon = MessageIcon::Exclamation,
                          MessageButtons buttons = MessageButtons::Ok);

    /// Raises the error counter, and says why unless `quiet` is set.
    void ReportFailure(std::string_view text, std::string_view caption, MessageIcon icon = MessageIcon::Exclamation);

    /// Says that memory ran out, unless `quiet` is set.
    void ReportAllocationFailure(std::string_view label, std::uint64_t byteCount);

    /// Runs `allocate`, for a block large enough that its failure deserves a name; any other lack of memory is left
    /// to the guard around the export. False, with the error counter set, when memory ran out or it was set before.
    template <class Allocate>
    bool TryAllocate(std::string_view label, std::uint64_t byteCount, Allocate allocate) {
        if (Failed()) return false;
        try {
            allocate();
            return true;
        } catch (const std::bad_alloc&) {
        } catch (const std::length_error&) {
        }
        ReportAllocationFailure(label, byteCount);
        RaiseError();
        return false;
    }

    /// Shows a caption in the status bar, if that is visible, and runs the abort check.
    void ShowStatusText(std::string_view text, StatusMode mode = StatusMode::AtOnce);
    void ClearStatusText() { ShowStatusText(" "); }

    /// Shows "Percent Read: n" at most once a second, and runs the abort check. Cheap enough for every line of a file.
    void ShowReadProgressOf(std::uint64_t position, std::uint64_t total);

    /// Sets the error counter when Escape was pressed. It runs no event handler, and
    /// looks at the input only every few milliseconds.
    void CheckForUserAbort();

    /// The check of the views' paint loops, where Escape sets `cancelled` and leaves the error counter alone.
    void CheckForUserCancel();

private:
    /// Whether a text would reach the status bar now. A yes to `OncePerSecond` starts the next second.
    bool TakeStatusTurn(StatusMode mode);
    void SetStatusText(std::string_view text);

    std::chrono::steady_clock::time_point nextStatusTurn_;
};

}  // namespace tsrn
