/*
 * Ties the module objects to the state's lifetime; teardown suspends painting and closes the tool
 * windows before destroying them.
 */
#include "core/state.h"

#include "core/hooks.h"
#include "platform/dialog.h"

namespace tsrn {

TTsrnBase* g_TsrnBase = nullptr;

TTsrnBase::TTsrnBase() {
    CreateModuleObjects();
}

TTsrnBase::~TTsrnBase() {
    Teardown();
}

void TTsrnBase::Teardown() {
    options.view.paintingSuspended = true;
    LeaveHelpMode();
    CloseToolWindows();
    hooks::EmptyTeardownHook();
    DestroyModuleObjects();
}

}  // namespace tsrn
