/*
 * The camera, which both views share. The main camera looks at a view point from a distance, and the model is turned
 * about that point by three angles in degrees: about z first, then x, then y. With all three 0 it is seen from the
 * front, along +y with z up. Points are in the model's own axes, whatever the axis order of the interface.
 *
 * The calls need a model that was read or finished with Tsrn_TransferDone. Those that move the camera redraw the view,
 * and do nothing while TSRN_OPTION_MOUSE_MODE is 1 or 3. Those that return an int give 1 for success and otherwise 0.
 * A null pointer is never written to.
 */
#ifndef TSRN_CAMERA_H
#define TSRN_CAMERA_H

#include "tsrn/api.h"

/** The six standard views of the main camera. From the top the angles are (90, 0, 0), from the right (0, 0, -90). */
TSRN_API void Tsrn_ViewFront(void);
TSRN_API void Tsrn_ViewBack(void);
TSRN_API void Tsrn_ViewRight(void);
TSRN_API void Tsrn_ViewLeft(void);
TSRN_API void Tsrn_ViewTop(void);
TSRN_API void Tsrn_ViewBottom(void);

/**
 * 0 for perspective, 1 for a parallel projection, which also shows what lies behind the eye. A new model starts in
 * perspective.
 */
TSRN_API void Tsrn_ViewType(int type);

/** One step, whose size is a share of the initial distance: see Tsrn_SetCameraZoomSpeed. */
TSRN_API void Tsrn_ZoomIn(void);
TSRN_API void Tsrn_ZoomOut(void);

/** Back to the front view of the whole model, with the first field of view and speeds. */
TSRN_API void Tsrn_ZoomReset(void);

/** Brings the model's centre to the middle of the view, horizontally or vertically. */
TSRN_API void Tsrn_CenterX(void);
TSRN_API void Tsrn_CenterZ(void);

/** Moves the main camera `dx` pixels to the right and `dy` up, so the model moves the other way. `flag` is ignored. */
TSRN_API void Tsrn_PanCamera(int flag, int dx, int dy);

/** Obsolete: gives zeros, and says so in a message. The pan is part of the view point. */
TSRN_API void Tsrn_GetCameraPan(int* x, int* y);

/** The point that is looked at; zeros on failure. It cannot be set while TSRN_OPTION_VIEW_PINNED_CENTER is on. */
TSRN_API int Tsrn_GetCameraViewPoint(double* x, double* y, double* z);
TSRN_API int Tsrn_SetCameraViewPoint(double x, double y, double z);

/** Each angle lies within -180 to 180. They are as set; after a turn with the mouse they may be another triple for the
 *  same view, such as (180, 180, 0) for the back. Nothing is written unless all three pointers are given. */
TSRN_API void Tsrn_GetCameraAngles(double* x, double* y, double* z);

/** Sets the angles, or with `relative` adds to them. Rotation locks and limits hold. */
TSRN_API void Tsrn_RotateCamera(int relative, double x, double y, double z);

/** How fast a drag turns the model: 1 is one degree for each pixel, 0 a tenth. Any other speed reads as 0. */
TSRN_API int Tsrn_GetCameraRotateSpeed(int* fast);
TSRN_API int Tsrn_SetCameraRotateSpeed(int fast);

/** The same in degrees for each pixel. The sign is dropped; 360 or more counts as 0. */
TSRN_API void Tsrn_Camera_Rotate_Set_Speed(double step);

/** The distance that a reset returns to. In perspective, OpenGL draws nothing but the model beyond 100 times this. */
TSRN_API int Tsrn_GetCameraInitialDistance(double* distance);
TSRN_API int Tsrn_SetCameraInitialDistance(double distance);

/** From the eye to the view point. Reading it fails too while TSRN_OPTION_MOUSE_MODE is 1 or 3. */
TSRN_API int Tsrn_GetCameraDistance(double* distance);
TSRN_API int Tsrn_SetCameraDistance(double distance);

/**
 * 0 to 5, for zoom steps of 0.01, 0.05, 0.1, 0.5, 1 and 5 percent of the initial distance. While
 * TSRN_OPTION_VIEW_ADAPTIVE_ZOOM is on, zooming changes it to suit the distance. A number beyond the range counts as
 * the nearest. When the getter fails it returns -1.
 */
TSRN_API int Tsrn_GetCameraZoomSpeed(int* speed);
TSRN_API int Tsrn_SetCameraZoomSpeed(int speed);

/** The vertical angle of the OpenGL view, held within 0 to 180 degrees; at first 30. */
TSRN_API int Tsrn_GetCameraFieldOfView(double* degrees);
TSRN_API int Tsrn_SetCameraFieldOfView(int relative, double degrees);

/** By how much each move of a field-of-view drag changes it; at first 0.1 degrees. The sign is dropped. */
TSRN_API float Tsrn_No_Ctrl_Key_FOV_Get_Step(void);
TSRN_API void Tsrn_No_Ctrl_Key_FOV_Set_Step(float degrees);

/**
 * Adds (-x, -y, z) to the angles at once and again after every `seconds` (0 stands for 0.01), until it is stopped, a
 * mouse button is pressed in the view, or nothing is visible. It needs an event loop: see tsrn/host.h.
 */
TSRN_API void Tsrn_Revolve_Camera_Start(double x, double y, double z, double seconds);
TSRN_API void Tsrn_Revolve_Camera_Stop(void);

/**
 * The same, but only the ticks turn the model, each as a drag by these pixels would. Either start or stop ends the
 * other.
 */
TSRN_API void Tsrn_Rotate_Camera_Simulation_Start(int dx, int dy, double seconds);
TSRN_API void Tsrn_Rotate_Camera_Simulation_Stop(void);

#endif
