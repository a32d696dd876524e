#include "api/call.h"

#include <new>

namespace tsrn::api {

void ReportEscapedException(TTsrnBase& state) noexcept {
    state.RaiseError();
    try {
        try {
            throw;
        } catch (const std::bad_alloc&) {
            state.ReportAllocationFailure("Memory", 0);
        }
    } catch (...) {
        // Either there is nothing to say, or saying it failed too. The export's result still tells the host.
    }
}

}  // namespace tsrn::api
