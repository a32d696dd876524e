/*
 * The model's layers. A layer has a name, a material, a place in a hierarchy, and up to one mesh, one outline and one
 * point cloud that the calls of tsrn/geometry.h reach.
 *
 * A name has 1 to 79 characters and is compared without regard to case. Creating and renaming replace characters that
 * file formats cannot hold; the other calls take the name as the layer bears it (see Tsrn_GetNextLayer). A call that
 * fails returns 0 and changes nothing.
 */
#ifndef TSRN_LAYERS_H
#define TSRN_LAYERS_H

#include "tsrn/api.h"

/** The size of a buffer that receives a layer's name. */
#define TSRN_LAYER_NAME_SIZE 80

/** Identifies a layer until it is deleted or the model is cleared. Never 0. */
typedef int32_t TsrnLayer;

/** @return The number of layers. */
TSRN_API int Tsrn_LayerCount(void);

/**
 * Steps through the layers: pass 0 for the first, then each result for the one after it. After deleting a layer, begin
 * again with 0: a deleted one has no next.
 * @return The layer, whose name is copied out; 0 after the last, leaving `name` as it was.
 */
TSRN_API TsrnLayer Tsrn_GetNextLayer(TsrnLayer previous, char name[TSRN_LAYER_NAME_SIZE]);

/** @return The layer of that name, which is made, with the default material, when there is none. */
TSRN_API TsrnLayer Tsrn_CreateLayer(const char* name);

/** @return The renamed layer; 0 when another layer bears the new name. */
TSRN_API TsrnLayer Tsrn_ChangeLayerName(const char* name, const char* newName);

/**
 * Deletes a layer with its geometry. Other layers without geometry go with it, and the rest are sorted by name.
 * @return 1; 0 for a model without geometry and for a landscape.
 */
TSRN_API int Tsrn_DeleteLayer(const char* name);

/**
 * Sets the matrix that is applied to every position, normal and pivot set on this layer from now on, before the axis
 * order. Data already stored is not transformed, and the corners of faces keep the order in which they are set: with a
 * matrix that mirrors, reverse it. The matrix is given row by row, with the translation in elements 3, 7 and 11.
 */
TSRN_API int Tsrn_SetLayerTransform(const char* name, const float matrix[16]);

/** @return 1 when the layer is shown and written, 0 when not, -1 on failure. */
TSRN_API int Tsrn_GetLayerOutputFlag(const char* name);

/**
 * A flag of 1 or more has the layer shown, once the view is next drawn, and written. A layer is switched on when it
 * gets its first geometry. From then on one that is off stays off, also when it gets more, until this call or
 * Tsrn_Remove_Layers_Watertight_Check.
 */
TSRN_API void Tsrn_SetLayerOutputFlag(const char* name, int flag);

/** Sets the name, of which 10 characters are kept, for layers that a file leaves unnamed. Empty restores "Object". */
TSRN_API void Tsrn_SetDefaultLayerName(const char* name);

/**
 * Copies out the name of the layer's parent, or an empty text when it has none.
 * @return The layer itself, not its parent.
 */
TSRN_API TsrnLayer Tsrn_GetLayerParent(const char* name, char parentName[TSRN_LAYER_NAME_SIZE]);

/**
 * Makes the layer the last child of another, or, with an empty parent name, the last at the top level. The library
 * never shows this tree, and makes none for a file of 3,000 or more layers that brings no hierarchy of its own.
 * @return The layer; 0 when the parent is the layer itself or lies beneath it.
 */
TSRN_API TsrnLayer Tsrn_SetLayerParent(const char* name, const char* parentName);

/** Copies out the layer's pivot in the axis order. @return Always 0, also on success. */
TSRN_API int Tsrn_GetLayerPivotPoint(const char* name, double point[3]);

/** Sets the layer's pivot as a vertex is set. @return Always 0, also on success. */
TSRN_API int Tsrn_SetLayerPivotPoint(const char* name, const double point[3]);

/** Deletes the layer's outlines, then does as Tsrn_Erase_Empty_Layers. Not for a landscape. */
TSRN_API void Tsrn_Erase_Lines(const char* name);

/** Deletes the outlines of every layer. Not for a landscape. */
TSRN_API void Tsrn_Erase_All_Lines(void);

/** Deletes the layer's point clouds, then does as Tsrn_Erase_Empty_Layers. Not for a landscape. */
TSRN_API void Tsrn_Erase_Clouds(const char* name);

/** Deletes the point clouds of every layer. Not for a landscape. */
TSRN_API void Tsrn_Erase_All_Clouds(void);

/** Deletes the layers without geometry, when the model has more than one layer. */
TSRN_API void Tsrn_Erase_Empty_Layers(void);

/**
 * Counts and measures a layer. `counts` gets 5 numbers: cloud points, line vertices, mesh vertices, line edges, faces.
 * `bounds` gets 6, in the model's own axes: least and greatest x, then y, then z.
 * @return 1; or 0, with zeros in the arrays, when there is no such layer.
 */
TSRN_API int Tsrn_Get_Layer_MinMax(const char* layerName, int* counts, double* bounds);

#endif
