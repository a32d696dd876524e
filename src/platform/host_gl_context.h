#pragma once

#include <functional>

namespace tsrn {

/// Sets aside the OpenGL context that is current on this thread, if any, for the length of a scope. A thread has only
/// one, and neither EGL nor GLX can take it over from the other: a host that draws with OpenGL itself would stop the
/// view from drawing, and be stopped by it. For the same reason a frame sets its own context aside wherever it may
/// show a message, since the host can draw while that waits.
class [[nodiscard]] HostGlContextScope {
public:
    HostGlContextScope();
    HostGlContextScope(const HostGlContextScope&) = delete;
    HostGlContextScope& operator=(const HostGlContextScope&) = delete;
    ~HostGlContextScope();

private:
    std::function<void()> restore_;  ///< Empty when there was none.
};

}  // namespace tsrn
