/* Converts a model from one format to another, choosing both by the files' extensions: tsrn_convert IN OUT */
#define _XOPEN_SOURCE 700

#include <errno.h>
#include <libgen.h>
#include <limits.h>
#include <math.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

#include "convert_formats.h"
#include "tsrn/tsrn.h"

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
    if (stat(path, &file) != 0 || S_ISREG(file.st_mode)) return 1;
    return Tell(path, S_ISDIR(file.st_mode) ? "is a folder" : "pipes and devices are neither read nor written");
}

static int CheckInput(const char* path) {
    struct stat file;
    if (!CheckName(path)) return 0;
    if (stat(path, &file) != 0 && errno != EACCES) return Tell(path, "no such file");
    if (access(path, R_OK) != 0) return Tell(path, "not readable");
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
    if (access(path, F_OK) == 0 && access(path, W_OK) != 0) return Tell(path, "the file is not writable");
    return 1;
}

/* A point cloud as text does not say what follows x, y and z on each line: a colour, or something to skip. */
static void ChooseColumns(const char* path) {
    static const char separators[] = " \t,;\r\n";
    enum { LINE_SIZE = 512, POSITION = 3, POSITION_AND_COLOR = 6, RGB = 2, SKIPPED = 3 };
    char line[LINE_SIZE] = "";
    int values = 0, bytes = 0;
    FILE* file = fopen(path, "r");
    while (file && fgets(line, sizeof line, file) && *line == '#') continue;
    if (file) fclose(file);
    if (strlen(line) == sizeof line - 1) return; /* All points are on one line. */
    for (const char* value = strtok(line, separators); value; value = strtok(NULL, separators)) {
        bytes += ++values > POSITION && strspn(value, "0123456789") == strlen(value);
    }
    if (values <= POSITION) return;
    const int colored = values == POSITION_AND_COLOR && bytes == values - POSITION;
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES, colored ? RGB : SKIPPED);
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_RGB_INTEGERS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT, values - POSITION);
    if (!colored) Tell(path, "only the first three of %d values on a line are read", values);
}

static int Read(const char* path) {
    enum { LEAST_GTOPO30_COLUMNS = 4800 };
    const int format = FormatOf(path).read;
    int columns, rows;
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0);
    if (Tsrn_Read(format, path, 1.0)) return 1;
    if (format == TSRN_READ_XYZ) {
        ChooseColumns(path);
        if (Tsrn_Read(TSRN_READ_XYZ_NO_MESH, path, 1.0)) return 1;
    }
    if (format == TSRN_READ_DEM_ASCII && Tsrn_Read(TSRN_READ_MAXNC, path, 1.0)) return 1;
    /* These tiles have no mark but their size. */
    if (format == TSRN_READ_USGS_DEM && Tsrn_Read(TSRN_READ_GTOPO30, path, 1.0) && Tsrn_GetDemSize(&columns, &rows) &&
        columns >= LEAST_GTOPO30_COLUMNS) {
        return 1;
    }
    return Tell(path, "the file is damaged, or uses something that docs/formats.md lists as not read");
}

/* What the layers that will be written amount to in a format. */
typedef struct Content {
    int kinds;
    int hasImages;
    int hasNormals;
    int hasColors;
    int hasExtent; /* Some layer does not shrink to a point in the format's numbers. */
    int hiddenLayers;
    double size;  /* The longest side of a layer. */
    double reach; /* The largest coordinate. */
    long faces;
    long bentFaces; /* By more than a hundredth of their size. */
    long lostFaces;
} Content;

static const double bent = 0.01, lost = 0.5;

/* How far the format's numbers move a point at most, as a part of the points' extent. */
static double Distortion(Format format, int count, double (*points)[3]) {
    double size = 0, shift = 0;
    for (int i = 0; i < 3 * count; ++i) {
        const double value = points[i / 3][i % 3], steps = value / format.step;
        const double stored = format.step ? format.step * trunc(steps + copysign(bent, steps)) : (float)value;
        size = fmax(size, fabs(value - points[(i / 3 + 1) % count][i % 3]));
        shift = fmax(shift, fabs(value - stored));
    }
    return size > 0 && (format.step || (format.holds & FLOATS)) ? shift / size : 0;
}

static void SurveyFaces(Format format, const char* layer, Content* content) {
    int corners[3];
    double points[3][3];
    for (int face = 0; Tsrn_GetFace(face, layer, corners); ++face) {
        for (int i = 0; i < 3; ++i) Tsrn_GetVertex(corners[i], layer, points[i]);
        const double distortion = Distortion(format, 3, points);
        content->bentFaces += distortion > bent;
        content->lostFaces += distortion >= lost;
    }
}

static Content SurveyModel(Format format) {
    enum { CLOUD_POINTS, LINE_VERTICES, MESH_VERTICES, LINE_EDGES, MESH_FACES, COUNTS, BOUNDS = 6 };
    Content content = {0};
    char name[TSRN_LAYER_NAME_SIZE], image[TSRN_PATH_SIZE];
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
        double ends[][3] = {{bounds[0], bounds[2], bounds[4]}, {bounds[1], bounds[3], bounds[5]}};
        content.kinds |= kinds;
        content.hasImages |= Tsrn_GetTextureName(name, image) && image[0];
        content.hasNormals |= Tsrn_VertNormPresent(name);
        content.hasColors |= Tsrn_VertColorPresent(name);
        content.hasExtent |= Distortion(format, 2, ends) < lost;
        for (int i = 0; i < 3; ++i) content.size = fmax(content.size, ends[1][i] - ends[0][i]);
        for (int i = 0; i < BOUNDS; ++i) content.reach = fmax(content.reach, fabs(bounds[i]));
        content.faces += counts[MESH_FACES];
        if (format.step || (format.holds & FLOATS)) SurveyFaces(format, name, &content);
    }
    /* The triangles on a landscape's layer only mark its corners. */
    if (Tsrn_GetDemSize(&columns, &rows)) content.kinds = LANDSCAPE;
    return content;
}

