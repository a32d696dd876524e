/* The numbered options, which steer reading, writing, the tools and the view. */
#ifndef TSRN_OPTIONS_H
#define TSRN_OPTIONS_H

#include "tsrn/api.h"

/**
 * Option numbers. Each comment ends with the default in brackets; an option that names no values is off at 0 and on at
 * 1. Values last from Tsrn_Start to Tsrn_Stop. "Also" lists further numbers of the same option. Numbers that are not
 * listed have no effect.
 */
enum TsrnOption {
    /* The interface */
    /** Host triples are 0 (x, y, z), 1 (x, z, y), else (x, z, -y). [0] */
    TSRN_OPTION_AXIS_ORDER = 51,
    /** Stopping the library reports its steps in messages. [0] */
    TSRN_OPTION_DEBUG_MESSAGES = 258,

    /* Reading and processing */
    /**
     * A layer that is read gets a pen of exactly its colour, not just the nearest. A colour that no pen up to 100 has
     * is put into the colour map from pen 101 on, to stay. Not for DXF, which names its pens. [0]
     */
    TSRN_OPTION_EXACT_PEN_MATCH = 3,
    /** After reading, give each connected surface one winding, and turn solids outward. [0] */
    TSRN_OPTION_ALIGN_NORMALS_ON_READ = 6,
    /** No effect: pens are always checked. Every read sets it to 0. [0] */
    TSRN_OPTION_CHECK_PENS = 14,
    /** Ask before layers are merged. [1] */
    TSRN_OPTION_ASK_BEFORE_MERGE = 93,
    /** The DXF pen, 1..255, that stands for black. Any other value is stored as 7. [7] */
    TSRN_OPTION_DEFAULT_PEN = 254,
    /** Invert the transparencies of a file whose layers all have some, one of them above 0.99. [1] */
    TSRN_OPTION_FIX_INVERTED_TRANSPARENCY = 264,

    /* Clean-up, after a read, by Tsrn_TransferDone and by a write with option 155 */
    /**
     * Drop a polygon that repeats another but is cut along other diagonals. Other repeated faces go without it too: see
     * docs/after-a-read.md. Collada: also drop the plain backs of textured faces. RenderWare: a face that repeats the
     * one before it the other way round makes its layer double-sided. [1]
     */
    TSRN_OPTION_CLEANUP_REMOVE_DUPLICATE_FACES = 77,
    /** Merge coincident vertices. [1] */
    TSRN_OPTION_CLEANUP_MERGE_VERTICES = 134,
    /** Name the clean-up's steps in the status bar. [0] */
    TSRN_OPTION_CLEANUP_SHOW_CAPTIONS = 285,
    /** Neither merge vertices nor drop faces, whatever options 77 and 134 say. [0] */
    TSRN_OPTION_CLEANUP_SKIP = 291,

    /* Writing */
    /** Write outlines where the format has lines. Set by the read of a model that is flat in z. [1] */
    TSRN_OPTION_WRITE_LINE_RECORDS = 12,
    /**
     * Write every face as double-sided: LWO2, MODO, binary 3D Studio, 3D Metafile, Maya, RenderWare, VRML 2.0, X3D,
     * XAML, XGL, KMZ, Viewpoint and Satellite Tool Kit. [0]
     */
    TSRN_OPTION_DOUBLE_SIDED_FACES = 13,
    /** Write a quad as one face where the format can. [1] */
    TSRN_OPTION_WRITE_QUADS = 17,
    /** DXF only: reverse the model's corner order, so that faces run anticlockwise. [1] */
    TSRN_OPTION_REVERSE_WINDING = 18,
    /** A model in which a layer's TSRN_MATERIAL_AVATAR_TAG is 1, the pelvis, is written as an avatar. [1] */
    TSRN_OPTION_WRITE_AVATAR = 39,
    /** Write texture coordinates and texture references. [1] */
    TSRN_OPTION_WRITE_TEXTURES = 74,
    /** Write vertex normals where the format has them. Softimage and KMZ always get them. [0] */
    TSRN_OPTION_WRITE_VERTEX_NORMALS = 86,
    /** Write the layer hierarchy. Also 104, 107, 187, 190, 249, 259. [0] */
    TSRN_OPTION_WRITE_HIERARCHY_GROUPS = 96,
    /** A textured material is white in Maya, DirectX, Softimage, Open Inventor, Kerkythea and XAML files. [1] */
    TSRN_OPTION_TEXTURE_AS_DIFFUSE = 111,
    /**
     * Divide a mesh that exceeds a format's limits into further layers, which stay in the model. Without it the write
     * fails, but for a DXF polyface mesh, which is written whole. Nobody is asked either way. It does not help where
     * the limit is on the file: LWO1 needs option 116 as well, and Sculpt refuses the model all the same. [0]
     */
    TSRN_OPTION_DIVIDE_WITHOUT_ASKING = 115,
    /** Write point clouds where the format has points. [1] */
    TSRN_OPTION_WRITE_POINT_RECORDS = 117,
    /** Write the colours of corners (LWO2, MODO, Softimage, VRML 2.0, X3D) and of points (the last two). [0] */
    TSRN_OPTION_WRITE_VERTEX_COLORS = 149,
    /**
     * Write all layers as one object: STL, DXF, trueSpace, RenderWare, DirectX, Softimage, XGL, Viewpoint, LWO2 and
     * MODO unless option 275 splits a cloud, and Collada and KMZ unless only some layers are textured. [0]
     */
    TSRN_OPTION_COMBINE_LAYERS = 155,
    /** Lines are not indented, in most text formats. Also 161. [0] */
    TSRN_OPTION_NO_INDENT = 159,
    /** Where two or more layers have their output flag set, write a file for each. [0] */
    TSRN_OPTION_FILE_PER_LAYER = 180,
    /** An avatar's origin lies at the model's lowest point. Also 260. [1] */
    TSRN_OPTION_ORIGIN_AT_MODEL_BASE = 188,
    /** Split clouds into a layer per colour where points have no colour. [1] */
    TSRN_OPTION_SPLIT_CLOUD_COLORS = 275,

