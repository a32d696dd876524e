/*
 * Settings of formats and tools that are not plain integers; tsrn/options.h has those that are.
 * They last until Tsrn_Stop. Where a text is said to be blank, it is null, empty or the word "null" in any case.
 */
#ifndef TSRN_SETTINGS_H
#define TSRN_SETTINGS_H

#include "tsrn/api.h"

/* Many formats */

/**
 * Names the producer in written Wavefront, VRML, X3D, Open Inventor, POV-Ray, RealiMation, Viewpoint, Softimage and
 * MODO files. Null or empty names none, which is the default.
 */
TSRN_API void Tsrn_SetProducedByName(const char* name);

/**
 * The largest angle, 0..180 degrees, between two triangles that Tsrn_MakeQuads pairs. The default is 5. The corners
 * of a quad also have to add up to 360 degrees within 1, so a square that is folded by more than 10 is not paired.
 */
TSRN_API void Tsrn_SetTriQuadAngle(double degrees);

/** The widest corner, 90..180 degrees, at either end of the edge that they share. The default is 130. */
TSRN_API void Tsrn_SetTriQuadEdgeAngle(double degrees);

/* DXF, Maya and DirectX */

/**
 * The font in which DXF texts are read (see TSRN_OPTION_DXF_TEXT_MODE). Null restores "Times New Roman". Texts are left
 * out when there is no such font.
 */
TSRN_API void Tsrn_SetDxfFontName(const char* name);

/** The version that a Maya file's header names ("6.0"). @return 1; 0 for a blank text or one of 80 or more. */
TSRN_API int Tsrn_Set_Maya_Version(const char* version);

/**
 * Whether written DirectX frame or material names get a prefix ("Frame_" and "Mat_", both used). The prefix changes
 * only when it is used, not blank and shorter than 80 characters. @return 1.
 */
TSRN_API int Tsrn_Set_DirectX_Frame_Prefix(int use, const char* prefix);
TSRN_API int Tsrn_Set_DirectX_Material_Prefix(int use, const char* prefix);

/* Reading VRML */

/**
 * Of lights that are alike and lie no farther apart than this along any axis, only the first is kept. The sign is
 * dropped; the default is 0. The getter does nothing for a null pointer.
 */
TSRN_API void Tsrn_SetVrmlLightMergeDistance(double distance);
TSRN_API void Tsrn_GetVrmlLightMergeDistance(double* distance);

/**
 * The fonts for Text nodes of the families SERIF, SANS and TYPEWRITER (see TSRN_OPTION_VRML_TEXT_MODE). Null restores
 * "Times New Roman", "Microsoft Sans Serif" or "Courier New". Texts are left out when there is no such font.
 */
TSRN_API void Tsrn_SetVrmlSerifFontName(const char* name);
TSRN_API void Tsrn_SetVrmlSansFontName(const char* name);
TSRN_API void Tsrn_SetVrmlTypewriterFontName(const char* name);

enum TsrnPrimitive { TSRN_PRIMITIVE_CONE = 0, TSRN_PRIMITIVE_CYLINDER = 1, TSRN_PRIMITIVE_SPHERE = 2 };

/**
 * The smoothing angle that the layer of such a primitive gets, limited to 0..pi radians. The defaults are 0.25, 0.3 and
 * 0.5. Any other `primitive` is ignored.
 */
TSRN_API void Tsrn_SetPrimitiveCreaseAngle(int primitive, float radians);

/* Writing Kerkythea lights. The setters store absolute values; the defaults are given in the order of the kinds. */

/** Any other number stands for spot lights. */
enum TsrnLightKind { TSRN_LIGHTS_DIRECTIONAL = 0, TSRN_LIGHTS_POINT = 1, TSRN_LIGHTS_SPOT = 2 };

/** The brightness multiplier: 1, 1, 1. */
TSRN_API void Tsrn_Kerkythea_SetMultiplier(int lightKind, float value);
TSRN_API void Tsrn_Kerkythea_GetMultiplier(int lightKind, float* value);

/** The fall-off angle of lights turned into spots, and of spots with option 201: 140, 120, 130 degrees. */
TSRN_API void Tsrn_Kerkythea_SetSpotFallOff(int lightKind, float value);
TSRN_API void Tsrn_Kerkythea_GetSpotFallOff(int lightKind, float* value);

/** Their hot-spot angle: 80, 30, 60 degrees. */
TSRN_API void Tsrn_Kerkythea_SetSpotHotSpot(int lightKind, float value);
TSRN_API void Tsrn_Kerkythea_GetSpotHotSpot(int lightKind, float* value);

