/* The numbered options, which steer reading, writing, the tools and the view. */
#ifndef TSRN_OPTIONS_H
#define TSRN_OPTIONS_H

#include "tsrn/api.h"

/**
 * Option numbers. Each comment ends with the default in brackets; an option that names no values is on when it is not
 * 0. Values last from Tsrn_Start to Tsrn_Stop. "Also" lists further numbers of the same option. The numbers in 0..300
 * that are not listed are stored and read back but have no effect, except that 91 and 92 always read 0.
 */
enum TsrnOption {
    /* The interface */
    /** Host triples are 0 (x, y, z), 1 (x, z, y), else (x, z, -y). [0] */
    TSRN_OPTION_AXIS_ORDER = 51,
    /** Stopping the library reports its steps in messages. [0] */
    TSRN_OPTION_DEBUG_MESSAGES = 258,

    /* Reading and processing */
    /** A layer's pen is the exact match among pens 0..100, not the nearest. [0] */
    TSRN_OPTION_EXACT_PEN_MATCH = 3,
    /** After reading, give each connected surface one winding, and turn solids outward. [0] */
    TSRN_OPTION_ALIGN_NORMALS_ON_READ = 6,
    /** Check for bad DXF pens after the next read. [0] */
    TSRN_OPTION_CHECK_PENS = 14,
    /** Ask before layers are merged. [1] */
    TSRN_OPTION_ASK_BEFORE_MERGE = 93,
    /** The DXF pen, 1..255, of what has none. [7] */
    TSRN_OPTION_DEFAULT_PEN = 254,
    /** Invert the transparencies of a file whose layers all have some, one of them above 0.99. [1] */
    TSRN_OPTION_FIX_INVERTED_TRANSPARENCY = 264,

    /* Clean-up */
    /** Drop duplicate quads and reversed twin loops. [1] */
    TSRN_OPTION_CLEANUP_REMOVE_DUPLICATE_FACES = 77,
    /** Merge coincident vertices. [1] */
    TSRN_OPTION_CLEANUP_MERGE_VERTICES = 134,
    /** Show the clean-up's progress captions. [0] */
    TSRN_OPTION_CLEANUP_SHOW_CAPTIONS = 285,
    /** Skip duplicate removal and the record clean-up altogether. [0] */
    TSRN_OPTION_CLEANUP_SKIP = 291,

    /* Writing */
    /** Write outlines where the format has lines. Set by the read of a model that is flat in z. [1] */
    TSRN_OPTION_WRITE_LINE_RECORDS = 12,
    /** Write every face as double-sided. [0] */
    TSRN_OPTION_DOUBLE_SIDED_FACES = 13,
    /** Write a quad as one face where the format can. [1] */
    TSRN_OPTION_WRITE_QUADS = 17,
    /** Reverse the corner order of DXF and landscape faces. [1] */
    TSRN_OPTION_REVERSE_WINDING = 18,
    /** A model with body-part layers is written as an avatar. [1] */
    TSRN_OPTION_WRITE_AVATAR = 39,
    /** Write texture coordinates and texture references. [1] */
    TSRN_OPTION_WRITE_TEXTURES = 74,
    /** Write vertex normals. [0] */
    TSRN_OPTION_WRITE_VERTEX_NORMALS = 86,
    /** Write the layer hierarchy. Also 104, 107, 187, 190, 249, 259. [0] */
    TSRN_OPTION_WRITE_HIERARCHY_GROUPS = 96,
    /** A textured material is written with a white diffuse colour. [1] */
    TSRN_OPTION_TEXTURE_AS_DIFFUSE = 111,
    /** Divide layers that exceed a format's limits without asking. [0] */
    TSRN_OPTION_DIVIDE_WITHOUT_ASKING = 115,
    /** Write point clouds where the format has points. [1] */
    TSRN_OPTION_WRITE_POINT_RECORDS = 117,
    /** Write the colours of corners and points. [0] */
    TSRN_OPTION_WRITE_VERTEX_COLORS = 149,
    /** Write all layers as one object. [0] */
    TSRN_OPTION_COMBINE_LAYERS = 155,
    /** Text lines are not indented. Also 161. [0] */
    TSRN_OPTION_NO_INDENT = 159,
    /** Write one file for each layer whose output flag is set. [0] */
    TSRN_OPTION_FILE_PER_LAYER = 180,
    /** An avatar's origin lies at the model's lowest point. Also 260. [1] */
    TSRN_OPTION_ORIGIN_AT_MODEL_BASE = 188,
    /** Split clouds into a layer per colour where points have no colour. [1] */
    TSRN_OPTION_SPLIT_CLOUD_COLORS = 275,

