/*
 * The pseudo-2D extruder thickens an open surface into a closed solid: a second skin, and walls along the rim.
 *
 * Start it, choose a layer, turn the view until the direction of extrusion points up the screen and mark that, extrude,
 * and stop it. Without a marking the direction is z. From a marking to the stop, the layer's vertices are in the frame
 * of the marked plane, also for every other call. Positions are x, y, z whatever the axis order; angles are degrees.
 *
 * While it runs, no meshes are joined by a merge.
 *
 * All calls after Tsrn_ExtrudePseudo2D_SetLayer below do nothing until a layer has been chosen.
 */
#ifndef TSRN_PSEUDO2D_H
#define TSRN_PSEUDO2D_H

#include "tsrn/api.h"
#include "tsrn/layers.h"

#define TSRN_PSEUDO2D_FOLLOW 0      /**< Both skins follow the surface. */
#define TSRN_PSEUDO2D_FLAT_TOP 1    /**< The upper skin is flat, measured from the layer's highest point. */
#define TSRN_PSEUDO2D_FLAT_BOTTOM 2 /**< The lower skin is flat, measured from the layer's lowest point. */

/** @return 1; 0 when it is running already, without geometry, for a landscape, or for extruded outlines or text. */
TSRN_API int Tsrn_ExtrudePseudo2D_Start(void);

/**
 * Keeps the solids, and returns every vertex to world coordinates; one that another call has moved since the start
 * goes back to where it was. The extruder must be stopped even if the model has been cleared.
 * @return 1; 0 when it is not running.
 */
TSRN_API int Tsrn_ExtrudePseudo2D_Stop(void);

/**
 * Chooses the layer to work on. Each keeps its own plane, values and view.
 * @return The layer; 0, with none chosen, when no layer has the name.
 */
TSRN_API TsrnLayer Tsrn_ExtrudePseudo2D_SetLayer(const char* layer);

/** Writes the layer's least x, y and z, then its greatest, in the plane's frame. */
TSRN_API void Tsrn_ExtrudePseudo2D_Get_Mesh_Size(double extents[6]);

/** Adds the camera's turn to the plane's, rounded down to whole degrees, and sets the camera's angles to 0. */
TSRN_API void Tsrn_ExtrudePseudo2D_Mark(void);

/** Gives the plane's turn back to the camera. */
TSRN_API void Tsrn_ExtrudePseudo2D_Clear(void);

/** Sets the plane's angles, or with `relative` adds to them, and then marks. */
TSRN_API void Tsrn_ExtrudePseudo2D_SetRotateAngles(int relative, double x, double y, double z);

/** Writes the plane's angles, those about x and y negated. */
TSRN_API void Tsrn_ExtrudePseudo2D_GetRotateAngles(double* x, double* y, double* z);

/**
 * Makes solids of the layer's meshes, but for those it has made already. They keep texture coordinates, and lose
 * normals, quads and the colours of faces and corners.
 * @param type           A TSRN_PSEUDO2D_ constant.
 * @param thickness      From the first skin to the second; negative for downward.
 * @param adjustLocation From the surface to the first skin.
 */
TSRN_API void Tsrn_ExtrudePseudo2D_Extrude(int type, double thickness, double adjustLocation);

/** Gives the layer's solids other values. */
TSRN_API void Tsrn_ExtrudePseudo2D_Redo(int type, double thickness, double adjustLocation);

/** Brings the layer's surfaces back. */
TSRN_API void Tsrn_ExtrudePseudo2D_Undo(void);

/** The values last given for the layer. Without a layer the type is -1. */
TSRN_API int Tsrn_ExtrudePseudo2D_GetTypeFlag(void);
TSRN_API double Tsrn_ExtrudePseudo2D_GetThickness(void);
TSRN_API double Tsrn_ExtrudePseudo2D_GetAdjustLocation(void);

#endif