/** The light's radius: 0.2, 0.2, 0.2. */
TSRN_API void Tsrn_Kerkythea_SetRadius(int lightKind, float value);
TSRN_API void Tsrn_Kerkythea_GetRadius(int lightKind, float* value);

/** The hot spot as a fraction of the cone, used with TSRN_OPTION_KERKYTHEA_USE_HOT_FRACTION: 0.5. */
TSRN_API void Tsrn_Kerkythea_SetSpotHotFraction(float value);
TSRN_API void Tsrn_Kerkythea_GetSpotHotFraction(float* value);

/* Reading XYZ files; the TSRN_OPTION_XYZ_IMPORT options say which of these are used. */

/** The characters, 1 to 39 of them, that separate values, as blanks and tabs always do. The default is ", ;". */
TSRN_API void Tsrn_XYZ_SetDelimiters(const char* delimiters);

/** The size of the grid that the file holds. Without it (0, 0) no grid is read. */
TSRN_API void Tsrn_XYZ_SetRowsColumns(int rows, int columns);

/** The part of the grid to read, counted from 1 and inclusive. A bound that does not fit becomes the grid's own. */
TSRN_API void Tsrn_XYZ_SetClipRectangle(int firstRow, int lastRow, int firstColumn, int lastColumn);

/**
 * The Z that marks a missing sample (-9999), and the one that replaces it (0), as options 214 and 215 say. They hold
 * for a probe scan only: a grid, which is the default type, keeps every Z as it stands.
 */
TSRN_API void Tsrn_XYZ_SetNoDataValue(double z);
TSRN_API void Tsrn_XYZ_SetNoDataReplaceValue(double z);

/** What the Z of a scan is multiplied by (1), with option 216. A grid or a cloud is not scaled. */
TSRN_API void Tsrn_XYZ_SetScaleFactorZ(double factor);

/**
 * The DXF file in which option 212 also saves a grid, null or empty for none. The file has the grid's own coordinates,
 * whatever the scale.
 */
TSRN_API void Tsrn_XYZ_SetDxfOutFile(const char* path, double scale);

/* Bitmaps as models */

/** The height in pixels to which a bitmap's outlines are extruded (10). One that is not above 0 becomes 1. */
TSRN_API void Tsrn_SetBitmapTo3D_ExtrudeHeight(double height);

/**
 * How a contour map's palette index i becomes a height: i x multiplierAbove + minimumHeight; or, with sea level at
 * colour 4, (i - 4) times the multiplier for that side. The multipliers (1 and 10) are at most 127, and 1 when not
 * above 0; the minimum height (0) loses its sign; the spacing of the grid (30) is 30 when not above 0.
 */
TSRN_API void Tsrn_SetBitmapToLandscapeValues(double multiplierBelow, double multiplierAbove, double minimumHeight,
                                              double spacing);

/* TrueType text */

/** The font's face name, of which 31 characters are kept ("Times New Roman"). Null gives "Arial". */
TSRN_API void Tsrn_TTF_SetFaceName(const char* name);

/** A folder of fonts besides the system's, of which 259 characters are kept. Null or empty names none. */
TSRN_API void Tsrn_TTF_SetFontPath(const char* folder);

/**
 * The text's height (1), its depth (0.1) and its plate's border (0.25). A value that is not above 0 gives the default,
 * or for the depth a tenth of the height as it then is.
 */
TSRN_API void Tsrn_TTF_SetHeight(double height);
TSRN_API void Tsrn_TTF_SetDepth(double depth);
TSRN_API void Tsrn_TTF_SetBorder(double border);

/* The stage and the background of the view */

/**
 * Sizes the stage (1, 20, 20, 0, 0). Absolute values are taken; each size is at least two squares, each offset at most
 * its size, and the spacing grows until there are no more than about 40000 squares. The offsets need option 239.
 */
TSRN_API void Tsrn_SetStageGrid(double spacing, double sizeX, double sizeY, double offsetX, double offsetY);

/** The image on the stage (option 238) or behind the model (240). A path of 260 characters or more is ignored. */
TSRN_API void Tsrn_SetStageImage(const char* path);
TSRN_API void Tsrn_SetBackgroundImage(const char* path);

/** Obsolete: only says so in a message box, even when the library is not running. @return 1, the box's OK. */
TSRN_API int Tsrn_EditDefaultRotations(void);

#endif