    /* Written numbers */
    /** Decimal places of coordinates. Also 35, 65, 94, 97, 102, 105, 126, 151. [6] */
    TSRN_OPTION_COORDINATE_DECIMALS = 20,
    /** Decimal places of RenderWare "Translate" values. [10] */
    TSRN_OPTION_TRANSLATE_DECIMALS = 131,
    /** Decimal places of texture coordinates. [4] */
    TSRN_OPTION_UV_DECIMALS = 132,
    /** Decimal places of colours and material values. [4] */
    TSRN_OPTION_COLOR_DECIMALS = 138,
    /** Decimal places of normals. [4] */
    TSRN_OPTION_NORMAL_DECIMALS = 153,
    /** Numbers without a leading or trailing zero. [0] */
    TSRN_OPTION_COMPACT_NUMBERS = 152,

    /* Texture files */
    /** Look for a missing texture in the folders where others were found. [1] */
    TSRN_OPTION_TEXTURE_SEARCH_KNOWN_FOLDERS = 83,
    /** Offer to search for a missing texture or mask file. [1] */
    TSRN_OPTION_TEXTURE_ASK_FOR_MISSING = 87,
    /** A written texture reference includes its folder. [1] */
    TSRN_OPTION_TEXTURE_WRITE_FOLDER = 109,
    /** Search for missing textures whenever the texture list is rebuilt. [1] */
    TSRN_OPTION_TEXTURE_SEARCH_ON_REBUILD = 110,
    /** That folder is written relative to the output file. [0] */
    TSRN_OPTION_TEXTURE_RELATIVE_FOLDER = 158,
    /** What option 158 becomes once embedded textures were exported. [0] */
    TSRN_OPTION_TEXTURE_RELATIVE_AFTER_EXPORT = 272,

    /* Formats with only a few options */
    /** Wavefront: write the material file. [1] */
    TSRN_OPTION_OBJ_WRITE_MTL_FILE = 75,
    /** Wavefront: write a group line for each layer. [0] */
    TSRN_OPTION_OBJ_WRITE_GROUPS = 156,
    /** STL: warn when a coordinate is not above 0. [0] */
    TSRN_OPTION_STL_WARN_NOT_POSITIVE = 112,
    /** STL: warn when more than one layer is written. [1] */
    TSRN_OPTION_STL_WARN_MANY_SOLIDS = 113,
    /** 3D Studio: exchange y and z of written node positions. [0] */
    TSRN_OPTION_3DS_SWAP_NODE_YZ = 16,
    /** 3D Studio: pose what is read by the keyframer. [1] */
    TSRN_OPTION_3DS_USE_KEYFRAMER = 133,
    /** TrueSpace: merge equal materials when reading. [1] */
    TSRN_OPTION_TRUESPACE_MERGE_MATERIALS = 157,
    /** LightWave: a model beyond the limits of LWO1 is written as one file per layer. [0] */
    TSRN_OPTION_LW_SKIP_LIMIT_QUESTION = 116,
    /** LightWave: vertex colour maps are RGB, not RGBA. [0] */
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
    /** X3D mask: 1 WorldInfo, 2 NavigationInfo, 4..128 six viewpoints. [255] */
    TSRN_OPTION_X3D_HEADER = 129,
    /** Open Inventor mask: 1 Info node, 2..64 six cameras. [127] */
    TSRN_OPTION_INVENTOR_HEADER = 160,
    /** XAML: the Viewport3D is the root, without page or lights. [0] */
    TSRN_OPTION_XAML_BARE_VIEWPORT = 274,
    /** XGL: neither indentation nor line ends. [0] */
    TSRN_OPTION_XGL_SINGLE_LINE = 186,
    /** CableMod: neither indentation nor line ends. [0] */
    TSRN_OPTION_CABLEMOD_SINGLE_LINE = 189,
    /** CableMod: 0 um, 1 mm, 2 cm, 3 m, 4 mil, 5 inch. [1] */
    TSRN_OPTION_CABLEMOD_UNIT = 191,

