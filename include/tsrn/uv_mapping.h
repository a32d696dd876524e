/* Making texture coordinates by projection. Meshes are not unwrapped. */
#ifndef TSRN_UV_MAPPING_H
#define TSRN_UV_MAPPING_H

#include "tsrn/api.h"

/** Each face is seen from the front, back, right, left, top or bottom: the first within 75 degrees of its normal. */
#define TSRN_UV_PLANAR 0
/** u runs about the z axis from a seam towards +y, and v upward. Faces that look up or down are planar. */
#define TSRN_UV_CYLINDRICAL 1
/** u runs about the z axis from a seam towards +y, and v from the lower pole to the upper. */
#define TSRN_UV_SPHERICAL 2

/**
 * Gives each mesh of the layer coordinates that span 0 to 1 over its own bounds (a face across a seam reaches beyond
 * 1), and applies the layer's Tsrn_Set_UV_Transform. No result lies further from 0 than four times the larger scale.
 * @return The number of meshes, but at most 1 for TSRN_UV_PLANAR; 0 when there is none, or for a landscape.
 */
TSRN_API int Tsrn_Create_UV_Coordinates(const char* layer, int kind);

/** @return The number of meshes of the layer. */
TSRN_API int Tsrn_Remove_UV_Coordinates(const char* layer);

/**
 * Opens the tool window "Create UV Coordinates" and returns at once. There the user chooses each layer's images,
 * transform and projection, and saves or reads these settings as a .tuv file. The window lasts until the model is
 * cleared or its layers are merged. Does nothing without geometry, or for a landscape.
 */
TSRN_API void Tsrn_Create_UV_Dialog(void);

#endif
