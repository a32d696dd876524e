/* Starting and stopping the library. */
#ifndef TSRN_LIFECYCLE_H
#define TSRN_LIFECYCLE_H

#include "tsrn/api.h"

/**
 * Starts the library with an empty model and every option at its default. No display is needed.
 * @return 1 when the library runs, also when it already did; 0 when it could not be started.
 */
TSRN_API int Tsrn_Start(void);

/**
 * Frees the model, closes the library's windows and forgets every setting.
 * @return 1; 0 when the library was not running, or cannot stop because one of its modal dialogs is open.
 */
TSRN_API int Tsrn_Stop(void);

#endif
