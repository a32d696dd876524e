/** @file
 *  The numbers by which the read and write calls name a file format. docs/formats.md tells what each one carries. */
#ifndef TSRN_FORMATS_H
#define TSRN_FORMATS_H

/**
 * Formats to read. The number only preselects: a file that is recognised as another format is read as that one. The IFF
 * and BMP numbers also take .gif, .jpg, .png, .tga and .tif pictures.
 */
enum TsrnReadFormat {
    TSRN_READ_DXF = 0,               /**< DXF: .dxf */
    TSRN_READ_IMAGINE = 2,           /**< Imagine/Turbo Silver 3.0: .iob */
    TSRN_READ_LIGHTWAVE = 3,         /**< LightWave: .lwo */
    TSRN_READ_VIDEOSCAPE = 4,        /**< VideoScape: .geo */
    TSRN_READ_SCULPT = 5,            /**< Sculpt 3D/4D (Amiga): .scene */
    TSRN_READ_3D_STUDIO = 6,         /**< 3D Studio: .3ds .asc .prj */
    TSRN_READ_TRUESPACE = 7,         /**< trueSpace: .cob .coa .scn */
    TSRN_READ_WAVEFRONT = 8,         /**< Wavefront: .obj */
    TSRN_READ_STL = 9,               /**< StereoLithography: .stl */
    TSRN_READ_SCENERY_ANIMATOR = 10, /**< Scenery Animator: .land */
    TSRN_READ_VISTAPRO = 11,         /**< VistaPro: .dem */
    TSRN_READ_DEM_BINARY = 12,       /**< Binary To DEM: .bil .bin .dem .flt .hgt */
    TSRN_READ_USGS_DEM = 13,         /**< USGS 1-degree (ASCII): .dem */
    TSRN_READ_IFF_TO_3D = 14,        /**< IFF to 3D: .iff */
    TSRN_READ_IFF_TO_DEM = 15,       /**< IFF to DEM: .iff */
    TSRN_READ_BMP_TO_3D = 16,        /**< BMP to 3D: .bmp */
    TSRN_READ_BMP_TO_DEM = 17,       /**< BMP to DEM: .bmp */
    TSRN_READ_VRML = 18,             /**< VRML: .wrl */
    TSRN_READ_XYZ = 19,              /**< XYZ: .xyz */
    TSRN_READ_REALIMATION = 20,      /**< RealiMation: .rbs */
    TSRN_READ_LIGHTSCAPE = 21,       /**< Lightscape: .lp .blk */
    TSRN_READ_RENDERWARE = 22,       /**< RenderWare: .rwx */
    TSRN_READ_MAYA_RTG = 23,         /**< Maya RTG: .rtg */
    TSRN_READ_DXF_POINT_CLOUD = 24,  /**< DXF Point Cloud: .dxf of a single layer */
    TSRN_READ_SDTS = 25,             /**< USGS SDTS: .ddf */
    TSRN_READ_XYZ_NO_MESH = 26,      /**< XYZ (No Mesh): .xyz */
    TSRN_READ_DIRECTX = 27,          /**< DirectX: .x (accepted, but loads nothing) */
    TSRN_READ_SOFTIMAGE = 28,        /**< Softimage: .xsi (accepted, but loads nothing) */
    TSRN_READ_3D_METAFILE = 29,      /**< 3D Metafile: .3dm .3dmf */
    TSRN_READ_XGL = 30,              /**< XGL, ZGL: .xgl .zgl */
    TSRN_READ_MICRODEM = 31,         /**< MicroDEM: .dem */
    TSRN_READ_GTOPO30 = 32,          /**< USGS GTOPO30 / SRTM30: .dem */
    TSRN_READ_SRTM = 33,             /**< USGS SRTM-1 / SRTM-3: .hgt */
    TSRN_READ_CDED = 34,             /**< CDED: .dem */
    TSRN_READ_DEM_ASCII = 35,        /**< ASCII To DEM: .txt */
    TSRN_READ_X3D = 36,              /**< X3D: .x3d (accepted, but loads nothing) */
    TSRN_READ_MAXNC = 37,            /**< MaxNC Probe: .txt */
    TSRN_READ_SHOPBOT = 38,          /**< ShopBot Probe: .sbp */
    TSRN_READ_INVENTOR = 39,         /**< Open Inventor: .iv (accepted, but loads nothing) */
    TSRN_READ_ARCINFO_GRID = 40,     /**< ArcInfo ASCII Grid: .asc */
    TSRN_READ_NASTRAN = 41,          /**< NASTRAN: .bdf */
    TSRN_READ_COLLADA = 42,          /**< Collada: .dae */
    TSRN_READ_TECPLOT = 43,          /**< Tecplot ASCII: .dat */
    TSRN_READ_STK = 44,              /**< Satellite Tool Kit: .mdl */
    TSRN_READ_CABLEMOD = 45,         /**< CableMod: .xml */
    TSRN_READ_KERKYTHEA = 46,        /**< Kerkythea: .xml (accepted, but loads nothing) */
    TSRN_READ_MODO = 47,             /**< MODO: .lxo .lxl */
    TSRN_READ_KMZ = 48,              /**< Google Earth KMZ: .kmz */
    TSRN_READ_ORDNANCE_SURVEY = 49,  /**< Ordnance Survey DTM: .ntf (accepted, but loads nothing) */
    TSRN_READ_LAS = 50,              /**< LiDAR: .las */
    TSRN_READ_GEOGRATIS = 51         /**< GeoGratis Canada: .csv */
};

