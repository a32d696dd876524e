/* What every header of the interface needs. Programs include "tsrn/tsrn.h". */
#ifndef TSRN_API_H
#define TSRN_API_H

#include <stdint.h>

/** Marks a call of the interface: exported, with C linkage. */
#ifdef __cplusplus
#define TSRN_API extern "C" __attribute__((visibility("default")))
#else
#define TSRN_API __attribute__((visibility("default")))
#endif

#endif
