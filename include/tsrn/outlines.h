/* Handing flat outlines to the library. */
#ifndef TSRN_OUTLINES_H
#define TSRN_OUTLINES_H

#include "tsrn/api.h"

/**
 * Adds an outline to an existing layer. Not for a landscape.
 * @param xyz    3 * count values, x, y and z of each point whatever the axis order; count is at least 2.
 * @param closed Not 0: with three points or more, the last is joined to the first.
 * @return 1, or 0 when nothing was added.
 */
TSRN_API int Tsrn_Set_2D_Outline(const char* layerName, int count, const double* xyz, int closed);

/** Tsrn_Set_2D_Outline with floats. */
TSRN_API int Tsrn_Set_2D_FloatOutline(const char* layerName, int count, const float* xyz, int closed);

#endif
