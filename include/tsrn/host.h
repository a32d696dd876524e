/*
 * The two calls that stand in for a message queue.
 *
 * A host whose main loop is Qt's or GLib's (GTK) drives the library's windows and timers without doing anything. Any
 * other host calls TsrnHost_PumpEvents from its own loop.
 */
#ifndef TSRN_HOST_H
#define TSRN_HOST_H

#include "tsrn/api.h"

/**
 * Handles the waiting events of the library's windows, runs its timers that are due and delivers notifications. It
 * never waits: call it some 60 times a second while the view is shown. It also works with no display.
 * @return 1, or 0 when the library is not running.
 */
TSRN_API int TsrnHost_PumpEvents(void);

/**
 * Receives a notification of the view. It is called from the event loop and may make any call of the library.
 * @param context As given to TsrnHost_SetNotify.
 * @param window, message As given to Tsrn_Init_Mesh_Location.
 * @param event 3: a mesh location's end point was set; 1000 + i: measurement line i was picked; 2000 + i: billboard i.
 * @param detail Always 1.
 */
typedef void (*TsrnNotify)(void* context, uintptr_t window, int message, int event, int detail);

/**
 * Names the function that receives notifications until the library stops; NULL for none.
 * @return 1, or 0 when the library is not running.
 */
TSRN_API int TsrnHost_SetNotify(TsrnNotify notify, void* context);

#endif
