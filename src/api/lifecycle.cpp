/*
 * Creates and deletes the single application form whose presence means that the DLL is running.
 * Starting twice keeps the first form, and an exception during the start becomes a 0 for the host.
 * Stopping clears the model, deletes the form and then releases spare memory pages, in that order.
 * The debug option is copied to a global first, because messages are still shown after the form is
 * gone.
 */
#include "tsrn/lifecycle.h"

#include "api/application_form.h"
#include "api/call.h"
#include "platform/files.h"
#include "platform/large_memory.h"

using namespace tsrn;

namespace {

constexpr std::string_view kShutdownCaption = "TSRN DLL Shutdown";

/// The debug option as the last stop found it; it holds until the next start.
bool g_debugShutdown = false;

void Diagnose(std::string_view text, MessageIcon icon = MessageIcon::None) {
    if (g_debugShutdown) RunHandler([&] { ShowMessage({text, kShutdownCaption, icon}); });
}

// An exception ends here, so that Tsrn_Stop still goes on to delete the form. The system error is
// cleared beforehand, so that an older one is not reported as the cause.
void ClearModel(TTsrnBase& state) {
    platform::ClearLastSystemError();
    try {
        state.ClearObject();
    } catch (...) {
        // Read before the first message, since showing a window could change the last system
        // error.
        const std::string cause = platform::LastSystemErrorText();
        Diagnose("Error clearing 3D object from memory.");
        if (!cause.empty()) Diagnose(cause, MessageIcon::Information);
    }
}

}  // namespace

int Tsrn_Start() {
    try {
        if (!TTsrnDllAppForm::instance) TTsrnDllAppForm::instance = new TTsrnDllAppForm;
        return 1;
    } catch (...) {
        return 0;
    }
}

int Tsrn_Stop() {
    if (!TTsrnDllAppForm::instance) Diagnose("DLL is NOT running.");
    return api::Call<api::Series::GoesOn>(0, [](TTsrnBase& state) {
        g_debugShutdown = state.options.debugMessages;
        Diagnose("DLL shutdown started.");
        ClearModel(state);
        // The pointer is null before the destructor runs, so `instance` does not refer to a form
        // being destroyed, and a later Tsrn_Start makes a new one.
        delete std::exchange(TTsrnDllAppForm::instance, nullptr);
        platform::BlockPool::ReleaseSparePages();
        Diagnose("DLL shutdown finished.");
        return 1;
    });
}
