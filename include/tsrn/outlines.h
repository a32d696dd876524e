/* Solids from flat outlines. */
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

/**
 * Replaces the model by the solids of its outlines. Each outline is laid flat at the z of its first point and raised by
 * `height` (0 counts as 1; a negative height goes down). A closed one becomes a closed solid and an open one a wall;
 * one outline never cuts a hole into another. Meshes and point clouds are deleted.
 *
 * An open outline on a layer named "Bevel_L" is a profile that continues every solid below its outline: from one point
 * to the next, x moves the wall inward and y moves it up.
 * @return 1; 0, leaving the model empty, when it holds no outline.
 */
TSRN_API int Tsrn_Transfer_2D_Outline_Done(double height);

#endif
