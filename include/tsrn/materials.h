/*
 * A layer's material and textures, and the colour map of DXF pens. What is set here shows when the view is next drawn,
 * as by Tsrn_RenderOpenGLScene. There a texture covers the layer's colour, unless TSRN_OPTION_VIEW_WHITE_BASE is 0. The
 * calls return 1, or 0 for a null pointer, an unknown layer or an id or index that does not exist.
 */
#ifndef TSRN_MATERIALS_H
#define TSRN_MATERIALS_H

#include "tsrn/api.h"

/** The size of a buffer that receives a path. */
#define TSRN_PATH_SIZE 260

/** Properties of one int, for the `_I1` calls. A value that is set is held within the range given. */
enum TsrnMaterialInt {
    TSRN_MATERIAL_PEN = 100,               /**< DXF pen, 1..255; alone gives the colour in DXF and the software view */
    TSRN_MATERIAL_DOUBLE_SIDED = 101,      /**< 0 or 1 */
    TSRN_MATERIAL_GEOMETRY_SAMPLING = 102, /**< 0 points, 1 wireframe, 2 solid; for RWX, and OpenGL with option 142 */
    TSRN_MATERIAL_SMOOTHING = 103,         /**< 0 or 1, for files only; also sets the smoothing angle to 0 or 1.5708 */
    TSRN_MATERIAL_TEXTURE_MODES = 104,     /**< 1 lit, 2 foreshorten, 4 filter; 0..4 can be set; see option 142 */
    /**
     * The part of an avatar that the layer is, as in RWX files: 0 none, 1 pelvis, 2 back, 3 neck, 4 head, 5 to 9 the
     * right sternum, shoulder, elbow, wrist and fingers, 10 to 14 the left ones, 15 to 18 the right hip, knee, ankle
     * and toes, 19 to 22 the left ones, and up to 81 finer parts. See option 39.
     */
    TSRN_MATERIAL_AVATAR_TAG = 105,
    TSRN_MATERIAL_SPARE_INT = 106 /**< only stored; 16 bits */
};

/** Properties of one float, for the `_F1` calls; held within 0 to 1 unless said otherwise. */
enum TsrnMaterialFloat {
    TSRN_MATERIAL_AMBIENT_FRACTION = 0,  /**< makes the ambient colour this fraction of the base colour */
    TSRN_MATERIAL_DIFFUSE_FRACTION = 2,  /**< applied when the base colour is next set */
    TSRN_MATERIAL_SPECULAR_FRACTION = 4, /**< makes the specular colour this fraction of the base colour */
    TSRN_MATERIAL_SPARE_FRACTION = 7,    /**< only stored */
    TSRN_MATERIAL_SHININESS = 8,
    TSRN_MATERIAL_TRANSPARENCY = 9,     /**< 0 is opaque */
    TSRN_MATERIAL_SPARE_FLOAT = 11,     /**< only stored; any value */
    TSRN_MATERIAL_SMOOTHING_ANGLE = 12, /**< radians, any value; for files only */
    TSRN_MATERIAL_REFLECT_FRACTION = 13 /**< for Imagine and LightWave files; can be set but not read */
};

/** Colours, for the `_F3` calls: red, green and blue, each held within 0 to 1. */
enum TsrnMaterialColor {
    TSRN_MATERIAL_AMBIENT_COLOR = 1, /**< setting it, or the specular colour, also sets that colour's fraction */
    TSRN_MATERIAL_DIFFUSE_COLOR = 3, /**< setting it also sets the base colour, and the diffuse fraction to 1 */
    TSRN_MATERIAL_SPECULAR_COLOR = 5,
    TSRN_MATERIAL_EMISSIVE_COLOR = 6,
    TSRN_MATERIAL_TRANSPARENCY_COLOR = 10, /**< setting it makes the transparency its largest component */
    TSRN_MATERIAL_REFLECT_COLOR = 14,      /**< for Imagine and LightWave files; can be set but not read */
    TSRN_MATERIAL_BASE_COLOR = 15          /**< setting it makes the diffuse colour this times the diffuse fraction */
};

/** One property of a layer's material. */
TSRN_API int Tsrn_GetMaterial_I1(const char* layer, int id, int* value);
TSRN_API int Tsrn_GetMaterial_F1(const char* layer, int id, float* value);
TSRN_API int Tsrn_GetMaterial_F3(const char* layer, int id, float rgb[3]);
TSRN_API int Tsrn_SetMaterial_I1(const char* layer, int id, int value);
TSRN_API int Tsrn_SetMaterial_F1(const char* layer, int id, float value);
TSRN_API int Tsrn_SetMaterial_F3(const char* layer, int id, const float rgb[3]);

/** One property of the material that new layers get. */
TSRN_API int Tsrn_GetDefaultMaterial_I1(int id, int* value);
TSRN_API int Tsrn_GetDefaultMaterial_F1(int id, float* value);
TSRN_API int Tsrn_GetDefaultMaterial_F3(int id, float rgb[3]);

/** The default material cannot be changed: these do nothing and return 0. */
TSRN_API int Tsrn_SetDefaultMaterial_I1(int id, int value);
TSRN_API int Tsrn_SetDefaultMaterial_F1(int id, float value);
TSRN_API int Tsrn_SetDefaultMaterial_F3(int id, const float rgb[3]);

/** Copies out the path of the layer's texture or mask image; an empty text when it has none. */
TSRN_API int Tsrn_GetTextureName(const char* layer, char path[TSRN_PATH_SIZE]);
TSRN_API int Tsrn_GetMaskName(const char* layer, char path[TSRN_PATH_SIZE]);