    /* Numbers in most text formats. A write drops the sign of an option and brings it into its range. */
    /** Decimal places of coordinates, 0..15. Also 35, 65, 94, 97, 102, 105, 126, 151. [6] */
    TSRN_OPTION_COORDINATE_DECIMALS = 20,
    /** Decimal places of RenderWare "Translate" values. [10] */
    TSRN_OPTION_TRANSLATE_DECIMALS = 131,
    /** Decimal places of texture coordinates, 2..15. [4] */
    TSRN_OPTION_UV_DECIMALS = 132,
    /** Decimal places of colours and material values, 2..15. [4] */
    TSRN_OPTION_COLOR_DECIMALS = 138,
    /** Decimal places of normals, 2..15. Collada and KMZ meshes take those of option 20. [4] */
    TSRN_OPTION_NORMAL_DECIMALS = 153,
    /** Numbers without a leading or trailing zero. [0] */
    TSRN_OPTION_COMPACT_NUMBERS = 152,

    /* Texture files */
    /** Look for a missing texture in the folders where the user has found others. [1] */
    TSRN_OPTION_TEXTURE_SEARCH_KNOWN_FOLDERS = 83,
    /** Offer to search for a missing texture or mask file. [1] */
    TSRN_OPTION_TEXTURE_ASK_FOR_MISSING = 87,
    /**
     * A written texture reference includes its folder, where the format allows. Set once embedded textures were
     * exported. [1]
     */
    TSRN_OPTION_TEXTURE_WRITE_FOLDER = 109,
    /** Search for missing textures whenever the texture list is rebuilt. [1] */
    TSRN_OPTION_TEXTURE_SEARCH_ON_REBUILD = 110,
    /**
     * That folder is written relative to the output file; of one that does not lie below it, the last name alone.
     * Lightscape files keep it whole. [0]
     */
    TSRN_OPTION_TEXTURE_RELATIVE_FOLDER = 158,
    /** What option 158 becomes once embedded textures were exported. [0] */
    TSRN_OPTION_TEXTURE_RELATIVE_AFTER_EXPORT = 272,

    /* Formats with only a few options */
    /** Wavefront and Viewpoint: write the material files. [1] */
    TSRN_OPTION_OBJ_WRITE_MTL_FILE = 75,
    /** Wavefront and Viewpoint: write a group line for each layer. [0] */
    TSRN_OPTION_OBJ_WRITE_GROUPS = 156,
    /** No effect: a write never warns of STL coordinates that are not above 0. [0] */
    TSRN_OPTION_STL_WARN_NOT_POSITIVE = 112,
    /** No effect: a write never warns of an STL file with several solids. See option 155. [1] */
    TSRN_OPTION_STL_WARN_MANY_SOLIDS = 113,
    /** 3D Studio: exchange y and z of the positions in a written hierarchy. [0] */
    TSRN_OPTION_3DS_SWAP_NODE_YZ = 16,
    /** 3D Studio: pose what is read by the keyframer. [1] */
    TSRN_OPTION_3DS_USE_KEYFRAMER = 133,
    /** TrueSpace: merge equal materials when reading. [1] */
    TSRN_OPTION_TRUESPACE_MERGE_MATERIALS = 157,
    /**
     * LightWave: a model beyond the limits of LWO1 is written as a file for each layer; else the write fails. A layer
     * that is beyond them by itself also needs option 115. [0]
     */
    TSRN_OPTION_LW_SKIP_LIMIT_QUESTION = 116,
    /** LWO2 and MODO: the colours of option 149 are RGB, not RGBA. [0] */
    TSRN_OPTION_LW_RGB_COLOR_MAPS = 150,
    /** MODO: write a camera and a light. [1] */
    TSRN_OPTION_LXO_CAMERA_AND_LIGHT = 248,
    /** MODO: in a hierarchy, points lie relative to their layer's pivot. [0] */
    TSRN_OPTION_LXO_RELATIVE_TO_PIVOTS = 250,
    /** Softimage: write four lights. [0] */
    TSRN_OPTION_XSI_LIGHTS = 108,
    /** POV-Ray: write a camera and lights. [1] */
    TSRN_OPTION_POV_SCENE_SETUP = 154,
    /** X3D: a landscape is written as an ElevationGrid. [0] */
    TSRN_OPTION_X3D_ELEVATION_GRID = 128,
    /**
     * X3D mask: 1 WorldInfo if a producer is named, 2 NavigationInfo, 4 a viewpoint in front and, only with it, 8
     * right, 16 back, 32 left, 64 top, 128 bottom. [255]
     */
    TSRN_OPTION_X3D_HEADER = 129,
    /**
     * Open Inventor mask: 1 Info node if a producer is named; cameras 2 in front, 4 right, 8 back, 16 left, 32 top, 64
     * bottom. [127]
     */
    TSRN_OPTION_INVENTOR_HEADER = 160,
    /** XAML: the Viewport3D is the root, without page or lights. [0] */
    TSRN_OPTION_XAML_BARE_VIEWPORT = 274,
    /** XGL: neither indentation nor line ends. [0] */
    TSRN_OPTION_XGL_SINGLE_LINE = 186,
    /** CableMod: neither indentation nor line ends. [0] */
    TSRN_OPTION_CABLEMOD_SINGLE_LINE = 189,
    /** CableMod: the unit that the file names, 0 um, 1 mm, 2 cm, 3 m, 4 mil, 5 inch. Nothing is scaled. [1] */
    TSRN_OPTION_CABLEMOD_UNIT = 191,