    /* DXF */
    /** Reading gives one layer for each pen of a layer. [1] */
    TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN = 5,
    /** Texts are read as 0 nothing, 1 flat, 2 extruded letters. [0] */
    TSRN_OPTION_DXF_TEXT_MODE = 90,
    /** Layers that are off or frozen keep their output flag. [0] */
    TSRN_OPTION_DXF_KEEP_HIDDEN_LAYERS = 192,
    /** Line ends written: 0 CR LF, 1 LF, 2 CR. [0] */
    TSRN_OPTION_DXF_LINE_END = 21,
    /** 0 entities only, 1 also tables and blocks, 2 also header. [1] */
    TSRN_OPTION_DXF_SECTIONS = 22,
    /** Mask: 1 SHAPE, 2 TEXT, 4 ATTDEF, 8 ATTRIB, 16 DIMENSION. [31] */
    TSRN_OPTION_DXF_ENTITY_KINDS = 23,
    /** 0 release 10 with FLATLAND, 1 release 10, 2 release 11+. [1] */
    TSRN_OPTION_DXF_RELEASE = 24,
    /** Replace the font file names of the STYLE table. [0] */
    TSRN_OPTION_DXF_REPLACE_FONT_NAMES = 25,
    /** Write 3DFACE entities, else polyface meshes. [1] */
    TSRN_OPTION_DXF_WRITE_3DFACES = 26,
    /** Write text records as TEXT entities. [0] */
    TSRN_OPTION_DXF_WRITE_TEXT = 220,

    /* Imagine */
    /** Write a parent object above the layers. [0] */
    TSRN_OPTION_IMAGINE_WRITE_PARENT = 11,
    /** When 1, a model read from DXF is grouped by pen. [0] */
    TSRN_OPTION_IMAGINE_WRITE_BY_PEN = 15,
    /** The parent takes the axis of the one last read; set by the reader. [0] */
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
    /** The block is written about the middle of the model. [1] */
    TSRN_OPTION_LIGHTSCAPE_CENTER_BLOCK = 28,
    /** Every layer uses ".Default Attr". [0] */
    TSRN_OPTION_LIGHTSCAPE_DEFAULT_ATTRIBUTES = 29,
    /** 0 mm, 1 cm, 2 m, 3 km, 4 inches, 5 feet, 6 miles. [2] */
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
    /** Prototypes and clumps are written about their centre. [1] */
    TSRN_OPTION_RWX_CENTER_LAYERS = 36,
    /** A landscape is written about its centre and lowest point. [1] */
    TSRN_OPTION_RWX_CENTER_LANDSCAPE = 37,
    /** A hierarchy holds instances of prototypes. [1] */
    TSRN_OPTION_RWX_HIERARCHY_PROTOTYPES = 38,
    /** Mask: 4 no layer comments, 8 no texture brackets. [0] */
    TSRN_OPTION_RWX_OMISSIONS = 64,
    /** The layers' clumps are wrapped in one more. [1] */
    TSRN_OPTION_RWX_OUTER_CLUMP = 76,
    /** Write a material block for the whole model. [0] */
    TSRN_OPTION_RWX_MODEL_MATERIAL = 139,
    /** Begin with the script file comment. [0] */
    TSRN_OPTION_RWX_SCRIPT_HEADER = 140,
    /** Leave out "ModelBegin" and "ModelEnd". [0] */
    TSRN_OPTION_RWX_OMIT_MODEL_BEGIN = 141,
    /** Write prelight colours. [1] */
    TSRN_OPTION_RWX_PRELIGHT = 143,
    /** "prelight" and "Collision" are not behind "#! ". [0] */
    TSRN_OPTION_RWX_PLAIN_EXTENSIONS = 144,