/**
 * Renames the textures that came inside the model's file, which decides the names of the files they are saved as.
 * Several are numbered from 1, with as many digits as their count needs. Textures on disk keep their names.
 * @return 1; 0 for a blank name, when no texture is embedded, or when some texture already has that name, with or
 *         without a number.
 */
TSRN_API int Tsrn_Rename_Embedded_Textures(const char* baseName);

/**
 * Names the layer's texture or mask image. The path has at most 259 bytes and ends in a file name. A missing file is
 * searched for at once; those of other layers are not. An empty path is refused, so no call takes an image away. OpenGL
 * ignores a mask that has not the size of its texture.
 */
TSRN_API int Tsrn_SetTextureName(const char* layer, const char* path);
TSRN_API int Tsrn_SetMaskName(const char* layer, const char* path);

/**
 * Stores how the next Tsrn_Create_UV_Coordinates places the texture; the layer's coordinates stay as they are. The
 * scale multiplies the translation too.
 */
TSRN_API int Tsrn_Set_UV_Transform(const char* layer, const float center[2], float degrees, const float scale[2],
                                   const float translation[2]);

/** Entries 0..255 of the colour map are the DXF pens. The software view draws its wireframe on entry 0. */
#define TSRN_COLOR_MAP_SIZE 335

/**
 * The entries beyond the pens. They colour the OpenGL view, its snapshots and its thumbnails, unless said otherwise.
 * Those that have no name here are stored, but colour nothing. Behind a landscape the software view shows
 * TSRN_DEM_COLOR_BACKGROUND of tsrn/terrain.h.
 */
enum TsrnColorEntry {
    /** Behind any model, a landscape too. Also the background in XGL files. */
    TSRN_COLOR_BACKGROUND = 272,
    /** Software view only: behind Tsrn_PaintSolid. Also behind meshes in POV-Ray and RealiMation files. */
    TSRN_COLOR_PAINT_SOLID_BACKGROUND = 256,
    /** Software view only: behind Tsrn_PaintShaded. Also behind a landscape in those files. */
    TSRN_COLOR_PAINT_SHADED_BACKGROUND = 257,

    /* By TSRN_OPTION_VIEW_RENDER_MODE */
    TSRN_COLOR_WIRES = 268,                   /**< The lines of modes 2 and 3. */
    TSRN_COLOR_FILL_BEHIND_WIRES = 269,       /**< The faces of mode 3. */
    TSRN_COLOR_FILL_BEHIND_LAYER_WIRES = 270, /**< The faces of mode 5. */
    TSRN_COLOR_SHADED_EDGES = 271,            /**< The edges of modes 6 and 9. */

    /* The stage, and the axes of options 123 and 182 */
    TSRN_COLOR_STAGE_LINES = 264,
    TSRN_COLOR_STAGE_SQUARES_1 = 265,
    TSRN_COLOR_STAGE_SQUARES_2 = 266,
    TSRN_COLOR_AXIS_X = 293,
    TSRN_COLOR_AXIS_Y = 294,
    TSRN_COLOR_AXIS_Z = 295,

    /* While faces are turned over, after Tsrn_AlignActivate */
    TSRN_COLOR_ALIGN_FRONT_FACES = 273,
    TSRN_COLOR_ALIGN_BACK_FACES = 274,
    TSRN_COLOR_ALIGN_OTHER_LAYERS = 275,
    TSRN_COLOR_ALIGN_EDGES = 276,
    TSRN_COLOR_ALIGN_LASSO = 306,

    /* The tools of tsrn/editing.h */
    TSRN_COLOR_EDIT_EDGES = 277,
    TSRN_COLOR_EDIT_VERTICES = 278,
    TSRN_COLOR_EDIT_PICKED_VERTEX = 279,
    TSRN_COLOR_EDIT_SELECTED_VERTICES = 280,
    TSRN_COLOR_EDIT_OTHER_LAYERS = 281, /**< Their edges and vertices. */
    TSRN_COLOR_EDIT_GHOST_OUTLINE = 282,
    TSRN_COLOR_EDIT_GRID = 283,
    TSRN_COLOR_EDIT_DRAG_BOX = 284,
    TSRN_COLOR_EDIT_SELECTED_EDGES = 303, /**< Those at a selected vertex. */
    TSRN_COLOR_EDIT_FACES = 304,

    /* The extruder of tsrn/pseudo2d.h */
    TSRN_COLOR_PSEUDO2D_CHOSEN_LAYER = 288,
    TSRN_COLOR_PSEUDO2D_OTHER_LAYERS = 290
};

/** One entry of the colour map, as red, green and blue within 0 to 1. It is stored as bytes. */
TSRN_API int Tsrn_GetColorMap(int index, float rgb[3]);
TSRN_API int Tsrn_SetColorMap(int index, const float rgb[3]);

/** @return The first DXF pen whose colour is nearest; TSRN_OPTION_DEFAULT_PEN for black; 7 when not running. */
TSRN_API int Tsrn_FindDxfPen(float red, float green, float blue);

/** The software view draws its lines and markers with this many pens, each a DXF pen 1..255. */
#define TSRN_DRAW_PEN_COUNT 26

/** @return The DXF pen of a drawing pen; 0 for an index that names none. */
TSRN_API int Tsrn_GetDrawPen(int index);
TSRN_API int Tsrn_SetDrawPen(int index, int pen);

#endif
