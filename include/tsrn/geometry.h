/*
 * Building a model and reading it back: the vertices, edges and faces of a layer's mesh, outline and point cloud.
 *
 * To build a model: Tsrn_CreateLayer; allocate and set the vertices; allocate and set the faces or edges; set face
 * attributes and materials if wanted; then, once for all layers, Tsrn_TransferDone. Give a mesh its faces, and an
 * outline its edges, before giving the same layer a point cloud: until then they count as one.
 *
 * What holds for these calls:
 *  - They return 1, or a count where they count. They return 0 and change nothing for a null pointer, an unknown layer,
 *    a layer without geometry of that kind, an index out of range or a count below 1.
 *  - Those that allocate or set return 0 for a landscape, whose mesh can only be read.
 *  - Indices begin at 0. A negative `index` argument stands for its absolute value.
 *  - A `count` above the number of elements is taken as that number.
 *  - Triples are in the order that TSRN_OPTION_AXIS_ORDER names. What is set goes through the layer's transform first;
 *    what is read back does not go through it again. A coordinate that is not a finite number is stored as 0.
 *  - Floats handed out are 0 or have a magnitude within 3e-37 to 3e38.
 */
#ifndef TSRN_GEOMETRY_H
#define TSRN_GEOMETRY_H

#include "tsrn/api.h"

/* Meshes. The corners of a face run clockwise seen from outside, in the model's right-handed, Z-up axes. */

/** @return The number of vertices. */
TSRN_API int Tsrn_VertexCount(const char* layer);

/** Gives the layer a mesh of `count` vertices at the origin. Fails when it has a mesh already. */
TSRN_API int Tsrn_AllocVertexs(const char* layer, int count);

/** One vertex. */
TSRN_API int Tsrn_GetVertex(int index, const char* layer, double xyz[3]);
TSRN_API int Tsrn_GetFloatVertex(int index, const char* layer, float xyz[3]);
TSRN_API int Tsrn_SetVertex(int index, const char* layer, const double xyz[3]);
TSRN_API int Tsrn_SetFloatVertex(int index, const char* layer, const float xyz[3]);

/** The first `count` vertices; the array holds 3 x count values. */
TSRN_API int Tsrn_GetAllVertices(const char* layer, int count, double* xyz);
TSRN_API int Tsrn_GetAllFloatVertices(const char* layer, int count, float* xyz);
TSRN_API int Tsrn_SetAllVertices(const char* layer, int count, const double* xyz);
TSRN_API int Tsrn_SetAllFloatVertices(const char* layer, int count, const float* xyz);

/** @return The number of triangles. */
TSRN_API int Tsrn_FaceCount(const char* layer);

/** Gives the mesh `count` triangles. A second call keeps the first `count` of those it has. */
TSRN_API int Tsrn_AllocFaces(const char* layer, int count);

/** The vertex indices of one triangle. An index that names no vertex is stored as 0. */
TSRN_API int Tsrn_GetFace(int index, const char* layer, int corners[3]);
TSRN_API int Tsrn_SetFace(int index, const char* layer, const int corners[3]);

/** The same for the first `count` triangles; the array holds 3 x count indices. */
TSRN_API int Tsrn_GetAllFaces(const char* layer, int count, int* corners);
TSRN_API int Tsrn_SetAllFaces(const char* layer, int count, const int* corners);

/* Outlines: vertices in space, joined by edges. The vertex calls work as those of a mesh. */

TSRN_API int Tsrn_2DVertexCount(const char* layer);
TSRN_API int Tsrn_2DAllocVertexs(const char* layer, int count);
TSRN_API int Tsrn_2DGetVertex(int index, const char* layer, double xyz[3]);
TSRN_API int Tsrn_2DGetFloatVertex(int index, const char* layer, float xyz[3]);
TSRN_API int Tsrn_2DSetVertex(int index, const char* layer, const double xyz[3]);
TSRN_API int Tsrn_2DSetFloatVertex(int index, const char* layer, const float xyz[3]);
TSRN_API int Tsrn_2DGetAllVertices(const char* layer, int count, double* xyz);
TSRN_API int Tsrn_2DGetAllFloatVertices(const char* layer, int count, float* xyz);
TSRN_API int Tsrn_2DSetAllVertices(const char* layer, int count, const double* xyz);
TSRN_API int Tsrn_2DSetAllFloatVertices(const char* layer, int count, const float* xyz);

/** @return The number of edges. */
TSRN_API int Tsrn_2DEdgeCount(const char* layer);

/** Gives the outline `count` edges. A second call keeps the first `count` of those it has. */
TSRN_API int Tsrn_2DAllocEdges(const char* layer, int count);

/** The vertex indices of one edge. An index that names no vertex is stored as 0. */
TSRN_API int Tsrn_2DGetEdge(int index, const char* layer, int ends[2]);
TSRN_API int Tsrn_2DSetEdge(int index, const char* layer, const int ends[2]);

/** The same for the first `count` edges; the array holds 2 x count indices. */
TSRN_API int Tsrn_2DGetAllEdges(const char* layer, int count, int* ends);
TSRN_API int Tsrn_2DSetAllEdges(const char* layer, int count, const int* ends);

/* Point clouds. The calls work as those of a mesh. */

TSRN_API int Tsrn_CloudVertexCount(const char* layer);
TSRN_API int Tsrn_CloudAllocVertexs(const char* layer, int count);
TSRN_API int Tsrn_CloudGetVertex(int index, const char* layer, double xyz[3]);
TSRN_API int Tsrn_CloudGetFloatVertex(int index, const char* layer, float xyz[3]);
TSRN_API int Tsrn_CloudSetVertex(int index, const char* layer, const double xyz[3]);
TSRN_API int Tsrn_CloudSetFloatVertex(int index, const char* layer, const float xyz[3]);
TSRN_API int Tsrn_CloudGetAllVertices(const char* layer, int count, double* xyz);
TSRN_API int Tsrn_CloudGetAllFloatVertices(const char* layer, int count, float* xyz);
TSRN_API int Tsrn_CloudSetAllVertices(const char* layer, int count, const double* xyz);
TSRN_API int Tsrn_CloudSetAllFloatVertices(const char* layer, int count, const float* xyz);

/**
 * Finishes a model that was built or changed by these calls. Before, a model that was built is neither written nor
 * shown; one that was read is written as it stands. It merges coincident vertices and drops degenerate and duplicate
 * faces, so vertices and faces may be renumbered; it deletes layers without geometry and sorts the rest by name. Hidden
 * layers stay hidden.
 */
TSRN_API void Tsrn_TransferDone(void);

#endif
