/* Converts a model from one format to another, choosing both by the files' extensions: tsrn_convert IN OUT */
#define _POSIX_C_SOURCE 200809L

#include <errno.h>
#include <libgen.h>
#include <math.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include "tsrn/tsrn.h"

enum { NONE = -1 };

/* What a written format can hold, and at what price. docs/formats.md has the details. */
enum {
    FACES = 1 << 0,
    LINES = 1 << 1,
    POINTS = 1 << 2,
    LANDSCAPE = 1 << 3,
    LIMITED = 1 << 4,     /* Only so much, however the layers are divided. */
    FLOATS = 1 << 5,      /* Coordinates have seven digits. */
    SHORT_RANGE = 1 << 6, /* Coordinates end at 32,768. */
    SURFACES = FACES | LANDSCAPE,
    ALL = SURFACES | LINES | POINTS
};

typedef struct Format {
    const char* extension;
    int read;
    int write;
    int holds;
    double step;      /* The smallest difference between its coordinates, where that is fixed. */
    const char* loss; /* What it does to every model. */
} Format;

static const char coarseHeights[] = "heights are cut to whole numbers and steps of 127, and the spacing is not kept";

static const Format formats[] = {
    {".3dm", TSRN_READ_3D_METAFILE, NONE},
    {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_BINARY, SURFACES | LINES | FLOATS},
    {".3ds", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_BINARY, SURFACES | LIMITED | FLOATS},
    {".asc", TSRN_READ_ARCINFO_GRID, TSRN_WRITE_ARCINFO_GRID, LANDSCAPE, 0,
     "heights are cut to whole numbers, and the grid's place is made up"},
    {".bdf", TSRN_READ_NASTRAN, NONE},
    {".bil", TSRN_READ_DEM_BINARY, NONE},
    {".bin", TSRN_READ_DEM_BINARY, TSRN_WRITE_DEM_BINARY, LANDSCAPE, 0,
     "heights are cut to 16-bit integers, and the grid's size and spacing are not kept"},
    {".blk", TSRN_READ_LIGHTSCAPE, NONE},
    {".bmp", TSRN_READ_BMP_TO_3D, TSRN_WRITE_BMP, ALL},
    {".coa", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_ASCII, SURFACES},
    {".cob", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_BINARY, SURFACES | FLOATS},
    {".csv", TSRN_READ_GEOGRATIS, NONE},
    {".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA, SURFACES | LINES},
    {".dat", TSRN_READ_TECPLOT, NONE},
    {".ddf", TSRN_READ_SDTS, NONE},
    {".dem", TSRN_READ_USGS_DEM, TSRN_WRITE_VISTAPRO, LANDSCAPE, 0, coarseHeights},
    {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF, ALL},
    {".flt", TSRN_READ_DEM_BINARY, NONE},
    {".geo", TSRN_READ_VIDEOSCAPE, TSRN_WRITE_VIDEOSCAPE, SURFACES | LINES | LIMITED, 0.0001},
    {".gif", TSRN_READ_BMP_TO_3D, NONE},
    {".hgt", TSRN_READ_SRTM, NONE},
    {".iff", TSRN_READ_IFF_TO_3D, NONE},
    {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE2, ALL | SHORT_RANGE, 1.0 / 65536},
    {".iv", NONE, TSRN_WRITE_INVENTOR, ALL},
    {".jpeg", TSRN_READ_BMP_TO_3D, NONE},
    {".jpg", TSRN_READ_BMP_TO_3D, NONE},
    {".kmz", TSRN_READ_KMZ, TSRN_WRITE_KMZ, FACES | LINES},
    {".land", TSRN_READ_SCENERY_ANIMATOR, TSRN_WRITE_SCENERY_ANIMATOR, LANDSCAPE, 0, coarseHeights},
    {".las", TSRN_READ_LAS, NONE},
    {".lp", TSRN_READ_LIGHTSCAPE, TSRN_WRITE_LIGHTSCAPE, SURFACES},
    {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE2, ALL | FLOATS},
    {".lxl", TSRN_READ_MODO, NONE},
    {".lxo", TSRN_READ_MODO, TSRN_WRITE_MODO, ALL | FLOATS},
    {".ma", NONE, TSRN_WRITE_MAYA_ASCII, SURFACES | POINTS},
    {".mdl", TSRN_READ_STK, TSRN_WRITE_STK, SURFACES},
    {".mtx", NONE, TSRN_WRITE_VIEWPOINT, SURFACES | LINES},
    {".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT, SURFACES | LINES},
    {".png", TSRN_READ_BMP_TO_3D, NONE},
    {".pov", NONE, TSRN_WRITE_POVRAY, SURFACES},
    {".prj", TSRN_READ_3D_STUDIO, NONE},
    {".rbs", TSRN_READ_REALIMATION, TSRN_WRITE_REALIMATION, SURFACES | LINES | FLOATS},
    {".rtg", TSRN_READ_MAYA_RTG, NONE},
    {".rwx", TSRN_READ_RENDERWARE, TSRN_WRITE_RENDERWARE, SURFACES},
    {".sbp", TSRN_READ_SHOPBOT, NONE},
    {".scene", TSRN_READ_SCULPT, TSRN_WRITE_SCULPT, SURFACES | LINES | LIMITED, 1,
     "coordinates are cut to whole numbers"},
    {".scn", TSRN_READ_TRUESPACE, NONE},
    {".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY, SURFACES | FLOATS},
    {".tga", TSRN_READ_BMP_TO_3D, NONE},
    {".tif", TSRN_READ_BMP_TO_3D, NONE},
    {".txt", TSRN_READ_DEM_ASCII, NONE},
    {".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML2, ALL},
    {".x", NONE, TSRN_WRITE_DIRECTX_ASCII, SURFACES},
    {".x3d", NONE, TSRN_WRITE_X3D, ALL},
    {".xaml", NONE, TSRN_WRITE_XAML, SURFACES},
    {".xgl", TSRN_READ_XGL, TSRN_WRITE_XGL, ALL},
    {".xml", TSRN_READ_CABLEMOD, TSRN_WRITE_KERKYTHEA, SURFACES},
    {".xsi", NONE, TSRN_WRITE_SOFTIMAGE, SURFACES},
    {".xyz", TSRN_READ_XYZ, NONE},
    {".zgl", TSRN_READ_XGL, TSRN_WRITE_ZGL, ALL},
};

enum { FORMAT_COUNT = sizeof formats / sizeof *formats };

/* A file of another extension is still read, if the library knows it by its content. */
static Format FormatOf(const char* path) {
    const Format unlisted = {"", TSRN_READ_WAVEFRONT, NONE};
    const char* extension = strrchr(path, '.');
    for (int i = 0; extension && i < FORMAT_COUNT; ++i) {
        if (strcasecmp(extension, formats[i].extension) == 0) return formats[i];
    }
    return unlisted;
}

static void ListExtensions(FILE* to, const char* title, int written) {
    enum { PER_LINE = 16 };
    fputs(title, to);
    for (int i = 0, listed = 0; i < FORMAT_COUNT; ++i) {
        if ((written ? formats[i].write : formats[i].read) == NONE) continue;
        fprintf(to, "%s%s", listed++ % PER_LINE == 0 ? "\n  " : " ", formats[i].extension);
    }
    fputc('\n', to);
}

static void PrintHelp(FILE* to) {
    fputs("usage: convert IN OUT\nConverts a model, choosing the formats by the files' extensions.\n", to);
    ListExtensions(to, "It reads", 0);
    ListExtensions(to, "It writes", 1);
}

/* Says something about a file. It returns 0, so that a step can fail with it. */
static int Tell(const char* path, const char* text, ...) {
    va_list values;
    va_start(values, text);
    fprintf(stderr, "convert: %s: ", path);
    vfprintf(stderr, text, values);
    fputc('\n', stderr);
    va_end(values);
    return 0;
}

static int CheckName(const char* path) {
    struct stat file;
    if (strlen(path) >= TSRN_PATH_SIZE) return Tell(path, "the name has more than %d bytes", TSRN_PATH_SIZE - 1);
    if (stat(path, &file) == 0 && S_ISDIR(file.st_mode)) return Tell(path, "is a folder");
    return 1;
}

static int CheckInput(const char* path) {
    struct stat file;
    if (!CheckName(path)) return 0;
    if (stat(path, &file) != 0 && errno != EACCES) return Tell(path, "no such file");
    if (access(path, R_OK) != 0) return Tell(path, "not readable");
    if (!S_ISREG(file.st_mode)) return Tell(path, "pipes and devices are not read");
    if (file.st_size == 0) return Tell(path, "the file is empty");
    if (file.st_size > INT32_MAX) return Tell(path, "files of 2 GiB or more are not read");
    if (FormatOf(path).read == NONE) return Tell(path, "this format is written, but not read");
    if (strcmp(FormatOf(path).extension, ".flt") == 0 && !getenv("DISPLAY")) {
        return Tell(path, "a grid is read as floats only when that is chosen in a dialog, which needs a display");
    }
    return 1;
}

static int CheckOutput(const char* path) {
    char copy[TSRN_PATH_SIZE];
    struct stat file;
    if (!CheckName(path)) return 0;
    if (FormatOf(path).write == NONE) return Tell(path, "no format is written with this extension; see --help");
    const char* folder = dirname(strcpy(copy, path));
    if (stat(folder, &file) != 0 || !S_ISDIR(file.st_mode)) return Tell(folder, "no such folder");
    if (access(folder, W_OK) != 0) return Tell(folder, "the folder is not writable");
    return 1;
}

/* The library's defaults suit a host with a person in front of it, and put an STL file for each layer end to end. */
static void ChooseOptions(Format output) {
    Tsrn_SetProducedByName("Tsrn convert");
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0);
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, output.write == TSRN_WRITE_STL_BINARY);
}

static int Read(const char* path) {
    const int format = FormatOf(path).read;
    if (Tsrn_Read(format, path, 1.0)) return 1;
    if (format == TSRN_READ_XYZ && Tsrn_Read(TSRN_READ_XYZ_NO_MESH, path, 1.0)) return 1;
    if (format == TSRN_READ_DEM_ASCII && Tsrn_Read(TSRN_READ_MAXNC, path, 1.0)) return 1;
    return Tell(path, "the file is damaged, or uses something that docs/formats.md lists as not read");
}

/* What the layers that will be written amount to in a format. */
typedef struct Content {
    int kinds;
    int hiddenLayers;
    int hasExtent; /* Some layer does not shrink to a point in the format's numbers. */
    int exceedsShortRange;
    long faces;
    long collapsedFaces;
} Content;

/* Whether the format stores two points as one. */
static int Coincide(Format format, const double* a, const double* b) {
    for (int i = 0; i < 3; ++i) {
        if (format.step ? trunc(a[i] / format.step) != trunc(b[i] / format.step) : (float)a[i] != (float)b[i]) return 0;
    }
    return format.step || (format.holds & FLOATS);
}

static int CountCollapsedFaces(Format format, const char* layer) {
    int collapsed = 0, corners[3];
    double at[3][3];
    for (int face = 0; Tsrn_GetFace(face, layer, corners); ++face) {
        for (int i = 0; i < 3; ++i) Tsrn_GetVertex(corners[i], layer, at[i]);
        collapsed += Coincide(format, at[0], at[1]) || Coincide(format, at[1], at[2]) || Coincide(format, at[2], at[0]);
    }
    return collapsed;
}

static Content SurveyModel(Format format) {
    enum { CLOUD_POINTS, LINE_VERTICES, MESH_VERTICES, LINE_EDGES, MESH_FACES, COUNTS, BOUNDS = 6 };
    Content content = {0};
    char name[TSRN_LAYER_NAME_SIZE];
    int counts[COUNTS], columns, rows;
    double bounds[BOUNDS];
    for (TsrnLayer layer = Tsrn_GetNextLayer(0, name); layer; layer = Tsrn_GetNextLayer(layer, name)) {
        Tsrn_Get_Layer_MinMax(name, counts, bounds);
        const int kinds =
            (counts[MESH_FACES] ? FACES : 0) | (counts[LINE_EDGES] ? LINES : 0) | (counts[CLOUD_POINTS] ? POINTS : 0);
        if (Tsrn_GetLayerOutputFlag(name) != 1) {
            content.hiddenLayers += kinds != 0;
            continue;
        }
        const double low[] = {bounds[0], bounds[2], bounds[4]}, high[] = {bounds[1], bounds[3], bounds[5]};
        content.kinds |= kinds;
        content.hasExtent |= !Coincide(format, low, high);
        content.faces += counts[MESH_FACES];
        if (format.step || (format.holds & FLOATS)) content.collapsedFaces += CountCollapsedFaces(format, name);
        for (int i = 0; i < 3; ++i) content.exceedsShortRange |= low[i] < INT16_MIN || high[i] > INT16_MAX;
    }
    /* The triangles on a landscape's layer only mark its corners. */
    if (Tsrn_GetDemSize(&columns, &rows)) content.kinds = LANDSCAPE;
    return content;
}

/* Many writers make a file of nothing when the model has nothing that they can hold. */
static int CheckKinds(const char* path, Content content) {
    const int holds = FormatOf(path).holds;
    if (content.kinds == 0) return Tell(path, "the model has nothing to write on the layers that are switched on");
    if (content.kinds & holds) return 1;
    if (content.kinds == LANDSCAPE) return Tell(path, "the model is a landscape, which this format does not hold");
    if (!(holds & FACES)) return Tell(path, "this is a terrain format, and the model is no terrain");
    const char* lost = content.kinds == POINTS ? "points" : content.kinds == LINES ? "lines" : "lines and points";
    return Tell(path, "the model has only %s, which this format does not hold", lost);
}

/* Nor does a writer mind when its numbers leave nothing of the model's shape. */
static int CheckNumbers(const char* path, Content content) {
    const Format format = FormatOf(path);
    const int held = content.kinds & format.holds;
    if ((format.holds & SHORT_RANGE) && content.exceedsShortRange) {
        return Tell(path, "the model reaches beyond 32,768, where the numbers of this format end");
    }
    if (held == FACES ? content.collapsedFaces < content.faces : content.hasExtent || (held & POINTS)) return 1;
    return Tell(path, "the model is too small%s for the numbers of this format",
                format.step ? "" : ", so far from the origin,");
}

/* Tsrn_Write has no result, but only a write that succeeds puts a new file under the name. */
static int Write(const char* path, Content content) {
    const Format format = FormatOf(path);
    struct stat before, after;
    const int existed = stat(path, &before) == 0;
    Tsrn_Write(format.write, path, 1.0);
    if (stat(path, &after) == 0 && (!existed || after.st_ino != before.st_ino)) return 1;

    /* What can be written into no file at all is beyond the format, and the disk is not to blame. */
    if ((format.holds & LIMITED) && Tsrn_PreBufferWrite(format.write) == 0) {
        return Tell(path, "the %s is too large for this format", content.kinds == LANDSCAPE ? "landscape" : "model");
    }
    return Tell(path, "could not write: the disk may be full, or docs/formats.md names a limit of this format");
}

/* The interval that the library proposes for a grid, and takes when nobody can be asked. */
static int GridInterval(int longestSide) {
    return longestSide <= 601 ? 1 : longestSide <= 1201 ? 2 : longestSide <= 2402 ? 4 : longestSide <= 4804 ? 8 : 10;
}

static void TellOfLosses(const char* path, Content content) {
    const Format format = FormatOf(path);
    const int lost = content.kinds & ~format.holds;
    int columns, rows;
    if (lost & LINES) Tell(path, "the model's lines are left out: this format has none");
    if (lost & POINTS) Tell(path, "the model's points are left out: this format has none");
    if (format.loss) Tell(path, "%s", format.loss);
    if (content.collapsedFaces && content.kinds != LANDSCAPE) {
        Tell(path, "%ld of %ld triangles collapse in this format's numbers", content.collapsedFaces, content.faces);
    }
    if (content.hiddenLayers) Tell(path, "layers that are switched off are left out: %d", content.hiddenLayers);
    if (format.write == TSRN_WRITE_BMP || !Tsrn_GetDemSize(&columns, &rows)) return;
    const int interval = GridInterval(columns > rows ? columns : rows);
    if (interval == 1) return;
    Tell(path, "the grid of %d x %d is thinned to one row and column in %d%s", columns, rows, interval,
         getenv("DISPLAY") ? ", unless you chose otherwise" : "");
}

/* A file of bare heights says nothing about them, and without a display nobody was asked. */
static void TellOfGuessedGrid(const char* path) {
    const int format = FormatOf(path).read;
    int columns, rows;
    if (format != TSRN_READ_DEM_BINARY && format != TSRN_READ_DEM_ASCII) return;
    if (getenv("DISPLAY") || !Tsrn_GetDemSize(&columns, &rows)) return;
    Tell(path, "the layout is a guess: %d x %d %s, in rows from the south", columns, rows,
         format == TSRN_READ_DEM_BINARY ? "little-endian 16-bit integers" : "numbers");
}

static void TellOfMissingImages(const char* role, int (*getName)(const char*, char*)) {
    static const char embedded[] = "c:\\tsrn_embedded_";
    char name[TSRN_LAYER_NAME_SIZE], path[TSRN_PATH_SIZE];
    for (TsrnLayer layer = Tsrn_GetNextLayer(0, name); layer; layer = Tsrn_GetNextLayer(layer, name)) {
        if (!getName(name, path) || !path[0] || strncmp(path, embedded, strlen(embedded)) == 0) continue;
        if (access(path, R_OK) != 0) Tell(path, "the %s of layer %s is missing", role, name);
    }
}

static int Convert(const char* in, const char* out) {
    if (!CheckInput(in) || !CheckOutput(out)) return 0;
    ChooseOptions(FormatOf(out));
    if (!Read(in)) return 0;
    TellOfGuessedGrid(in);
    TellOfMissingImages("texture", Tsrn_GetTextureName);
    TellOfMissingImages("mask", Tsrn_GetMaskName);
    const Content content = SurveyModel(FormatOf(out));
    if (!CheckKinds(out, content) || !CheckNumbers(out, content) || !Write(out, content)) return 0;
    TellOfLosses(out, content);
    return 1;
}

int main(int argc, char** argv) {
    if (argc != 3) {
        const int asked = argc == 2 && strcmp(argv[1], "--help") == 0;
        PrintHelp(asked ? stdout : stderr);
        return asked ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    const int done = Tsrn_Start() ? Convert(argv[1], argv[2]) : Tell(argv[1], "the library could not start");
    Tsrn_Stop();
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
