#include "api/call.h"

#include <new>

namespace tsrn::api {

void ReportEscapedException(TTsrnBase& state) noexcept {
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

void DropDamagedModel() noexcept {
    if (!g_TsrnBase || !g_TsrnBase->model().damaged || IsModalWindowOpen()) return;
    const Task dropping;
    RunWithoutThrowing([] { g_TsrnBase->ResetCurrentObject(); });
}

void ReportObsolete(std::string_view exportName) noexcept {
    try {
        const std::string text = std::string(exportName) + "() is now obsolete and NOT used.";
        ShowMessage({text, "TSRN: Obsolete Function", MessageIcon::Exclamation});
    } catch (...) {
        // The message is all that the export does, so there is nothing to put right.
    }
}

}  // namespace tsrn::api