    /* DXF */
    /** Reading gives one layer for each pen of a layer. [1] */
    TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN = 5,
    /** Texts are read as 0 nothing, 1 flat, 2 extruded letters. With 0, dimensions are left out too. [0] */
    TSRN_OPTION_DXF_TEXT_MODE = 90,
    /** Layers that are off or frozen keep their output flag. [0] */
    TSRN_OPTION_DXF_KEEP_HIDDEN_LAYERS = 192,
    /**
     * Line ends written: 0 CR LF, 1 LF, 2 CR. A DXF write leaves them in force for Wavefront, STL, Collada and some
     * more text formats. [0]
     */
    TSRN_OPTION_DXF_LINE_END = 21,
    /** 0 writes the entities only, any other value also the tables. No header or blocks are written. [1] */
    TSRN_OPTION_DXF_SECTIONS = 22,
    /** No effect: it chooses among entities that are copied from a drawing, and no call copies them. [31] */
    TSRN_OPTION_DXF_ENTITY_KINDS = 23,
    /** No effect: release 12 entities are written. [1] */
    TSRN_OPTION_DXF_RELEASE = 24,
    /** No effect: no text styles are written. [0] */
    TSRN_OPTION_DXF_REPLACE_FONT_NAMES = 25,
    /** Write 3DFACE entities, else polyface meshes. [1] */
    TSRN_OPTION_DXF_WRITE_3DFACES = 26,
    /**
     * A text that was read as letters, and is alone on its layer, is written as a TEXT entity where the letters are by
     * now, unless they have been bent or stretched. Set before a VRML read, it also keeps the lines of a text apart, of
     * which the interface then shows only the last. [0]
     */
    TSRN_OPTION_DXF_WRITE_TEXT = 220,

    /* Imagine */
    /** Write a parent object above the layers. [0] */
    TSRN_OPTION_IMAGINE_WRITE_PARENT = 11,
    /** When 1, the model is grouped by pen if the last file read was a DXF, or none has been read. [0] */
    TSRN_OPTION_IMAGINE_WRITE_BY_PEN = 15,
    /** The parent of option 11 takes the name and the axis of the one last read; set by the reader. [0] */
    TSRN_OPTION_IMAGINE_USE_SAVED_PARENT_AXIS = 19,

    /* 3D Metafile */
    /** 0 Mesh, 1 Triangles, 2 Polygons and Triangles, 3 TriMesh. [0] */
    TSRN_OPTION_METAFILE_MESH_OUTPUT_MODE = 80,
    /** Texture pixels: 0 16 bits, 1 24 bits, 2 32 bits if alpha. [0] */
    TSRN_OPTION_METAFILE_PIXMAP_DEPTH = 119,
    /** A BackfacingStyle for each layer. [1] */
    TSRN_OPTION_METAFILE_WRITE_BACKFACING_STYLE = 125,
    /** Each layer inside BeginGroup and EndGroup. [1] */
    TSRN_OPTION_METAFILE_WRITE_GROUPS = 130,
    /** Text files end with a table of contents. [1] */
    TSRN_OPTION_METAFILE_WRITE_TABLE_OF_CONTENTS = 178,

    /* Lightscape */
    /** Write a block library, with indented entities, not a preparation file. [0] */
    TSRN_OPTION_LIGHTSCAPE_BLOCK_LIBRARY = 27,
    /** The block of option 27 is written about the middle of the whole model, whichever layers it holds. [1] */
    TSRN_OPTION_LIGHTSCAPE_CENTER_BLOCK = 28,
    /** Every layer uses ".Default Attr". [0] */
    TSRN_OPTION_LIGHTSCAPE_DEFAULT_ATTRIBUTES = 29,
    /**
     * The unit that the file names: 0 mm, 1 cm, 2 m, 3 km, 4 inches, 5 feet, 6 miles. Coordinates are multiplied by its
     * length in metres. [2]
     */
    TSRN_OPTION_LIGHTSCAPE_LENGTH_UNIT = 30,
    /** Light units "AS", else "SI". [0] */
    TSRN_OPTION_LIGHTSCAPE_AMERICAN_LIGHT_UNITS = 31,
    /** 0 seconds, 1 minutes, 2 hours. [0] */
    TSRN_OPTION_LIGHTSCAPE_TIME_UNIT = 32,

