/* The formats of the converter by their extensions: what each one can hold, and at what price. */
#ifndef CONVERT_FORMATS_H
#define CONVERT_FORMATS_H

#include <string.h>
#include <strings.h>

#include "tsrn/formats.h"

/* Stands in the `read` or `write` column where the converter has no format for that direction, so
   a caller must test for it before it hands the column to the library. */
enum { NONE = -1 };

/* What a written format can hold. docs/formats.md has the details. */
enum {
    /* The bits from FACES to LANDSCAPE say which kinds of element a format can hold. Those from
       FLOATS on are limits and demands that a row adds with `|`. */
    FACES = 1 << 0,
    LINES = 1 << 1,
    POINTS = 1 << 2,
    LANDSCAPE = 1 << 3,
    FLOATS = 1 << 4,        /* Coordinates have seven digits. */
    WHOLE_NUMBERS = 1 << 5, /* Coordinates have no fraction. */
    SHORT_RANGE = 1 << 6,   /* Coordinates end at 32,768. */
    NO_TEXTURES = 1 << 7,
    OWN_TEXTURES = 1 << 8,      /* They lie in the file itself. */
    PLAIN_NAMES = 1 << 9,       /* Few characters of a texture's name are safe, and perhaps not its extension. */
    DECODED_TEXTURES = 1 << 10, /* They are converted, and so must be pictures that are read. */
    /* 1 + 8 = 9. A format for landscapes alone takes just LANDSCAPE, as .asc does, while .kmz
       names FACES without it. */
    SURFACES = FACES | LANDSCAPE,
    /* 15, the kinds of element without any of the limits, so a row must still add those: ALL |
       FLOATS is 15 + 16 = 31. */
    ALL = SURFACES | LINES | POINTS
};

/* A row that stops after `write` leaves `holds` at 0 and `loss` null, as C does with members that
   have no initialiser. */
typedef struct Format {
    /* With its dot and in small letters; FormatOf ignores the case of a path's letters, but needs
       the dot. */
    const char* extension;
    int read;
    int write;
    int holds;
    /* Null in the rows that leave it out, so it must be tested before it is printed. */
    const char* loss; /* What it does to every model. */
} Format;

/* An array and not a pointer variable, because the initialiser of a static table needs an address
   constant. The rows of .dem and .land share it. */
static const char coarseHeights[] = "heights are cut to whole numbers and steps of 127, and the spacing is not kept";

/* FormatOf takes the first row that matches, so an extension belongs here once. The two directions
   of a row can be different formats: .dem is read as USGS DEM but written as VistaPro, so a row
   does not promise that a written file can be read back. */