    /* Maya */
    /** 0 mm, 1 cm, 2 m, 3 km, 4 inch, 5 foot, 6 yard, 7 mile. [1] */
    TSRN_OPTION_MAYA_LINEAR_UNIT = 99,
    /** 0 degree, 1 radian. [0] */
    TSRN_OPTION_MAYA_ANGULAR_UNIT = 100,
    /** Index of the frame rate's name. [5] */
    TSRN_OPTION_MAYA_TIME_UNIT = 101,

    /* VRML */
    /** Text nodes are read as 0 nothing, 1 flat, 2 extruded letters. [0] */
    TSRN_OPTION_VRML_TEXT_MODE = 62,
    /** How finely a Sphere is divided. [6] */
    TSRN_OPTION_VRML_SPHERE_LEVEL = 67,
    /** Sides of a Cone. [24] */
    TSRN_OPTION_VRML_CONE_SEGMENTS = 68,
    /** Sides of a Cylinder. [24] */
    TSRN_OPTION_VRML_CYLINDER_SEGMENTS = 69,
    /** Name each unsupported node in a message. [0] */
    TSRN_OPTION_VRML_REPORT_UNSUPPORTED = 70,
    /** Read the files that Inline nodes name. [1] */
    TSRN_OPTION_VRML_READ_INLINES = 114,
    /** Turn the direction of lights into the model's axes. [0] */
    TSRN_OPTION_VRML_REORIENT_LIGHTS = 203,
    /** Extrusion cross-sections lie in the bisecting planes. [0] */
    TSRN_OPTION_VRML_MITRED_EXTRUSIONS = 271,
    /** VRML 1.0 mask: 1 Info node. [1] */
    TSRN_OPTION_VRML_VERSION1_HEADER = 71,
    /** VRML 2.0 mask: 1 WorldInfo, 2 NavigationInfo, 4..128 six viewpoints. [255] */
    TSRN_OPTION_VRML_VERSION2_HEADER = 72,
    /** A landscape is written as an ElevationGrid. [0] */
    TSRN_OPTION_VRML_ELEVATION_GRID = 73,

    /* Collada and KMZ */
    /** The up axis written: 0 X, 1 Y, 2 Z. [1] */
    TSRN_OPTION_COLLADA_UP_AXIS = 262,
    /** A model read from KMZ is moved, turned and scaled as its KML says. [0] */
    TSRN_OPTION_COLLADA_APPLY_KML_PLACEMENT = 265,
    /** Opaque materials get a transparency element too. [0] */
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
    /** The hot spot is the fall-off times the hot fraction. [0] */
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