    /* RenderWare */
    /** 0 clump per layer, 1 one clump, 2 prototypes, 3 hierarchy. [0] */
    TSRN_OPTION_RWX_STRUCTURE = 33,
    /** Vertex lines end with their running number. [1] */
    TSRN_OPTION_RWX_NUMBER_VERTICES = 34,
    /** With option 33 at 2, prototypes are written about their centre. [1] */
    TSRN_OPTION_RWX_CENTER_LAYERS = 36,
    /** A landscape is written about its centre and lowest point. [1] */
    TSRN_OPTION_RWX_CENTER_LANDSCAPE = 37,
    /** With option 33 at 3, the hierarchy holds instances of prototypes. [1] */
    TSRN_OPTION_RWX_HIERARCHY_PROTOTYPES = 38,
    /** Mask: 4 no layer comments, 8 no texture brackets. [0] */
    TSRN_OPTION_RWX_OMISSIONS = 64,
    /** With option 33 at 0, the clumps of several layers are wrapped in one more. [1] */
    TSRN_OPTION_RWX_OUTER_CLUMP = 76,
    /** Write a material block for the whole model. [0] */
    TSRN_OPTION_RWX_MODEL_MATERIAL = 139,
    /** Begin with the script file comment. [0] */
    TSRN_OPTION_RWX_SCRIPT_HEADER = 140,
    /** Leave out "ModelBegin" and "ModelEnd". [0] */
    TSRN_OPTION_RWX_OMIT_MODEL_BEGIN = 141,
    /** Write a layer's emissive colour as the prelight of its vertices. [1] */
    TSRN_OPTION_RWX_PRELIGHT = 143,
    /** "prelight" and "Collision" are not behind "#! ". [0] */
    TSRN_OPTION_RWX_PLAIN_EXTENSIONS = 144,

    /* Maya. The units are only named in the header; any other value names the default. */
    /** 0 mm, 1 cm, 2 m, 3 km, 4 inch, 5 foot, 6 yard, 7 mile. [1] */
    TSRN_OPTION_MAYA_LINEAR_UNIT = 99,
    /** 0 degree, 1 radian. [0] */
    TSRN_OPTION_MAYA_ANGULAR_UNIT = 100,
    /** 0 hour, 1 min, 2 sec, 3 millisec, 4 game, 5 film, 6 pal, 7 ntsc, 8 show, 9 palf, 10 ntscf. [5] */
    TSRN_OPTION_MAYA_TIME_UNIT = 101,

    /* VRML */
    /** Text nodes are read as 0 nothing, 1 flat, 2 extruded letters. [0] */
    TSRN_OPTION_VRML_TEXT_MODE = 62,
    /** A Sphere gets 8 times this number squared of triangles; 12 with 0, and none below. [6] */
    TSRN_OPTION_VRML_SPHERE_LEVEL = 67,
    /** Sides of a Cone. It takes 3 to make a solid. [24] */
    TSRN_OPTION_VRML_CONE_SEGMENTS = 68,
    /** Sides of a Cylinder. It takes 3 to make a solid. [24] */
    TSRN_OPTION_VRML_CYLINDER_SEGMENTS = 69,
    /** No effect: a read passes over unsupported nodes in silence. [0] */
    TSRN_OPTION_VRML_REPORT_UNSUPPORTED = 70,
    /** Read the files that Inline nodes name. [1] */
    TSRN_OPTION_VRML_READ_INLINES = 114,
    /** A light's direction is read as a heading in x and y and a tilt, in radians, in z. [0] */
    TSRN_OPTION_VRML_REORIENT_LIGHTS = 203,
    /** Extrusion cross-sections lie in the bisecting planes. [0] */
    TSRN_OPTION_VRML_MITRED_EXTRUSIONS = 271,
    /** VRML 1.0 mask: 1 Info node if a producer is named. [1] */
    TSRN_OPTION_VRML_VERSION1_HEADER = 71,
    /**
     * VRML 2.0 mask: 1 WorldInfo if a producer is named, 2 NavigationInfo; viewpoints 4 in front, 8 right, 16 back, 32
     * left, 64 top, 128 bottom. [255]
     */
    TSRN_OPTION_VRML_VERSION2_HEADER = 72,
    /** VRML 2.0: a landscape is written as an ElevationGrid. [0] */
    TSRN_OPTION_VRML_ELEVATION_GRID = 73,

    /* Collada and KMZ */
    /** The up axis written: 0 X, 1 Y, 2 Z. In KMZ it is always Z. [1] */
    TSRN_OPTION_COLLADA_UP_AXIS = 262,
    /** A model read from KMZ is moved, turned and scaled as its KML says. [0] */
    TSRN_OPTION_COLLADA_APPLY_KML_PLACEMENT = 265,
    /** Opaque materials get a transparency element too, but not in KMZ. [0] */
    TSRN_OPTION_COLLADA_ALWAYS_WRITE_TRANSPARENCY = 266,

