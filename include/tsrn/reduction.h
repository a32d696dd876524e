/*
 * Polygon reduction: start it, try a level for each layer, and stop it. Meanwhile the OpenGL view shows the levels,
 * while the software view and all other calls still see the full meshes. Clearing the model discards the levels.
 *
 * Vertices are removed and never moved. Flat sides and straight edges go first, so a box keeps its shape down to its
 * eight corners, and the rim of an open mesh goes last. No face is folded over and a closed mesh stays closed, unless
 * the level leaves too few vertices for the holes that run through it. A small separate part vanishes whole. Each mesh
 * is reduced on its own, so the layers of one body may part once their rims lose vertices. A level that
 * leaves an open mesh little more than the vertices of its rim flattens it.
 *
 * Texture coordinates and corner colours stay in place, on each side of a seam. Only where a vertex leaves its seam do
 * those on the other side stretch a little.
 */
#ifndef TSRN_REDUCTION_H
#define TSRN_REDUCTION_H

#include "tsrn/api.h"

/**
 * Works out the order in which the meshes of the shown layers lose their vertices. This cannot be aborted, and it takes
 * all quads and vertex normals from those layers even if no level is applied. Does nothing for a landscape, for
 * extruded outlines or text, or while another tool is active.
 * @param showStatusBar Not 0: the status bar shows the progress even if it is otherwise hidden.
 */
TSRN_API void Tsrn_StartReducePolygons(int showStatusBar);

/**
 * Gives the layer's full counts and those of its level. Writes nothing unless the reduction is running and there are
 * all four places. Without OpenGL, `keptFaces` does not follow the level.
 */
TSRN_API void Tsrn_GetReducePolygonsData(const char* layer, unsigned* vertices, unsigned* faces, unsigned* keptVertices,
                                         unsigned* keptFaces);

/** Sets the most vertices that each mesh of the layer keeps. A negative number counts as 3. */
TSRN_API void Tsrn_SetReducePolygonsNumber(const char* layer, int vertices);

/** @param apply Not 0: each mesh is replaced by its level, unless that has no face left. */
TSRN_API void Tsrn_StopReducePolygons(int apply);

#endif
