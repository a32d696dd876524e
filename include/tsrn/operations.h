/*
 * Commands that rework the model between a read and a write: merging, quads, dividing, turning faces over, and the
 * search for holes. They do nothing without geometry or for a landscape, and none can be undone.
 *
 * While a tool is active (editing, turning surfaces over, reduction), quads are neither made nor taken apart and holes
 * are not looked for. Merging, and dividing by colours or layers, end an edit tool first.
 */
#ifndef TSRN_OPERATIONS_H
#define TSRN_OPERATIONS_H

#include "tsrn/api.h"
#include "tsrn/layers.h"

/**
 * Joins the records of each shown layer into one mesh, one outline and one cloud, and welds their vertices: within
 * `tolerance` on each axis when `useTolerance` is not 0, else within 1e-8. A vertex joins the first one so near
 * that stays, and no two that stay are so near. The tolerance is kept for Tsrn_MergeObjects; it is 0.0001 at first.
 */
TSRN_API void Tsrn_MergeVertices(int useTolerance, const double tolerance[3]);

#define TSRN_MERGE_SELECTED 0      /**< The layers whose output flag is set. */
#define TSRN_MERGE_ALL 1           /**< All layers, into the first. */
#define TSRN_MERGE_SAME_MATERIAL 2 /**< Each layer into the first one with its material. */

/**
 * Merges layers. The user is asked first unless option 93 is 0; without a display the answer is no. When one layer is
 * left, it is made opaque. A mesh without vertex colours that joins one with them takes its old layer's colour, and one
 * without vertex normals gets those of its old layer's smoothing. Except with TSRN_MERGE_SELECTED, hidden layers are
 * taken in too, and the layer that stays keeps its own output flag. It does nothing on a model that was extruded from
 * text, a picture or outlines: write that, and read it again.
 *
 * Vertices are welded within 1e-8. Then open sides of faces, the nearest first, close up within the tolerance that is
 * kept and a quarter of their length, unless a face would be lost. Outlines and single corners do so within that, a
 * thousandth of the whole and a quarter of the edges there.
 */
TSRN_API void Tsrn_MergeObjects(int mode);

/** Pairs triangles into flat, convex quads, within the limits of Tsrn_SetTriQuadAngle and Tsrn_SetTriQuadEdgeAngle. */
TSRN_API void Tsrn_MakeQuads(void);

/** Makes two single triangles of every quad. */
TSRN_API void Tsrn_DeleteQuads(void);

#define TSRN_DIVIDE_IN_3 0 /**< Around the centroid. */
#define TSRN_DIVIDE_IN_4 1 /**< At the midpoints of the sides. */
#define TSRN_DIVIDE_IN_6 2 /**< Both. */

/**
 * Divides every triangle of a layer. Texture coordinates are interpolated; normals and colours are dropped, and the
 * material's smoothing angle is lowered to where hard edges of the normals begin. If the layer had quads, its new
 * triangles are paired as by Tsrn_MakeQuads.
 */
TSRN_API void Tsrn_DivideTriangles(const char* layer, int mode);

/**
 * Makes a layer for each face colour of a layer's mesh. The lowest colour, by red, green and blue, stays on the layer;
 * the others go to "layer_1", "layer_2", ..., with as many digits as the last one needs. Names in use are skipped.
 * The parts of a hidden layer are hidden.
 */
TSRN_API void Tsrn_DivideFaceColors(const char* layer);

/**
 * Names the layer to which Tsrn_DivideFaceLayerPointers will move a face; 0, or a layer that is deleted
 * before then, leaves it where it is.
 * @return 1; 0 when there is no such face.
 */
TSRN_API int Tsrn_SetFaceLayerPointer(int face, const char* layer, TsrnLayer target);

/** The same for the first `count` faces. */
TSRN_API int Tsrn_SetAllFaceLayerPointers(const char* layer, int count, const TsrnLayer* targets);

/**
 * Moves the faces of a layer's mesh to the layers named for them. Where such a layer has a mesh, they come before its
 * own faces and share no vertex with them until Tsrn_MergeVertices. Layers without geometry are then deleted.
 */
TSRN_API void Tsrn_DivideFaceLayerPointers(const char* layer);

/** Makes every layer with texture coordinates white, so that no colour tints its texture. */
TSRN_API void Tsrn_Set_White_For_UV_Layers(void);

/** Each layer's transparency t becomes 1 - t. */
TSRN_API void Tsrn_Invert_All_Layer_Transparencies(void);

/** Each layer's transparency becomes 0. */
TSRN_API void Tsrn_Make_All_Layers_Opaque(void);

/**
 * Switches on or off the mode in which a click in the view turns a surface over. Merging layers and reading end it too.
 */
TSRN_API void Tsrn_AlignActivate(void);

/**
 * In that mode: asks, then gives each connected surface of the shown layers one winding. A closed one ends facing
 * outward, and the cavity of a hollow solid inward; see docs/after-a-read.md.
 */
TSRN_API void Tsrn_AlignPresetNormals(void);

/** Switches between showing the layer being aligned and showing all. */
TSRN_API void Tsrn_AlignShowAll(void);

/** Switches between turning the clicked face and turning its whole surface. */
TSRN_API void Tsrn_AlignFlipOne(void);

/** In that mode: chooses the layer being aligned. */
TSRN_API void Tsrn_AlignSelectLayer(const char* layer);

/**
 * Turns every face of a layer's mesh over, in any mode.
 * @return The layer; 0 when it has no mesh.
 */
TSRN_API TsrnLayer Tsrn_AlignDoLayerFlip(const char* layer);

#define TSRN_MESHES_OPEN_AND_BRANCHED (-2) /**< Holes, and edges in three or more faces. */
#define TSRN_MESHES_OPEN (-1)              /**< Some edge lies in one face only. */
#define TSRN_MESHES_UNCHECKED 0            /**< No mesh is shown, or a tool is active. */
#define TSRN_MESHES_CLOSED 1               /**< Every edge lies in two faces. */
#define TSRN_MESHES_CLOSED_BUT_BRANCHED 2  /**< No holes, but edges in three or more faces. */

/**
 * Checks each mesh of the shown layers by itself. Nothing is repaired.
 * @return One of the TSRN_MESHES_ values.
 */
TSRN_API int Tsrn_Check_For_Watertight_Meshes(void);
TSRN_API int Tsrn_Check_For_Water_Tight_Meshes(void);

/** Adds the rims of all holes as red lines on the layer "Edges_For_Holes". */
TSRN_API void Tsrn_Make_Edges_For_Holes_Layer(void);

/** Adds the edges in three or more faces as green lines on the layer "Edges_Shared_With_3_Or_More". */
TSRN_API void Tsrn_Make_Edges_For_Shared_Edges_Layer(void);

/** Deletes those two layers. Empty layers go with them, and all others are shown, hidden ones too. */
TSRN_API void Tsrn_Remove_Layers_Watertight_Check(void);
TSRN_API void Tsrn_Remove_Layers_Water_Tight_Check(void);

#endif