    /* Kerkythea */
    /** An emissive colour is written as emittance. [1] */
    TSRN_OPTION_KERKYTHEA_WRITE_EMITTANCE = 193,
    /** The "Emitter" parameter of that emittance. [0] */
    TSRN_OPTION_KERKYTHEA_EMITTER = 194,
    /** Point lights are written as spot lights. [0] */
    TSRN_OPTION_KERKYTHEA_POINTS_AS_SPOTS = 195,
    /** Directional lights become 0 points, 1 suns, 2 spots. [1] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_AS = 196,
    /** Converted point lights shine along +Z, else -Z. [0] */
    TSRN_OPTION_KERKYTHEA_POINTS_FACE_UP = 197,
    /** Spot lights take the set fall-off and hot spot. [0] */
    TSRN_OPTION_KERKYTHEA_OVERRIDE_SPOT_ANGLES = 201,
    /** A spot light's hot spot is its fall-off times the hot fraction, unless option 201 is set. [0] */
    TSRN_OPTION_KERKYTHEA_USE_HOT_FRACTION = 202,
    /** A PNG texture also gets an alpha mapping. [0] */
    TSRN_OPTION_KERKYTHEA_PNG_ALPHA = 219,
    /** 0 none, 1 inverse, 2 inverse square. [1] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_ATTENUATION = 198,
    /** The lights cast shadows. [1] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_SHADOW = 221,
    /** Their shadows are soft. [1] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_SOFT_SHADOW = 224,
    /** They emit global photons. [1] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_GLOBAL_PHOTONS = 227,
    /** They emit caustic photons. [1] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_CAUSTIC_PHOTONS = 230,
    /** They are negative lights. [0] */
    TSRN_OPTION_KERKYTHEA_DIRECTIONAL_NEGATIVE = 233,
    /** 0 none, 1 inverse, 2 inverse square. [1] */
    TSRN_OPTION_KERKYTHEA_POINT_ATTENUATION = 199,
    /** The lights cast shadows. [1] */
    TSRN_OPTION_KERKYTHEA_POINT_SHADOW = 222,
    /** Their shadows are soft. [1] */
    TSRN_OPTION_KERKYTHEA_POINT_SOFT_SHADOW = 225,
    /** They emit global photons. [1] */
    TSRN_OPTION_KERKYTHEA_POINT_GLOBAL_PHOTONS = 228,
    /** They emit caustic photons. [1] */
    TSRN_OPTION_KERKYTHEA_POINT_CAUSTIC_PHOTONS = 231,
    /** They are negative lights. [0] */
    TSRN_OPTION_KERKYTHEA_POINT_NEGATIVE = 234,
    /** 0 none, 1 inverse, 2 inverse square. [1] */
    TSRN_OPTION_KERKYTHEA_SPOT_ATTENUATION = 200,
    /** The lights cast shadows. [1] */
    TSRN_OPTION_KERKYTHEA_SPOT_SHADOW = 223,
    /** Their shadows are soft. [1] */
    TSRN_OPTION_KERKYTHEA_SPOT_SOFT_SHADOW = 226,
    /** They emit global photons. [1] */
    TSRN_OPTION_KERKYTHEA_SPOT_GLOBAL_PHOTONS = 229,
    /** They emit caustic photons. [1] */
    TSRN_OPTION_KERKYTHEA_SPOT_CAUSTIC_PHOTONS = 232,
    /** They are negative lights. [0] */
    TSRN_OPTION_KERKYTHEA_SPOT_NEGATIVE = 235,

    /*
     * Reading XYZ files. One that has a "TSRN_XYZ" header is read as that says, whatever the read number and these
     * options, which then describe that file until a read of one without a header.
     */
    /** Take these options as they are, without the dialog. [0] */
    TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST = 204,
    /**
     * 0 a grid of Tsrn_XYZ_SetRowsColumns, 1 a probe scan, 2 a double Z scan. TSRN_READ_XYZ_NO_MESH reads a cloud
     * instead. [0]
     */
    TSRN_OPTION_XYZ_IMPORT_TYPE = 205,
    /** The file is binary, not text. [0] */
    TSRN_OPTION_XYZ_IMPORT_BINARY = 206,
    /** Binary values are big-endian. [0] */
    TSRN_OPTION_XYZ_IMPORT_BIG_ENDIAN = 207,
    /** Binary values are doubles, not floats. [0] */
    TSRN_OPTION_XYZ_IMPORT_DOUBLES = 208,
    /** The grid is stored by column, not by row. [0] */
    TSRN_OPTION_XYZ_IMPORT_BY_COLUMN = 209,
    /** Read only the clip rectangle of a grid. [0] */
    TSRN_OPTION_XYZ_IMPORT_READ_CLIP = 210,
    /** A grid or cloud is 0 (x, y, z), 1 (x, z, y), 2 (x, z, -y). A scan is always the first. [0] */
    TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER = 211,
    /** Also save a grid as a DXF polyline mesh, in the file of Tsrn_XYZ_SetDxfOutFile. [0] */
    TSRN_OPTION_XYZ_IMPORT_SAVE_AS_DXF = 212,
    /** In a probe scan, the NoData value marks missing samples. No effect on a grid, double Z scan or cloud. [0] */
    TSRN_OPTION_XYZ_IMPORT_USE_NO_DATA = 214,
    /**
     * 0 deletes their triangles. 1 and 2 fill a gap from the samples beside it on its line, and where there are none
     * with 1 the lowest valid Z, 2 the replacement. [0]
     */
    TSRN_OPTION_XYZ_IMPORT_NO_DATA_HANDLING = 215,
    /** Multiply the Z of either kind of scan by the scale factor. No effect on a grid or cloud. [0] */
    TSRN_OPTION_XYZ_IMPORT_SCALE_Z = 216,
    /**
     * In a cloud as text, x, y, z are followed by 0 nothing, 1 an ID, 2 RGB, 3 values to skip. A probe scan knows only
     * 0 and 3; a grid and a double Z scan must have nothing more. Also 276. [0]
     */
    TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES = 217,
    /** The ID names the point's layer. [0] */
    TSRN_OPTION_XYZ_IMPORT_ID_AS_LAYER_NAME = 218,
    /** RGB values run to 255, not to 1. [0] */
    TSRN_OPTION_XYZ_IMPORT_RGB_INTEGERS = 277,
    /** How many values are skipped with option 217 at 3. [0] */
    TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT = 278,

