/*
 * Roaming cameras, which walk through the model in the OpenGL view, and the locks on any camera's rotation.
 *
 * Camera 0 is the main one. Eyes and targets are three doubles in the axis order of TSRN_OPTION_AXIS_ORDER. An up
 * vector is never reordered, and is (0, 1, 0) for an upright camera. Unless said otherwise a call returns 1, or 0 for a
 * bad index or a null pointer.
 *
 * Roaming cameras pass through walls, cannot be panned, and are not saved in files. They see the whole model before
 * them, but for what lies nearer than about a ten-thousandth of its size. Clearing the model, as every read does,
 * deletes them.
 */
#ifndef TSRN_ROAMING_H
#define TSRN_ROAMING_H

#include "tsrn/api.h"

/** The number of cameras, the main one included. */
TSRN_API int Tsrn_Roaming_Camera_Count(void);
/** Adds cameras, which have no place until Tsrn_Set_Roaming_Data. Returns the new number. */
TSRN_API int Tsrn_Add_Roaming_Cameras(int count);
/** Leaves only the main camera, and returns their number: 1. */
TSRN_API int Tsrn_Free_All_Roaming_Cameras(void);
/** Makes a camera the current one, which the view shows and all camera calls act on. */
TSRN_API int Tsrn_Switch_OGL_Camera(int camera);

/**
 * Where a camera stands. For a roaming camera, `asDrawn` = 0 gives its place after walking and turning; any other value
 * gives that of its last frame, with rotation and zoom applied.
 */
TSRN_API int Tsrn_Get_Roaming_Data(int camera, double* eye, double* target, double* up, int asDrawn);
/** Places a roaming camera, and resets its angles, zoom and field of view. 0 for the main camera or with no model. */
TSRN_API int Tsrn_Set_Roaming_Data(int camera, const double* eye, const double* target, const double* up);

/** These move the current camera: ahead and right on the level, up along z. 0 while the main camera is current. */
TSRN_API int Tsrn_Move_Roaming_AheadBack(double distance);
TSRN_API int Tsrn_Move_Roaming_RightLeft(double distance);
TSRN_API int Tsrn_Move_Roaming_UpDown(double distance);
/** Positive degrees turn to the right. */
TSRN_API int Tsrn_Move_Roaming_Turn(double degrees);

/** A camera's vertical field of view in degrees. Setting it neither limits it nor redraws. */
TSRN_API int Tsrn_Get_Roaming_FieldOfView(int camera, double* degrees);
TSRN_API int Tsrn_Set_Roaming_FieldOfView(int camera, double degrees);

/**
 * Holds a camera's angle about an axis (0 x, 1 y, 2 z) against the mouse and Tsrn_RotateCamera: with `lock` at its
 * present value, otherwise with `limit` between `minimum` and `maximum` degrees.
 */
TSRN_API int Tsrn_Set_Rotation_Lock(int camera, int axis, int lock, int limit, double minimum, double maximum);
TSRN_API int Tsrn_Get_Rotation_Lock(int camera, int axis, int* lock, int* limit, double* minimum, double* maximum);

#endif