    /* Reading XYZ files */
    /** Take these options as they are, without the dialog. [0] */
    TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST = 204,
    /** 0 mesh, 1 probe scan, 2 double Z scan. [0] */
    TSRN_OPTION_XYZ_IMPORT_TYPE = 205,
    /** The file is binary, not text. [0] */
    TSRN_OPTION_XYZ_IMPORT_BINARY = 206,
    /** Binary values are big-endian. [0] */
    TSRN_OPTION_XYZ_IMPORT_BIG_ENDIAN = 207,
    /** Binary values are doubles, not floats. [0] */
    TSRN_OPTION_XYZ_IMPORT_DOUBLES = 208,
    /** The grid is stored by column, not by row. [0] */
    TSRN_OPTION_XYZ_IMPORT_BY_COLUMN = 209,
    /** Read only the clip rectangle. [0] */
    TSRN_OPTION_XYZ_IMPORT_READ_CLIP = 210,
    /** 0 CAD right hand, 1 left hand, 2 right hand. [0] */
    TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER = 211,
    /** Also save the mesh as a DXF polyline mesh. [0] */
    TSRN_OPTION_XYZ_IMPORT_SAVE_AS_DXF = 212,
    /** The NoData value marks missing samples. [0] */
    TSRN_OPTION_XYZ_IMPORT_USE_NO_DATA = 214,
    /** 0 delete triangles, 1 lowest valid Z, 2 replacement. [0] */
    TSRN_OPTION_XYZ_IMPORT_NO_DATA_HANDLING = 215,
    /** Multiply Z by the scale factor. [0] */
    TSRN_OPTION_XYZ_IMPORT_SCALE_Z = 216,
    /** After x, y, z come 0 nothing, 1 ID, 2 RGB, 3 others. Also 276. [0] */
    TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES = 217,
    /** The ID names the point's layer. [0] */
    TSRN_OPTION_XYZ_IMPORT_ID_AS_LAYER_NAME = 218,
    /** RGB values are integers. [0] */
    TSRN_OPTION_XYZ_IMPORT_RGB_INTEGERS = 277,
    /** Values to skip after x, y, z. [0] */
    TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT = 278,

    /* Writing XYZ files */
    /** Write a binary file, not text. [0] */
    TSRN_OPTION_XYZ_OUTPUT_BINARY = 162,
    /** Binary values are big-endian. [0] */
    TSRN_OPTION_XYZ_OUTPUT_BIG_ENDIAN = 163,
    /** Binary values are doubles, not floats. [0] */
    TSRN_OPTION_XYZ_OUTPUT_DOUBLES = 164,
    /** 0 (x, y, z), 1 (x, z, y), 2 (x, z, -y). [0] */
    TSRN_OPTION_XYZ_OUTPUT_AXIS_ORDER = 165,
    /** A grid begins with a header. [0] */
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
    /** The last column lies on the maximum X. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_STRETCH_X = 170,
    /** The last row lies on the maximum Y. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_STRETCH_Y = 171,
    /** 0 points only, 1 a landscape, 2 a grid mesh. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_RESULT = 172,
    /** The points are kept as a point cloud. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_KEEP_POINTS = 173,
    /** Kept, but has no effect: the grid mesh keeps its low faces. [0] */
    TSRN_OPTION_MESH_TO_LANDSCAPE_DROP_LOW_FACES = 174,
    /** The grid mesh is closed into a solid with a base. [0] */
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
    /** Pair holes with their outlines; off also clears 57 and 58. [1] */
    TSRN_OPTION_TEXT_PAIR_HOLES = 56,
    /** Fill the outlines with faces; on sets 56, off clears 58. [1] */
    TSRN_OPTION_TEXT_FILL_FACES = 57,
    /** Extrude the letters; on sets 56 and 57. [1] */
    TSRN_OPTION_TEXT_EXTRUDE = 58,
    /** One layer for each character. [0] */
    TSRN_OPTION_TEXT_LAYER_PER_CHARACTER = 59,
    /** Cut the text out of a plate; off clears 61. [0] */
    TSRN_OPTION_TEXT_BORDER_PLATE = 60,
    /** Outlines go on layers of their own; on sets 60. [0] */
    TSRN_OPTION_TEXT_SEPARATE_OUTLINES = 61,
    /** Reverse the outlines. [0] */
    TSRN_OPTION_TEXT_REVERSE_OUTLINES = 267,
    /** Treat every point as lying on the curve. [0] */
    TSRN_OPTION_TEXT_ALL_POINTS_ON_CURVE = 268,
    /** Keep the font's units. [0] */
    TSRN_OPTION_TEXT_KEEP_FONT_UNITS = 269,
    /** Use the font's line box. [0] */
    TSRN_OPTION_TEXT_FONT_LINE_BOX = 270,