    /* The XYZ file of option 177 */
    /** Write a binary file, not text. [0] */
    TSRN_OPTION_XYZ_OUTPUT_BINARY = 162,
    /** Binary values are big-endian. [0] */
    TSRN_OPTION_XYZ_OUTPUT_BIG_ENDIAN = 163,
    /** Binary values are doubles, not floats. [0] */
    TSRN_OPTION_XYZ_OUTPUT_DOUBLES = 164,
    /** 0 (x, y, z), 1 (x, z, y), 2 (x, z, -y). [0] */
    TSRN_OPTION_XYZ_OUTPUT_AXIS_ORDER = 165,
    /** No effect: the points are written without a header. [0] */
    TSRN_OPTION_XYZ_OUTPUT_WRITE_HEADER = 166,
    /** Values are separated by a tab, not a blank. [0] */
    TSRN_OPTION_XYZ_OUTPUT_TAB_DELIMITER = 168,
    /** Values are preceded by X, Y and Z. [0] */
    TSRN_OPTION_XYZ_OUTPUT_AXIS_LETTERS = 169,

    /* Snapping */
    /** A snap moves the selection as a whole, else collapses it onto the target. [1] */
    TSRN_OPTION_SNAP_RIGIDLY = 179,
    /** A snap that hits no vertex takes the surface point. [0] */
    TSRN_OPTION_SNAP_TO_SURFACE = 273,

    /* Mesh to landscape */
    /** The last column lies on the maximum X; not in a landscape, whose columns are evenly spaced. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_STRETCH_X = 170,
    /** The last row lies on the maximum Y; not in a landscape. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_STRETCH_Y = 171,
    /** 0 points only, 1 a landscape, 2 a grid mesh. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_RESULT = 172,
    /** With option 172 at 0, the points are added to the model as a cloud. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_KEEP_POINTS = 173,
    /** Kept, but has no effect: the grid mesh keeps its low faces. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_DROP_LOW_FACES = 174,
    /** The grid mesh is closed into a solid with a base, if the base depth is not 0. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_MAKE_SOLID = 175,
    /** The grid mesh gets texture coordinates. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_MAKE_UVS = 176,
    /** The points are written to an XYZ file. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_WRITE_XYZ_FILE = 177,

    /* TrueType text */
    /** Steps along each curve, at least 3. [3] */
    TSRN_OPTION_TEXT_CURVE_STEPS = 52,
    /** Look for a bold font. [0] */
    TSRN_OPTION_TEXT_BOLD = 53,
    /** Look for an italic font. [0] */
    TSRN_OPTION_TEXT_ITALIC = 54,
    /** Simplify the outlines. [1] */
    TSRN_OPTION_TEXT_SIMPLIFY_OUTLINES = 55,
    /**
     * Join each hole to its outline by a line there and back, which a cutter follows too; off also clears 57 and 58.
     * [1]
     */
    TSRN_OPTION_TEXT_PAIR_HOLES = 56,
    /** Fill the outlines with faces; on sets 56, off clears 58. [1] */
    TSRN_OPTION_TEXT_FILL_FACES = 57,
    /** Extrude the letters; on sets 56 and 57. [1] */
    TSRN_OPTION_TEXT_EXTRUDE = 58,
    /** One layer for each character. [0] */
    TSRN_OPTION_TEXT_LAYER_PER_CHARACTER = 59,
    /** Cut the text out of a plate; off clears 61. [0] */
    TSRN_OPTION_TEXT_BORDER_PLATE = 60,
    /** The letters that are cut out of the plate are made too, on layers of their own; on sets 60. [0] */
    TSRN_OPTION_TEXT_SEPARATE_OUTLINES = 61,
    /** Reverse the outlines. [0] */
    TSRN_OPTION_TEXT_REVERSE_OUTLINES = 267,
    /** Treat every point as lying on the curve. [0] */
    TSRN_OPTION_TEXT_ALL_POINTS_ON_CURVE = 268,
    /** Keep the font's units in x and y, whatever the height that was set. [0] */
    TSRN_OPTION_TEXT_KEEP_FONT_UNITS = 269,
    /** The height that was set is that of the font's line, not of the letters. [0] */
    TSRN_OPTION_TEXT_FONT_LINE_BOX = 270,

    /* Bitmap to 3D */
    /** Convert without the dialog. [0] */
    TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG = 241,
    /** Palette index 0 makes outlines too. [0] */
    TSRN_OPTION_BITMAP_TO_3D_DECODE_COLOR_ZERO = 242,
    /** Save the outlines as DXF polylines beside the picture, under its name. [0] */
    TSRN_OPTION_BITMAP_TO_3D_SAVE_AS_DXF = 243,
    /** Fill the outlines with faces. [1] */
    TSRN_OPTION_BITMAP_TO_3D_ADD_FACES = 244,
    /** Extrude those faces. [1] */
    TSRN_OPTION_BITMAP_TO_3D_EXTRUDE = 245,
    /**
     * Join inner outlines to the outer one by a line there and back, which a cutter follows too. Without it there are
     * no faces. [1]
     */
    TSRN_OPTION_BITMAP_TO_3D_JOIN_OUTLINES = 253,