/* The library's defaults suit a host with a person in front of it: some drop what other programs can use. */
static void ChooseOptions(Format format, Content content) {
    enum { DECIMALS = 6, MOST_DECIMALS = 15 };
    const double decimals = content.size > 0 ? DECIMALS - floor(log10(content.size)) : DECIMALS;
    Tsrn_SetProducedByName("Tsrn convert");
    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, (int)fmin(fmax(decimals, DECIMALS), MOST_DECIMALS));
    Tsrn_WriteFlag(TSRN_OPTION_UV_DECIMALS, DECIMALS);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, content.hasNormals);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    Tsrn_WriteFlag(TSRN_OPTION_RWX_CENTER_LANDSCAPE, 0);
    /* One solid: few programs take an STL file of several. */
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, format.write == TSRN_WRITE_STL_BINARY);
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
    if ((format.holds & INTEGERS) && content.reach > format.step * INT32_MAX) {
        return Tell(path, "the model reaches beyond %.0f, where the numbers of this format end",
                    format.step * INT32_MAX);
    }
    if (held == FACES ? content.lostFaces < content.faces : content.hasExtent || (held & POINTS)) return 1;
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
    static const char leftOut[] = "the model's %s are left out: they are not written in this format";
    const Format format = FormatOf(path);
    const int lost = content.kinds & ~format.holds;
    int columns, rows;
    if (lost & LINES) Tell(path, leftOut, "lines");
    if (lost & POINTS) Tell(path, leftOut, "points");
    if (content.hasImages && (format.holds & NO_IMAGES)) Tell(path, leftOut, "textures");
    if (content.hasColors && !(format.holds & COLORS)) Tell(path, leftOut, "vertex colours");
    if (format.loss) Tell(path, "%s", format.loss);
    if (content.bentFaces && content.kinds != LANDSCAPE) {
        Tell(path, "%ld of %ld triangles bend or collapse in this format's numbers", content.bentFaces, content.faces);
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
    char name[TSRN_LAYER_NAME_SIZE], path[TSRN_PATH_SIZE], last[TSRN_PATH_SIZE] = "";
    for (TsrnLayer layer = Tsrn_GetNextLayer(0, name); layer; layer = Tsrn_GetNextLayer(layer, name)) {
        if (!getName(name, path) || !path[0] || strncmp(path, embedded, strlen(embedded)) == 0) continue;
        if (access(path, R_OK) != 0 && strcmp(path, last) != 0) Tell(path, "the %s of layer %s is missing", role, name);
        strcpy(last, path);
    }
}

/* Whether a folder has another file of an image's name. An image that came inside the model has a path with '\\'. */
static int HasRival(const char* folder, const char* image) {
    char path[PATH_MAX + TSRN_PATH_SIZE];
    struct stat own, other;
    const char* name = image + strlen(image);
    while (name > image && !strchr("/\\", name[-1])) --name;
    snprintf(path, sizeof path, "%s%s", folder, name);
    return *name && stat(path, &other) == 0 && (stat(image, &own) != 0 || own.st_size != other.st_size);
}

/* Some formats name an image without its folder: other programs look for it beside the file. */
static void PlaceImages(const char* out) {
    const int format = FormatOf(out).write;
    const int kind = format == TSRN_WRITE_VIEWPOINT ? TSRN_RELOCATE_AS_JPEG
                     : format == TSRN_WRITE_POVRAY  ? TSRN_RELOCATE_AS_PNG
                                                    : TSRN_RELOCATE_SAME_FORMAT;
    char name[TSRN_LAYER_NAME_SIZE], path[TSRN_PATH_SIZE], folder[PATH_MAX + 1];
    int names = TSRN_RELOCATE_KEEP_EXISTING;
    if (!realpath(dirname(strcpy(path, out)), folder)) return;
    strcat(folder, "/");
    for (TsrnLayer layer = Tsrn_GetNextLayer(0, name); layer; layer = Tsrn_GetNextLayer(layer, name)) {
        if (Tsrn_GetTextureName(name, path) && HasRival(folder, path)) names = TSRN_RELOCATE_UNIQUE_NAMES;
    }
    Tsrn_Relocate_Textures(folder, names, kind);
}

static int Convert(const char* in, const char* out) {
    if (!CheckInput(in) || !CheckOutput(out) || !Read(in)) return 0;
    TellOfGuessedGrid(in);
    const Format format = FormatOf(out);
    const Content content = SurveyModel(format);
    ChooseOptions(format, content);
    if (!CheckKinds(out, content) || !CheckNumbers(out, content)) return 0;
    if (!(format.holds & NO_IMAGES)) {
        TellOfMissingImages("texture", Tsrn_GetTextureName);
        TellOfMissingImages("mask", Tsrn_GetMaskName);
    }
    if (format.holds & BARE_NAMES) PlaceImages(out);
    if (!Write(out, content)) return 0;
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
