#pragma once

#include <chrono>
#include <cstdint>
#include <cstdio>
#include <new>
#include <source_location>
#include <stdexcept>
#include <string_view>

#include "core/state_facet.h"
#include "platform/message_box.h"
#include "platform/task.h"

namespace tsrn {

/// When a status text reaches the status bar.
enum class StatusMode { AtOnce = 0, OncePerSecond = 1 };

/// Tells a developer on standard error where a step gave up. Only builds with assertions do.
inline void TraceFailure([[maybe_unused]] std::string_view reason, [[maybe_unused]] const std::source_location& place) {
#ifndef NDEBUG
    std::fprintf(stderr, "%s:%u: %.*s\n", place.file_name(), place.line(), static_cast<int>(reason.size()),
                 reason.data());
#endif
}

/// Message boxes, progress captions, and the failure or abort that stops every long operation.
class Messages : public StateFacet<Messages> {
public:
    Messages() { Task::status = {}; }

    /// Escape has cancelled the painting of a view.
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

    /// Whether a step of the running `Task` has given up, or the user has aborted it. Long loops test this.
    bool Failed() const { return Task::status.errorCounter != 0 || Task::status.aborted; }
    bool Aborted() const { return Task::status.aborted; }
    void RaiseError(std::string_view reason = {}, std::source_location place = std::source_location::current()) {
        ++Task::status.errorCounter;
        TraceFailure(reason, place);
    }
    /// Goes on after a step that has given up. An abort stays.
    void ResetErrors() { Task::status.errorCounter = 0; }
    /// For work that is valid wherever it ends, and that the user ends with Escape.
    void TakeAbortAsEnd() { Task::status.aborted = false; }

    /// Shows a box whether or not `quiet` is set.
    Answer ShowMessageBox(std::string_view text, std::string_view caption, MessageIcon icon = MessageIcon::Exclamation,
                          MessageButtons buttons = MessageButtons::Ok);

    /// Raises an error, and says why unless `quiet` is set.
    void ReportFailure(std::string_view text, std::string_view caption, MessageIcon icon = MessageIcon::Exclamation,
                       std::source_location place = std::source_location::current()) {
        RaiseError(text, place);
        if (!quiet) ShowMessageBox(text, caption, icon);
    }

    /// The same for a lack of memory.
    void ReportAllocationFailure(std::string_view label, std::uint64_t byteCount);

    /// Runs `allocate`, for a block large enough that its failure deserves a name; any other lack of memory is left
    /// to the guard around the export. False, with an error raised, when memory ran out or the task had failed.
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
        return false;
    }

    /// Shows a caption in the status bar, if that is visible, and runs the abort check.
    void ShowStatusText(std::string_view text, StatusMode mode = StatusMode::AtOnce);
    void ClearStatusText() { ShowStatusText(" "); }

    /// Shows "Percent Read: n" at most once a second, and runs the abort check. Cheap enough for every line of a file.
    void ShowReadProgressOf(std::uint64_t position, std::uint64_t total);

    /// Aborts the running task when Escape was pressed. It runs no event handler, and
    /// looks at the input only every few milliseconds.
    void CheckForUserAbort();

    /// The check of the views' paint loops, where Escape sets `cancelled` and aborts nothing.
    void CheckForUserCancel();

private:
    /// Whether a text would reach the status bar now. A yes to `OncePerSecond` starts the next second.
    bool TakeStatusTurn(StatusMode mode);
    void SetStatusText(std::string_view text);

    std::chrono::steady_clock::time_point nextStatusTurn_;
};

}  // namespace tsrn
