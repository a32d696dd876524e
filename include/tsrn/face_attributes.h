/*
 * What the triangles of a layer's mesh carry: texture coordinates, normals and colours at their corners, and a colour
 * of their own. The rules at the top of tsrn/geometry.h hold here too.
 *
 * A `_Face` call takes one triangle, an `_AllFaces` call the first `count`, with `count` times as many values.
 * A normal points to the side from which the corners run clockwise; a `flip` other than 0 reverses it. Normals that are
 * set are turned as the layer's transform turns the surface, and made unit length.
 */
#ifndef TSRN_FACE_ATTRIBUTES_H
#define TSRN_FACE_ATTRIBUTES_H

#include "tsrn/api.h"

/** @return 1 when the layer has texture coordinates. */
TSRN_API int Tsrn_UVPresent(const char* layer);

/** u and v of each corner. The getters fail for a layer without texture coordinates. */
TSRN_API int Tsrn_GetUV_Face(int index, const char* layer, float uvs[6]);
TSRN_API int Tsrn_GetUV_AllFaces(const char* layer, int count, float* uvs);
TSRN_API int Tsrn_SetUV_Face(int index, const char* layer, const float uvs[6]);
TSRN_API int Tsrn_SetUV_AllFaces(const char* layer, int count, const float* uvs);

/** @return 1 when the layer has vertex normals. */
TSRN_API int Tsrn_VertNormPresent(const char* layer);

/**
 * The normal of each corner. A mesh without vertex normals gives the surface normal three times, and its other faces
 * keep that when some are set.
 */
TSRN_API int Tsrn_GetVertNorm_Face(int index, const char* layer, float normals[9], int flip);
TSRN_API int Tsrn_GetVertNorm_AllFaces(const char* layer, int count, float* normals, int flip);
TSRN_API int Tsrn_SetVertNorm_Face(int index, const char* layer, const float normals[9], int flip);
TSRN_API int Tsrn_SetVertNorm_AllFaces(const char* layer, int count, const float* normals, int flip);

/** The unit normal of the triangle's plane. */
TSRN_API int Tsrn_GetSurfNorm_Face(int index, const char* layer, float normal[3], int flip);
TSRN_API int Tsrn_GetSurfNorm_AllFaces(const char* layer, int count, float* normals, int flip);

/** Computes vertex normals, smooth across edges that bend by less than `degrees`, for one layer or for all. */
TSRN_API void Tsrn_CalculateVertNorm(const char* layer, double degrees);
TSRN_API void Tsrn_CalculateVertNormAll(double degrees);

/** The same with the library's own angle, 25 degrees unless changed in the lights and materials dialog. */
TSRN_API void Tsrn_VertNormCalculate(const char* layer);
TSRN_API void Tsrn_VertNormAllCalculate(void);

/** Drops the vertex normals, and switches smoothing off, for one layer or for all. */
TSRN_API void Tsrn_VertNormErase(const char* layer);
TSRN_API void Tsrn_VertNormAllErase(void);

/** @return 1 when the layer has vertex colours. */
TSRN_API int Tsrn_VertColorPresent(const char* layer);

/** Red, green, blue and alpha of each corner, stored as they are given. A layer without them gives zeros. */
TSRN_API int Tsrn_GetVertColor_Face(int index, const char* layer, float colors[12]);
TSRN_API int Tsrn_GetVertColor_AllFaces(const char* layer, int count, float* colors);
TSRN_API int Tsrn_SetVertColor_Face(int index, const char* layer, const float colors[12]);
TSRN_API int Tsrn_SetVertColor_AllFaces(const char* layer, int count, const float* colors);

/**
 * Red, green and blue of the triangle itself, held within 0 to 1. No view shows this colour and no file gets it, until
 * Tsrn_DivideFaceColors makes layers of it.
 */
TSRN_API int Tsrn_GetFaceColor(int index, const char* layer, float rgb[3]);
TSRN_API int Tsrn_GetAllFaceColors(const char* layer, int count, float* rgb);
TSRN_API int Tsrn_SetFaceColor(int index, const char* layer, const float rgb[3]);
TSRN_API int Tsrn_SetAllFaceColors(const char* layer, int count, const float* rgb);

/** Gives every triangle the diffuse colour of its layer's material, in one layer or in all. */
TSRN_API void Tsrn_MarkFaceColor(const char* layer);
TSRN_API void Tsrn_MarkObjectFaceColor(void);

#endif