    /* Contour map to landscape */
    /** Convert with the stored values, without the dialog. [0] */
    TSRN_OPTION_CONTOUR_MAP_NO_DIALOG = 246,
    /** Colour 4 is sea level. [0] */
    TSRN_OPTION_CONTOUR_MAP_SEA_LEVEL_AT_COLOR4 = 247,

    /* The view. Clearing the model, as a read that replaces one does, sets options 44, 45, 46 and 181 to 0. */
    /** Wires and edges leave out the diagonals of quads. Tsrn_MakeQuads sets it, and so does a read of quads. [0] */
    TSRN_OPTION_VIEW_SHOW_QUADS = 44,
    /** Back faces are not drawn. Also 89. [0] */
    TSRN_OPTION_VIEW_CULL_BACK_FACES = 45,
    /** A landscape is drawn as lines. [0] */
    TSRN_OPTION_VIEW_LANDSCAPE_AS_LINES = 48,
    /** Draw with OpenGL, which starts only when 1 is written. [1] */
    TSRN_OPTION_VIEW_OPENGL = 78,
    /**
     * OpenGL: 0 points, 1 boxes, 2-5 wire, 6-7 flat, 8-9 smooth (see tsrn/opengl_view.h); any other value draws no
     * model. A landscape follows option 48 instead. [8]
     */
    TSRN_OPTION_VIEW_RENDER_MODE = 79,
    /** Textures are drawn. [1] */
    TSRN_OPTION_VIEW_SHOW_TEXTURES = 82,
    /** Textures replace the lit colour, else modulate it. XGL files are written to match. [0] */
    TSRN_OPTION_VIEW_TEXTURE_REPLACE = 84,
    /** Textured faces are white beneath the texture. [1] */
    TSRN_OPTION_VIEW_WHITE_BASE = 85,
    /** Both sides of a face are lit. [1] */
    TSRN_OPTION_VIEW_TWO_SIDED_LIGHTING = 88,
    /** An OpenGL error is shown in a message, once for each model. There the user can switch this off. [0] */
    TSRN_OPTION_VIEW_SHOW_GL_ERRORS = 118,
    /** The views do not redraw, and no snapshot is taken. [0] */
    TSRN_OPTION_VIEW_PAINTING_SUSPENDED = 120,
    /** A default texture stands in for one that cannot be loaded. [1] */
    TSRN_OPTION_VIEW_DEFAULT_TEXTURE = 121,
    /** Terrain colours span the model's heights, not 0 to 8900. [1] */
    TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL = 122,
    /** The view's axes are drawn. [0] */
    TSRN_OPTION_VIEW_SHOW_VIEW_AXES = 123,
    /** Filmstrip textures are animated. [0] */
    TSRN_OPTION_VIEW_ANIMATE_TEXTURES = 135,
    /**
     * Render modes 7 and 8 honour a layer's TSRN_MATERIAL_GEOMETRY_SAMPLING. With options 145 and 146, a layer whose
     * TSRN_MATERIAL_TEXTURE_MODES lack 1 gets only ambient light. [0]
     */
    TSRN_OPTION_VIEW_USE_RWX_MATERIALS = 142,
    /** Ambient is a fraction of the base colour. [0] */
    TSRN_OPTION_VIEW_AMBIENT_FRACTION = 145,
    /** Diffuse is a fraction of the base colour. [0] */
    TSRN_OPTION_VIEW_DIFFUSE_FRACTION = 146,
    /** Specular is a fraction of the base colour. [0] */
    TSRN_OPTION_VIEW_SPECULAR_FRACTION = 147,
    /** No effect on the picture: the lights and materials window edits transparency as a fraction. [1] */
    TSRN_OPTION_VIEW_TRANSPARENCY_FRACTION = 148,
    /** The view point is pinned to the model's centre. [0] */
    TSRN_OPTION_VIEW_PINNED_CENTER = 181,
    /** With option 181 it is pinned to the origin instead, where axes are drawn. [0] */
    TSRN_OPTION_VIEW_PIN_TO_FIXED_CENTER = 182,
    /** OpenGL draws the background image, or a chequered stand-in, behind all but a landscape. [0] */
    TSRN_OPTION_VIEW_SHOW_BACKGROUND = 240,
    /** The status bar traces the OpenGL set-up and drawing. [0] */
    TSRN_OPTION_VIEW_TRACE_OPENGL = 251,
    /** With option 251, the steps of drawing are also shown in messages. [0] */
    TSRN_OPTION_VIEW_TRACE_OPENGL_PASSES = 261,
    /** The zoom step follows the camera's distance. [1] */
    TSRN_OPTION_VIEW_ADAPTIVE_ZOOM = 263,
    /** Mask of the limits on a roaming camera's zoom: 1 not through its target, 2 not back beyond its start. [3] */
    TSRN_OPTION_VIEW_DISTANCE_LIMITS = 286,
    /** Measurement lines are drawn. [0] */
    TSRN_OPTION_VIEW_SHOW_MEASURE_LINES = 288,
    /** The selected measurement line takes its inverse colour. [0] */
    TSRN_OPTION_VIEW_INVERT_SELECTED_LINE = 292,
    /** Billboards are drawn. [0] */
    TSRN_OPTION_VIEW_SHOW_BILLBOARDS = 293,
    /** The selected billboard takes its inverse colour. [0] */
    TSRN_OPTION_VIEW_INVERT_SELECTED_BILLBOARD = 298,