    /* Bitmap to 3D */
    /** Convert without the dialog. [0] */
    TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG = 241,
    /** Palette index 0 makes outlines too. [0] */
    TSRN_OPTION_BITMAP_TO_3D_DECODE_COLOR_ZERO = 242,
    /** Save the outlines as DXF polylines. [0] */
    TSRN_OPTION_BITMAP_TO_3D_SAVE_AS_DXF = 243,
    /** Fill the outlines with faces. [1] */
    TSRN_OPTION_BITMAP_TO_3D_ADD_FACES = 244,
    /** Extrude the outlines. [1] */
    TSRN_OPTION_BITMAP_TO_3D_EXTRUDE = 245,
    /** Join inner outlines to the outer one. [1] */
    TSRN_OPTION_BITMAP_TO_3D_JOIN_OUTLINES = 253,

    /* Contour map to landscape */
    /** Convert with the stored values, without the dialog. [0] */
    TSRN_OPTION_CONTOUR_MAP_NO_DIALOG = 246,
    /** Colour 4 is sea level. [0] */
    TSRN_OPTION_CONTOUR_MAP_SEA_LEVEL_AT_COLOR4 = 247,

    /* The view */
    /** Quad pairs are drawn as quads. [0] */
    TSRN_OPTION_VIEW_SHOW_QUADS = 44,
    /** Back faces are not drawn. Also 89. [0] */
    TSRN_OPTION_VIEW_CULL_BACK_FACES = 45,
    /** A landscape is drawn as lines. [0] */
    TSRN_OPTION_VIEW_LANDSCAPE_AS_LINES = 48,
    /** Draw with OpenGL, which starts only when 1 is written. [1] */
    TSRN_OPTION_VIEW_OPENGL = 78,
    /** 0 points, 1 boxes, 2-5 wire, 6-7 flat, 8-9 smooth. [8] */
    TSRN_OPTION_VIEW_RENDER_MODE = 79,
    /** Textures are drawn. [1] */
    TSRN_OPTION_VIEW_SHOW_TEXTURES = 82,
    /** Textures replace the lit colour, else modulate it. [0] */
    TSRN_OPTION_VIEW_TEXTURE_REPLACE = 84,
    /** Textured faces are white beneath the texture. [1] */
    TSRN_OPTION_VIEW_WHITE_BASE = 85,
    /** Both sides of a face are lit. [1] */
    TSRN_OPTION_VIEW_TWO_SIDED_LIGHTING = 88,
    /** OpenGL errors are shown in a message. [0] */
    TSRN_OPTION_VIEW_SHOW_GL_ERRORS = 118,
    /** The views do not redraw. [0] */
    TSRN_OPTION_VIEW_PAINTING_SUSPENDED = 120,
    /** A default texture stands in for one that cannot be loaded. [1] */
    TSRN_OPTION_VIEW_DEFAULT_TEXTURE = 121,
    /** Terrain colours span the model's heights, not 0 to 8900. [1] */
    TSRN_OPTION_VIEW_DEM_SCALE_TO_MODEL = 122,
    /** The view's axes are drawn. [0] */
    TSRN_OPTION_VIEW_SHOW_VIEW_AXES = 123,
    /** Filmstrip textures are animated. [0] */
    TSRN_OPTION_VIEW_ANIMATE_TEXTURES = 135,
    /** RenderWare sampling and lighting modes are honoured. [0] */
    TSRN_OPTION_VIEW_USE_RWX_MATERIALS = 142,
    /** Ambient is a fraction of the base colour. [0] */
    TSRN_OPTION_VIEW_AMBIENT_FRACTION = 145,
    /** Diffuse is a fraction of the base colour. [0] */
    TSRN_OPTION_VIEW_DIFFUSE_FRACTION = 146,
    /** Specular is a fraction of the base colour. [0] */
    TSRN_OPTION_VIEW_SPECULAR_FRACTION = 147,
    /** Transparency is a fraction of the base colour. [1] */
    TSRN_OPTION_VIEW_TRANSPARENCY_FRACTION = 148,
    /** The view's target is pinned, and rotations turn about the origin. [0] */
    TSRN_OPTION_VIEW_PINNED_CENTER = 181,
    /** It is pinned to the fixed view centre, not the model's. [0] */
    TSRN_OPTION_VIEW_PIN_TO_FIXED_CENTER = 182,
    /** The background image is drawn. [0] */
    TSRN_OPTION_VIEW_SHOW_BACKGROUND = 240,
    /** Messages trace the OpenGL set-up and drawing. [0] */
    TSRN_OPTION_VIEW_TRACE_OPENGL = 251,
    /** Messages trace the OpenGL passes. [0] */
    TSRN_OPTION_VIEW_TRACE_OPENGL_PASSES = 261,
    /** The zoom step follows the camera's distance. [1] */
    TSRN_OPTION_VIEW_ADAPTIVE_ZOOM = 263,
    /** Mask of the camera distance limits in force: 1 minimum, 2 maximum. [3] */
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
    /** Faces are outlined in the colour paint. [0] */
    TSRN_OPTION_SOFT_VIEW_OUTLINE_COLOR_FACES = 42,
    /** Faces are outlined in the shaded paint. [1] */
    TSRN_OPTION_SOFT_VIEW_OUTLINE_SHADED_FACES = 43,
    /** The wireframe leaves out what faces away. [0] */
    TSRN_OPTION_SOFT_VIEW_HIDE_BACK_EDGES = 46,
    /** Mask of what is drawn during a drag: 1 boxes, 2 points, 4 edges. [1] */
    TSRN_OPTION_SOFT_VIEW_DRAG_PREVIEW = 49,
    /** The plane indicator is drawn. [1] */
    TSRN_OPTION_SOFT_VIEW_PLANE_INDICATOR = 50,
    /** Paint with a depth buffer. [0] */
    TSRN_OPTION_SOFT_VIEW_DEPTH_BUFFER = 63,

