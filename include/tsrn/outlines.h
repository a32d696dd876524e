/* Solids from flat outlines, and outlines from the view. */
#ifndef TSRN_OUTLINES_H
#define TSRN_OUTLINES_H

#include "tsrn/api.h"

/**
 * Adds an outline to an existing layer. Not for a landscape. Each stays apart, to be extruded by itself: the calls of
 * tsrn/geometry.h see only one of a layer's, unless Tsrn_MergeVertices joins them.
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
 * one outline never cuts a hole into another. A closed one that crosses itself may end as a wall without its last side.
 * Meshes and point clouds are deleted.
 *
 * Of the lines that were read or merged, each that was drawn closed becomes a solid, also where others share its
 * corners and sides. The rest are cut where they branch, and joined where two ends meet, or miss each other by less
 * than a millionth of the drawing's size and a hundredth of their edges. Where shapes lie very far apart, that size is
 * their own without the room between them, or a thousandth of the whole if this is larger.
 *
 * An open outline on a layer named "Bevel_L" is a profile that continues every solid below its outline: from one point
 * to the next, x moves the wall inward and y moves it up.
 * @return 1; 0, leaving the model empty, when it holds no outline or is a landscape.
 */
TSRN_API int Tsrn_Transfer_2D_Outline_Done(double height);

/**
 * Replaces the model by flat outlines around what the camera sees of each shown, opaque layer. The layers keep their
 * names and colours. The unit is a pixel of a picture that has the view's shape and fills the screen, or 1920 by
 * 1080 without a display. Needs no window, but OpenGL, which starts when option 78 is written.
 * @return 1; 0 for a landscape, while a tool is active or when the view cannot be drawn, and, leaving the model empty,
 *         when nothing of it is in view.
 */
TSRN_API int Tsrn_Convert_3D_To_2D(void);

#endif
