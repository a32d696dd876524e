/*
 * Reading meshes as a graphics interface wants them: arrays of distinct values, and three indices into each array for
 * every triangle. The rules at the top of tsrn/geometry.h hold here too.
 *
 * Call Tsrn_TransferFrom_Start; for each layer ask for the counts, the arrays and the indices; then call
 * Tsrn_TransferFrom_Stop. The arrays show the model as it was at the start, whatever happens to it in between,
 * for as long as the layer exists. Positions count as equal within 1e-9, texture coordinates within 1e-6.
 * A `_Face` call gives the three indices of one triangle, an `_AllFaces` call those of the first `count`.
 */
#ifndef TSRN_INDEXED_ARRAYS_H
#define TSRN_INDEXED_ARRAYS_H

#include "tsrn/api.h"

enum TsrnTransferMode {
    /** Corners with equal texture coordinates share an entry. The entries hold no positions: those read as 0. */
    TSRN_TRANSFER_UVS = 1,
    /** Corners share an entry when both position and texture coordinates are equal. */
    TSRN_TRANSFER_POSITIONS_WITH_UVS = 2
};

/**
 * Builds the arrays of every mesh.
 * @return The mode; 0 for another mode, an empty model, a landscape, or a model with texture coordinates while
 *         TSRN_OPTION_WRITE_TEXTURES is off.
 */
TSRN_API int Tsrn_TransferFrom_Start(int mode);

/** Frees the arrays. */
TSRN_API void Tsrn_TransferFrom_Stop(void);

/** Texture coordinates, 2 floats each. Tsrn_GetUV_Array fails when there are fewer than `count`. */
TSRN_API int Tsrn_UV_Array_Count(const char* layer);
TSRN_API int Tsrn_GetUV_Array(const char* layer, int count, float* uvs);
TSRN_API int Tsrn_GetUV_Array_Face(int index, const char* layer, int indices[3]);
TSRN_API int Tsrn_GetUV_Array_AllFaces(const char* layer, int count, int* indices);

/**
 * The same entries with their positions, one at a time. For a layer without texture coordinates these calls give the
 * mesh's own vertices, with u and v of 0, and its own corner indices.
 */
TSRN_API int Tsrn_XYZ_UV_Array_Count(const char* layer);
TSRN_API int Tsrn_GetXYZ_UV_Array(int index, const char* layer, double xyz[3], float uv[2]);
TSRN_API int Tsrn_GetFloatXYZ_UV_Array(int index, const char* layer, float xyz[3], float uv[2]);
TSRN_API int Tsrn_GetXYZ_UV_Array_Face(int index, const char* layer, int indices[3]);
TSRN_API int Tsrn_GetXYZ_UV_Array_AllFaces(const char* layer, int count, int* indices);

/** Normals, 3 floats each, reversed when `flip` is not 0. A mesh without vertex normals gives its surface normals. */
TSRN_API int Tsrn_VertNorm_Array_Count(const char* layer);
TSRN_API int Tsrn_GetVertNorm_Array(const char* layer, int count, float* normals, int flip);
TSRN_API int Tsrn_GetVertNorm_Array_Face(int index, const char* layer, int indices[3]);
TSRN_API int Tsrn_GetVertNorm_Array_AllFaces(const char* layer, int count, int* indices);

/** Vertex colours: red, green, blue, alpha. Tsrn_GetVertColor_Array fails when there are fewer than `count`. */
TSRN_API int Tsrn_VertColor_Array_Count(const char* layer);
TSRN_API int Tsrn_GetVertColor_Array(const char* layer, int count, float* colors);
TSRN_API int Tsrn_GetVertColor_Array_Face(int index, const char* layer, int indices[3]);
TSRN_API int Tsrn_GetVertColor_Array_AllFaces(const char* layer, int count, int* indices);

#endif