    /* The stage */
    /** The stage is drawn. [0] */
    TSRN_OPTION_STAGE_SHOW = 236,
    /** It is filled with squares, not drawn as lines. [0] */
    TSRN_OPTION_STAGE_CHECKERED = 237,
    /** It shows the stage image. [0] */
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
    /** 0 normal, 1 and 3 pick mesh locations, 2 observer. [0] */
    TSRN_OPTION_MOUSE_MODE = 282,
    /** A double click centres the view on the point beneath it. [0] */
    TSRN_OPTION_MOUSE_CENTER_ON_DOUBLE_CLICK = 283,
    /** The left button pans. [0] */
    TSRN_OPTION_MOUSE_LEFT_BUTTON_PANS = 284,
    /** A mesh location is set by two clicks, not by a drag. [0] */
    TSRN_OPTION_MOUSE_CLICK_CLICK_LOCATION = 287,
    /** The right button pans. [0] */
    TSRN_OPTION_MOUSE_RIGHT_BUTTON_PANS = 289,
    /** Clicks pick measurement lines and billboards. [0] */
    TSRN_OPTION_MOUSE_PICK_MEASURES = 290,
    /** The middle button zooms. [0] */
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
 * by the reader or writer concerned. Setting an option of the view redraws the view.
 */
TSRN_API void Tsrn_WriteFlag(int option, int value);

#endif