static const Format formats[] = {
    {".3dm", TSRN_READ_3D_METAFILE, NONE},
    {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_BINARY,
     SURFACES | LINES | FLOATS | OWN_TEXTURES | DECODED_TEXTURES},
    {".3ds", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_BINARY, SURFACES | FLOATS},
    {".asc", TSRN_READ_ARCINFO_GRID, TSRN_WRITE_ARCINFO_GRID, LANDSCAPE,
     "heights are cut to whole numbers, and the grid's place is made up"},
    {".bdf", TSRN_READ_NASTRAN, NONE},
    {".bil", TSRN_READ_DEM_BINARY, NONE},
    {".bin", TSRN_READ_DEM_BINARY, TSRN_WRITE_DEM_BINARY, LANDSCAPE,
     "heights are cut to 16-bit integers, and the grid's size and spacing are not kept"},
    {".blk", TSRN_READ_LIGHTSCAPE, NONE},
    {".bmp", TSRN_READ_BMP_TO_3D, TSRN_WRITE_BMP, ALL | NO_TEXTURES},
    {".coa", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_ASCII, SURFACES},
    {".cob", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_BINARY, SURFACES | FLOATS},
    {".csv", TSRN_READ_GEOGRATIS, NONE},
    {".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA, SURFACES | LINES},
    {".dat", TSRN_READ_TECPLOT, NONE},
    {".ddf", TSRN_READ_SDTS, NONE},
    {".dem", TSRN_READ_USGS_DEM, TSRN_WRITE_VISTAPRO, LANDSCAPE, coarseHeights},
    {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF, ALL | NO_TEXTURES},
    {".geo", TSRN_READ_VIDEOSCAPE, TSRN_WRITE_VIDEOSCAPE, SURFACES | LINES | NO_TEXTURES},
    {".gif", TSRN_READ_BMP_TO_3D, NONE},
    {".hgt", TSRN_READ_SRTM, NONE},
    {".iff", TSRN_READ_IFF_TO_3D, NONE},
    {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE2, ALL | SHORT_RANGE | NO_TEXTURES},
    {".iv", NONE, TSRN_WRITE_INVENTOR, ALL},
    {".jpeg", TSRN_READ_BMP_TO_3D, NONE},
    {".jpg", TSRN_READ_BMP_TO_3D, NONE},
    {".kmz", TSRN_READ_KMZ, TSRN_WRITE_KMZ, FACES | LINES | OWN_TEXTURES},
    {".land", TSRN_READ_SCENERY_ANIMATOR, TSRN_WRITE_SCENERY_ANIMATOR, LANDSCAPE, coarseHeights},
    {".las", TSRN_READ_LAS, NONE},
    {".lp", TSRN_READ_LIGHTSCAPE, TSRN_WRITE_LIGHTSCAPE, SURFACES | PLAIN_NAMES},
    {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE2, ALL | FLOATS},
    {".lxl", TSRN_READ_MODO, NONE},
    {".lxo", TSRN_READ_MODO, TSRN_WRITE_MODO, ALL | FLOATS},
    {".ma", NONE, TSRN_WRITE_MAYA_ASCII, SURFACES | POINTS},
    {".mdl", TSRN_READ_STK, TSRN_WRITE_STK, SURFACES | PLAIN_NAMES},
    {".mtx", NONE, TSRN_WRITE_VIEWPOINT, SURFACES | LINES | DECODED_TEXTURES},
    {".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT, SURFACES | LINES},
    {".png", TSRN_READ_BMP_TO_3D, NONE},
    {".pov", NONE, TSRN_WRITE_POVRAY, SURFACES | PLAIN_NAMES | DECODED_TEXTURES},
    {".prj", TSRN_READ_3D_STUDIO, NONE},
    {".rbs", TSRN_READ_REALIMATION, TSRN_WRITE_REALIMATION, SURFACES | LINES | FLOATS | NO_TEXTURES},
    {".rtg", TSRN_READ_MAYA_RTG, NONE},
    {".rwx", TSRN_READ_RENDERWARE, TSRN_WRITE_RENDERWARE, SURFACES | PLAIN_NAMES},
    {".sbp", TSRN_READ_SHOPBOT, NONE},
    {".scene", TSRN_READ_SCULPT, TSRN_WRITE_SCULPT, SURFACES | LINES | WHOLE_NUMBERS | NO_TEXTURES,
     "coordinates are cut to whole numbers"},
    {".scn", TSRN_READ_TRUESPACE, NONE},
    {".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY, SURFACES | FLOATS | NO_TEXTURES},
    {".tga", TSRN_READ_BMP_TO_3D, NONE},
    {".tif", TSRN_READ_BMP_TO_3D, NONE},
    {".tiff", TSRN_READ_BMP_TO_3D, NONE},
    {".txt", TSRN_READ_DEM_ASCII, NONE},
    {".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML2, ALL},
    {".x", NONE, TSRN_WRITE_DIRECTX_ASCII, SURFACES},
    {".x3d", NONE, TSRN_WRITE_X3D, ALL},
    {".xaml", NONE, TSRN_WRITE_XAML, SURFACES},
    {".xgl", TSRN_READ_XGL, TSRN_WRITE_XGL, ALL | OWN_TEXTURES | DECODED_TEXTURES},
    {".xml", TSRN_READ_CABLEMOD, TSRN_WRITE_KERKYTHEA, SURFACES},
    {".xsi", NONE, TSRN_WRITE_SOFTIMAGE, SURFACES},
    {".xyz", TSRN_READ_XYZ, NONE},
    {".zgl", TSRN_READ_XGL, TSRN_WRITE_ZGL, ALL | OWN_TEXTURES | DECODED_TEXTURES},
};

/* Follows the table by itself when rows are added. As an enumerator it is an `int`, like the index
   that is compared with it. */
enum { FORMAT_COUNT = sizeof formats / sizeof *formats };

/* A file of another extension is still read, if the library knows it by its content. */
static Format FormatOf(const char* path) {
    /* Without a format for writing, an extension that is not in the table cannot be chosen for
       output by mistake. */
    const Format unlisted = {"", TSRN_READ_WAVEFRONT, NONE};
    /* The last dot counts, so "house.old.obj" gives ".obj". A path without a dot gives null and
       skips the loop; "a.b/model" gives ".b/model", which matches no row. */
    const char* extension = strrchr(path, '.');
    for (int i = 0; extension && i < FORMAT_COUNT; ++i) {
        /* The caller gets a copy of the row, whose strings are static and so outlive it. */
        if (strcasecmp(extension, formats[i].extension) == 0) return formats[i];
    }
    return unlisted;
}

/* Goes by how the extension is read, so that .png and .tif count as well as .bmp. An extension
   that is not listed is read as Wavefront and hence is no picture. */
static int IsPicture(const char* path) {
    const int format = FormatOf(path).read;
    return format == TSRN_READ_BMP_TO_3D || format == TSRN_READ_IFF_TO_3D;
}

#endif
