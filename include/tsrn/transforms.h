/*
 * Measuring, moving, scaling, mirroring and turning the whole model. Layer pivots, texts and the cameras and lights of
 * a scene go with it.
 *
 * Points are in the model's own frame, (x, y, z) with Z up, whatever the axis order of option 51. The calls that change
 * the model do nothing without geometry, before Tsrn_TransferDone, while the pseudo-2D extruder runs, and for a
 * landscape. None can be undone, and a rotation, scaling or snap that is open in the vertex tool ends with Okay. A
 * value that is not a finite number counts as 0.
 */
#ifndef TSRN_TRANSFORMS_H
#define TSRN_TRANSFORMS_H

#include "tsrn/api.h"

/**
 * Gives min x, max x, min y, max y, min z, max z, hidden layers included; six zeros without a finished model. Vertices
 * that the host has set count after the next Tsrn_TransferDone.
 */
TSRN_API void Tsrn_GetObjectMinMax(double minMax[6]);

/** Gives the middle of those extents; three zeros without a finished model. */
TSRN_API void Tsrn_GetObjectCenter(double center[3]);

/** Moves the lowest corner of the extents to the origin. */
TSRN_API void Tsrn_SetObject_Min000(void);

/** Moves the lowest corner of the extents to `point`. */
TSRN_API void Tsrn_SetObject_MinXYZ(const double point[3]);

/** Moves the model so that what was at `point` is at the origin. */
TSRN_API void Tsrn_SetObjectCenter(const double point[3]);

/** Moves the middle of the extents to the origin. */
TSRN_API void Tsrn_SetObject_XYZCenter(void);

/** Centres the model on the Z axis, at its present height. */
TSRN_API void Tsrn_SetObject_XYCenter_ZNoChange(void);

/** Centres the model on the Z axis and stands it on z = 0. */
TSRN_API void Tsrn_SetObject_XYCenter_Z0(void);

/** Stands the model on z = 0. */
TSRN_API void Tsrn_SetObject_XYNoChange_Z0(void);

/**
 * Scales about the origin; a factor of magnitude below 1e-9 counts as 1. Normals follow an uneven stretch. A negative
 * factor moves only the vertices and so turns solids inside out: mirror instead.
 */
TSRN_API void Tsrn_ScaleObject(const double factors[3]);

/** Mirror about the middle of the extents. Faces and normals keep pointing outwards. */
TSRN_API void Tsrn_MirrorObjectX(void);
TSRN_API void Tsrn_MirrorObjectY(void);
TSRN_API void Tsrn_MirrorObjectZ(void);

/**
 * Turn about the middle of the extents or, with option 181, the origin. "Plus" is anticlockwise seen from the positive
 * end of the axis. Coordinates of magnitude below 1e-6 become 0.
 */
TSRN_API void Tsrn_RotateObjectX_90Minus(void);
TSRN_API void Tsrn_RotateObjectX_90Plus(void);
TSRN_API void Tsrn_RotateObjectX_180(void);
TSRN_API void Tsrn_RotateObjectY_90Minus(void);
TSRN_API void Tsrn_RotateObjectY_90Plus(void);
TSRN_API void Tsrn_RotateObjectY_180(void);
TSRN_API void Tsrn_RotateObjectZ_90Minus(void);
TSRN_API void Tsrn_RotateObjectZ_90Plus(void);
TSRN_API void Tsrn_RotateObjectZ_180(void);

/** Turns the model by the angles of the view's camera, which become 0: it now lies as it was seen. */
TSRN_API void Tsrn_RotateObjectXYZ(void);

/** Flattens the model: every vertex, pivot and text gets z = 0, and normals become those of the flat faces. */
TSRN_API void Tsrn_ZeroAll_Z(void);

#endif
