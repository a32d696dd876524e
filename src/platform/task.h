// How long a failure and an abort hold.
#pragma once

#include <utility>

namespace tsrn {

/// One piece of work, for the length of a scope: an export, the handling of an event, or a step within them that is to
/// be done whatever went before and whose failure is its own. It starts without a failure and takes its failure with
/// it. An abort passes on to the task around it, and so holds until the host or the event loop has the control again.
class [[nodiscard]] Task {
public:
    struct Status {
        int errorCounter;  ///< Raised by any step that gives up.
        bool aborted;      ///< The user has pressed Escape.
        bool ignoresEscape;
    };

    /// A step that has nothing whole to leave half way ignores Escape, and so do those within it.
    enum class Escape { Aborts, Ignored };

    /// That of the innermost task.
    static inline Status status{};

    explicit Task(Escape escape = Escape::Aborts) : outer_(std::exchange(status, {})) {
        status.ignoresEscape = outer_.ignoresEscape || escape == Escape::Ignored;
        ++depth_;
    }
    Task(const Task&) = delete;
    Task& operator=(const Task&) = delete;
    ~Task() {
        if (--depth_ > 0) outer_.aborted |= status.aborted;
        status = outer_;
    }

private:
    static inline int depth_ = 0;
    Status outer_;
};

}  // namespace tsrn