    /* The software view */
    /** Tsrn_PaintSolid outlines the faces. [0] */
    TSRN_OPTION_SOFT_VIEW_OUTLINE_COLOR_FACES = 42,
    /** Tsrn_PaintShaded outlines the faces. [1] */
    TSRN_OPTION_SOFT_VIEW_OUTLINE_SHADED_FACES = 43,
    /** The wireframe leaves out what faces away. [0] */
    TSRN_OPTION_SOFT_VIEW_HIDE_BACK_EDGES = 46,
    /** Mask of what is drawn during a drag: 1 boxes, 2 points, 4 edges. 0 counts as 1. [1] */
    TSRN_OPTION_SOFT_VIEW_DRAG_PREVIEW = 49,
    /** The plane indicator is drawn during a drag. [1] */
    TSRN_OPTION_SOFT_VIEW_PLANE_INDICATOR = 50,
    /** Paint with a depth buffer. [0] */
    TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER = 63,

    /* The stage */
    /** The stage is drawn, but not under a landscape. [0] */
    TSRN_OPTION_STAGE_SHOW = 236,
    /** OpenGL fills it with squares, and draws no lines. [0] */
    TSRN_OPTION_STAGE_CHECKERED = 237,
    /** OpenGL shows the stage image on it. [0] */
    TSRN_OPTION_STAGE_TEXTURED = 238,
    /** The origin lies at the offsets from its corner, not at its centre. [0] */
    TSRN_OPTION_STAGE_ORIGIN_AT_OFFSET = 239,

    /* The mouse */
    /** The wheel and the zoom drag work the other way. [0] */
    TSRN_OPTION_MOUSE_INVERT_WHEEL = 252,
    /** Panning works the other way. [0] */
    TSRN_OPTION_MOUSE_INVERT_PAN = 255,
    /** The view takes the keyboard focus for a drag and gives it back. [0] */
    TSRN_OPTION_MOUSE_FOCUS_DURING_DRAGS = 256,
    /** 0 normal, 1 and 3 pick mesh locations, 2 observer. Every read sets it to 0. [0] */
    TSRN_OPTION_MOUSE_MODE = 282,
    /** A double click, and not the middle button, centres the view on the point beneath it. [0] */
    TSRN_OPTION_MOUSE_CENTER_ON_DOUBLE_CLICK = 283,
    /** The left button pans, and the right one does not. [0] */
    TSRN_OPTION_MOUSE_LEFT_BUTTON_PANS = 284,
    /** A mesh location is set by two clicks, not by a drag. [0] */
    TSRN_OPTION_MOUSE_CLICK_CLICK_LOCATION = 287,
    /** The right button pans also without Ctrl. [0] */
    TSRN_OPTION_MOUSE_RIGHT_BUTTON_PANS = 289,
    /** Clicks pick measurement lines and billboards, and drags do not move the camera. [0] */
    TSRN_OPTION_MOUSE_PICK_MEASURES = 290,
    /** The middle button zooms also without Ctrl. [0] */
    TSRN_OPTION_MOUSE_MIDDLE_BUTTON_ZOOMS = 294,
    /** The view ignores the mouse. [0] */
    TSRN_OPTION_MOUSE_OFF = 295,
    /** The view ignores the wheel. [0] */
    TSRN_OPTION_MOUSE_WHEEL_OFF = 296,
    /** A drag with both buttons changes the field of view. [0] */
    TSRN_OPTION_MOUSE_FIELD_OF_VIEW_DRAG = 297,
    /** The mesh location is picked on every move of a drag. [0] */
    TSRN_OPTION_MOUSE_PICK_WHILE_DRAGGING = 299,
    /** A mesh location is read from the depth buffer, and not worked out exactly on its face. [0] */
    TSRN_OPTION_MOUSE_NO_VERTEX_SNAP = 300,

    /* Without effect */
    /** No effect; every read sets it to 0. [0] */
    TSRN_OPTION_INERT_CLEARED_BY_READ = 0,
    /** No effect; a multi-file read sets it to 0. [0] */
    TSRN_OPTION_INERT_ORIGIN_SAVED = 9,
    /** No effect; a multi-file read sets it to 0. [0] */
    TSRN_OPTION_INERT_ORIGIN_PLACED = 10,
    /** No effect; the Lightscape and VRML readers set it to 2. [2] */
    TSRN_OPTION_INERT_SET_BY_READERS = 40,

    /** The highest option number. */
    TSRN_OPTION_LAST = 300
};

/** Values of TSRN_OPTION_AXIS_ORDER: how the model's Z-up (x, y, z) is laid out in the host's triples. */
enum TsrnAxisOrder { TSRN_AXES_XYZ = 0, TSRN_AXES_XZY = 1, TSRN_AXES_XZ_MINUS_Y = 2 };

/** Returns the value of an option; 0 for a number outside 0..300. */
TSRN_API int Tsrn_ReadFlag(int option);

/**
 * Sets an option. A value outside an option's range is brought into it or, where Tsrn_ReadFlag gives it back, treated
 * by the reader or writer concerned. Options 45, 78, 79, 82, 84, 85, 88, 122, 135, 181, 182, 236 to 240, 288 and 293
 * redraw the view at once; its other options show when it is next drawn.
 */
TSRN_API void Tsrn_WriteFlag(int option, int value);

#endif