/** Formats to write. Numbers 15 to 17, 35, 37 and 38 write nothing but a landscape, and KMZ never writes one. */
enum TsrnWriteFormat {
    TSRN_WRITE_DXF = 0,                 /**< DXF: .dxf */
    TSRN_WRITE_IMAGINE1 = 1,            /**< Imagine 1 (original): .iob */
    TSRN_WRITE_IMAGINE2 = 2,            /**< Imagine 2 (huge objects): .iob */
    TSRN_WRITE_TURBO_SILVER = 3,        /**< Turbo Silver 3.0: .iob */
    TSRN_WRITE_LIGHTWAVE1 = 4,          /**< LightWave 1 (original): .lwo */
    TSRN_WRITE_LIGHTWAVE2 = 5,          /**< LightWave 2 (huge objects): .lwo */
    TSRN_WRITE_VIDEOSCAPE = 6,          /**< VideoScape (ASCII): .geo */
    TSRN_WRITE_SCULPT = 7,              /**< Sculpt 3D/4D (Amiga): .scene */
    TSRN_WRITE_3D_STUDIO_BINARY = 8,    /**< 3D Studio (Binary): .3ds */
    TSRN_WRITE_3D_STUDIO_ASCII = 9,     /**< 3D Studio (ASCII): .3ds */
    TSRN_WRITE_TRUESPACE_BINARY = 10,   /**< trueSpace (Binary): .cob */
    TSRN_WRITE_TRUESPACE_ASCII = 11,    /**< trueSpace (ASCII): .cob */
    TSRN_WRITE_WAVEFRONT = 12,          /**< Wavefront: .obj */
    TSRN_WRITE_STL_ASCII = 13,          /**< StereoLithography (ASCII): .stl */
    TSRN_WRITE_STL_BINARY = 14,         /**< StereoLithography (Binary): .stl */
    TSRN_WRITE_SCENERY_ANIMATOR = 15,   /**< Scenery Animator: .land */
    TSRN_WRITE_VISTAPRO = 16,           /**< VistaPro: .dem */
    TSRN_WRITE_DEM_BINARY = 17,         /**< DEM To Binary: .bin */
    TSRN_WRITE_BMP = 18,                /**< A picture of the view: .bmp */
    TSRN_WRITE_VRML1 = 19,              /**< VRML 1.0: .wrl */
    TSRN_WRITE_VRML2 = 20,              /**< VRML 2.0 (97): .wrl */
    TSRN_WRITE_POVRAY = 21,             /**< POV-Ray 3.5: .pov */
    TSRN_WRITE_REALIMATION = 22,        /**< RealiMation V4.1: .rbs */
    TSRN_WRITE_LIGHTSCAPE = 23,         /**< Lightscape: .lp */
    TSRN_WRITE_RENDERWARE = 24,         /**< RenderWare: .rwx */
    TSRN_WRITE_3D_METAFILE_ASCII = 25,  /**< 3D Metafile (ASCII): .3dmf */
    TSRN_WRITE_3D_METAFILE_BINARY = 26, /**< 3D Metafile (Binary): .3dmf */
    TSRN_WRITE_MAYA_ASCII = 27,         /**< Maya MA: .ma */
    TSRN_WRITE_VIEWPOINT = 28,          /**< Viewpoint Scene: .mtx */
    TSRN_WRITE_DIRECTX_ASCII = 29,      /**< DirectX (ASCII): .x */
    TSRN_WRITE_DIRECTX_BINARY = 30,     /**< DirectX (Binary): .x */
    TSRN_WRITE_SOFTIMAGE = 31,          /**< Softimage: .xsi */
    TSRN_WRITE_XGL = 32,                /**< XGL: .xgl */
    TSRN_WRITE_X3D = 33,                /**< X3D: .x3d */
    TSRN_WRITE_ZGL = 34,                /**< ZGL: .zgl */
    TSRN_WRITE_CONTOUR_MAP = 35,        /**< A landscape as a contour map: .bmp */
    TSRN_WRITE_INVENTOR = 36,           /**< Open Inventor: .iv */
    TSRN_WRITE_ARCINFO_GRID = 37,       /**< ArcInfo ASCII Grid: .asc */
    TSRN_WRITE_DXF_CONTOURS = 38,       /**< A landscape as contour lines: .dxf */
    TSRN_WRITE_COLLADA = 39,            /**< Collada: .dae */
    TSRN_WRITE_STK = 40,                /**< Satellite Tool Kit: .mdl */
    TSRN_WRITE_CABLEMOD = 41,           /**< CableMod: .xml */
    TSRN_WRITE_KERKYTHEA = 42,          /**< Kerkythea: .xml */
    TSRN_WRITE_MODO = 43,               /**< MODO: .lxo */
    TSRN_WRITE_KMZ = 44,                /**< Google Earth KMZ: .kmz */
    TSRN_WRITE_XAML = 45                /**< XAML: .xaml */
};

#endif
