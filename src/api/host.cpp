#include "tsrn/host.h"

#include "api/call.h"
#include "platform/host_notifier.h"

using namespace tsrn;

int TsrnHost_PumpEvents() {
    return api::Call(0, [](TTsrnBase&) {
        PumpEvents();
        return 1;
    });
}

int TsrnHost_SetNotify(TsrnNotify notify, void* context) {
    return api::CallAtAnyTime(0, [&](TTsrnBase& state) {
        state.hostNotifier().listener = [notify, context](const Notification& posted) {
            notify(context, posted.window, posted.message, posted.event, posted.detail);
        };
        if (!notify) state.hostNotifier().listener = nullptr;
        return 1;
    });
}
