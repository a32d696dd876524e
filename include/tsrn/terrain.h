/*
 * Landscapes: models that are a regular grid of heights.
 *
 * Row 0 is the southern edge and column 0 the western one; a cell lies at x = column * dx, y = row * dy. The model's
 * only layer holds the material and a mesh of two triangles between the grid's corners; the heights are reached through
 * the calls below. Writing a landscape in a mesh format asks for the vertex interval in a dialog. Without a display the
 * proposed interval is taken, and the write fails when the result is over the format's limits.
 */
#ifndef TSRN_TERRAIN_H
#define TSRN_TERRAIN_H

#include "tsrn/api.h"

/** The number of columns and rows. @return 1; 0 when the model is no landscape or a pointer is null. */
TSRN_API int Tsrn_GetDemSize(int* columns, int* rows);

/** The distance between columns and between rows. @return As Tsrn_GetDemSize. */
TSRN_API int Tsrn_GetDemSpacing(double* dx, double* dy);

/** The lowest and the highest height. @return As Tsrn_GetDemSize. */
TSRN_API int Tsrn_GetDemMinMax(double* min, double* max);

/** The height of one cell. @return As Tsrn_GetDemSize; 0 also for a cell outside the grid. */
TSRN_API int Tsrn_GetDemHeight(int column, int row, float* height);

/** The entries of the DEM colour map. 0 to 3 are the bands below sea level. */
enum {
    TSRN_DEM_COLOR_SEA_LEVEL = 4,
    TSRN_DEM_COLOR_FIRST_LAND = 5,
    TSRN_DEM_COLOR_LAST_LAND = 243,
    TSRN_DEM_COLOR_BACKGROUND = 244, /**< Also cells without data. OpenGL's background is TSRN_COLOR_BACKGROUND. */
    TSRN_DEM_COLOR_COUNT = 256
};

/**
 * Gets or sets an entry of the DEM colour map, as red, green and blue in 0..1. No landscape is needed; one that is
 * shown is redrawn.
 * @return 1; 0 for an index outside 0..255 or a null pointer.
 */
TSRN_API int Tsrn_GetDemColorMap(int index, float rgb[3]);
TSRN_API int Tsrn_SetDemColorMap(int index, const float rgb[3]);

/**
 * Makes the bitmap that Tsrn_GetDemClip paints, in place of any earlier one. `bits` is 8 or 24; any other value gives
 * 32. A side is cut to 23,170. The bitmap goes with the model.
 * @return 1; 0 when the model is no landscape or a side is below 1.
 */
TSRN_API int Tsrn_CreateDemBitmap(int bits, int width, int height);
TSRN_API void Tsrn_DeleteDemBitmap(void);

/**
 * Paints a map of the landscape, one pixel to a cell and north up, into the DEM bitmap, and copies that to the top
 * left of `window`, an X11 window id. The map starts `x0` cells from the west and `y0` cells from the north.
 * @return 1, also when the window cannot be drawn on; 0 without a landscape, a DEM bitmap or a window, or when `x0` or
 *         `y0` is negative.
 */
TSRN_API int Tsrn_GetDemClip(uintptr_t window, int x0, int y0);

/** Where a contour map's palette begins. */
enum {
    TSRN_CONTOUR_SEA_AT_COLOR_4 = 0,    /**< 0..3 lie below sea level, 4 at it, and the land starts at 5. */
    TSRN_CONTOUR_SEA_AT_COLOR_0 = 1,    /**< 0 is sea level and all below it. */
    TSRN_CONTOUR_MINIMUM_AT_COLOR_0 = 2 /**< 0 is the lowest height, or sea level when that is higher. */
};

/**
 * Writes the landscape as an 8-bit BMP, one pixel to a cell and north up, without a dialog. One palette index stands
 * for `factor1` of height below sea level and for `factor2` above it; their signs are ignored and 0 counts as 1.
 * Nothing is written when the model is no landscape.
 */
TSRN_API void Tsrn_WriteDemContourMap(const char* fileName, int mode, float factor1, float factor2);

/*
 * From meshes to a grid. The meshes of the layers that have their output flag are sampled from above: each point of
 * the grid takes the highest surface over it, or the lowest z of the meshes where there is none. Lines, point clouds
 * and triangles under about 0.001 across are not sampled.
 *
 * These three calls are refused when the model is empty or a landscape, or while a tool is working on it.
 */

/**
 * The extents of the sampled meshes: minimum, maximum and size in x, then in y, then in z.
 * @return 1; 0, with the nine values zeroed, when refused.
 */
TSRN_API int Tsrn_Get_Mesh_To_Landscape_Size(double extents[9]);

/**
 * Lays a grid over the meshes for Tsrn_Convert_Mesh_To_Landscape. Options 170 and 171 move its last column and row out
 * to the end of the meshes. A landscape is made without that, since its cells are all alike.
 * @param counts Receives columns, rows, points, edges and triangles.
 * @param sizes  Receives the grid's width and height, and those of its last cell.
 * @return 1; 0, with both arrays zeroed, when refused, when a spacing is not positive, or when the grid would have
 *         fewer than 2 columns or rows or more than 715 million points.
 */
TSRN_API int Tsrn_Calculate_Mesh_To_Landscape(double spacingX, double spacingY, int counts[5], double sizes[4]);

/**
 * Samples the grid last calculated. Option 172 chooses the result: 0 leaves the model as it is, but for the layer
 * "DEM_PointCloud" with option 173; 1 replaces it by a landscape; 2 replaces it by a grid mesh, which option 175 closes
 * into a solid and option 176 gives texture coordinates. A landscape's layer is named after the file last read, or else
 * "Landscape".
 * @param xyzFileName With option 177, the points are written here, in the form of options 162 to 169. May be null.
 * @param threshold   Has no effect, nor has option 174: no faces are dropped.
 * @param baseDepth   How far a solid's base lies below its lowest point. With 0 the mesh stays open.
 */
TSRN_API void Tsrn_Convert_Mesh_To_Landscape(const char* xyzFileName, double threshold, double baseDepth);

#endif
