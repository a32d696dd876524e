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

/** Marks the declaration of an exported variable. */
#ifdef __cplusplus
#define TSRN_DATA TSRN_API
#else
#define TSRN_DATA extern TSRN_API
#endif

#endif
