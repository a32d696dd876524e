/* Converts a model from one format to another, choosing both by the files' extensions: tsrn_convert IN OUT */
#define _POSIX_C_SOURCE 200809L

#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <sys/stat.h>

#include "tsrn/tsrn.h"

enum { NONE = -1 };

typedef struct Format {
    const char* extension;
    int read;
    int write;
} Format;

/* The library recognises most files by itself, so only writers and the formats without a signature are listed. */
static const Format formats[] = {
    {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_BINARY},
    {".3ds", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_BINARY},
    {".asc", TSRN_READ_ARCINFO_GRID, TSRN_WRITE_ARCINFO_GRID},
    {".bil", TSRN_READ_DEM_BINARY, NONE},
    {".bin", TSRN_READ_DEM_BINARY, TSRN_WRITE_DEM_BINARY},
    {".bmp", TSRN_READ_BMP_TO_3D, TSRN_WRITE_BMP},
    {".coa", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_ASCII},
    {".cob", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_BINARY},
    {".csv", TSRN_READ_GEOGRATIS, NONE},
    {".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA},
    {".dem", TSRN_READ_USGS_DEM, TSRN_WRITE_VISTAPRO},
    {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF},
    {".flt", TSRN_READ_DEM_BINARY, NONE},
    {".geo", TSRN_READ_VIDEOSCAPE, TSRN_WRITE_VIDEOSCAPE},
    {".hgt", TSRN_READ_SRTM, NONE},
    {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE2},
    {".iv", NONE, TSRN_WRITE_INVENTOR},
    {".kmz", TSRN_READ_KMZ, TSRN_WRITE_KMZ},
    {".land", TSRN_READ_SCENERY_ANIMATOR, TSRN_WRITE_SCENERY_ANIMATOR},
    {".lp", TSRN_READ_LIGHTSCAPE, TSRN_WRITE_LIGHTSCAPE},
    {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE2},
    {".lxo", TSRN_READ_MODO, TSRN_WRITE_MODO},
    {".ma", NONE, TSRN_WRITE_MAYA_ASCII},
    {".mdl", TSRN_READ_STK, TSRN_WRITE_STK},
    {".mtx", NONE, TSRN_WRITE_VIEWPOINT},
    {".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT},
    {".pov", NONE, TSRN_WRITE_POVRAY},
    {".rbs", TSRN_READ_REALIMATION, TSRN_WRITE_REALIMATION},
    {".rwx", TSRN_READ_RENDERWARE, TSRN_WRITE_RENDERWARE},
    {".scene", TSRN_READ_SCULPT, TSRN_WRITE_SCULPT},
    {".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY},
    {".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML2},
    {".x", NONE, TSRN_WRITE_DIRECTX_ASCII},
    {".x3d", NONE, TSRN_WRITE_X3D},
    {".xaml", NONE, TSRN_WRITE_XAML},
    {".xgl", TSRN_READ_XGL, TSRN_WRITE_XGL},
    {".xml", TSRN_READ_CABLEMOD, TSRN_WRITE_KERKYTHEA},
    {".xsi", TSRN_READ_SOFTIMAGE, TSRN_WRITE_SOFTIMAGE},
    {".xyz", TSRN_READ_XYZ, NONE},
    {".zgl", TSRN_READ_XGL, TSRN_WRITE_ZGL},
};

static Format FormatOf(const char* path) {
    const Format unlisted = {"", TSRN_READ_WAVEFRONT, NONE};
    const char* extension = strrchr(path, '.');
    for (size_t i = 0; extension && i < sizeof formats / sizeof *formats; ++i) {
        if (strcasecmp(extension, formats[i].extension) == 0) return formats[i];
    }
    return unlisted;
}

/* Tsrn_Write has no result, but only a write that succeeds puts a new file under the name. */
static int Write(int format, const char* path) {
    struct stat before, after;
    const int existed = stat(path, &before) == 0;
    Tsrn_Write(format, path, 1.0);
    return stat(path, &after) == 0 && (!existed || after.st_ino != before.st_ino);
}

static int Fail(const char* what, const char* path) {
    fprintf(stderr, "convert: %s %s\n", what, path);
    return EXIT_FAILURE;
}

static int Convert(const char* in, const char* out) {
    const int readFormat = FormatOf(in).read;
    const int writeFormat = FormatOf(out).write;
    if (readFormat == NONE) return Fail("no reader for", in);
    if (writeFormat == NONE) return Fail("no writer for", out);
    if (!Tsrn_Read(readFormat, in, 1.0)) return Fail("could not read a model from", in);
    if (!Write(writeFormat, out)) return Fail("could not write", out);
    return EXIT_SUCCESS;
}

int main(int argc, char** argv) {
    if (argc != 3) return Fail("usage: convert", "IN OUT");
    if (!Tsrn_Start()) return Fail("could not start", "the library");
    const int status = Convert(argv[1], argv[2]);
    Tsrn_Stop();
    return status;
}
