/* Converts a model from one format to another, choosing both by the files' extensions: tsrn_convert IN OUT */
#define _GNU_SOURCE

#include <errno.h>
#include <fcntl.h>
#include <float.h>
#include <libgen.h>
#include <limits.h>
#include <math.h>
#include <signal.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

#include "convert_formats.h"
#include "convert_images.h"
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
    fputs(
        "usage: convert IN OUT\n"
        "Converts a model, choosing the formats by the files' extensions. docs/formats.md says what each can hold.\n"
        "Its images are put beside OUT. An .xml file is read as CableMod, and written as Kerkythea.\n"
        "Unless DISPLAY is unset, dialogs ask how to read pictures, .xyz files and grids, and how to write grids.\n",
        to);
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
    if (stat(path, &file) == 0 && !S_ISREG(file.st_mode)) return Tell(path, "not a regular file");
    return 1;
}

static int CheckInput(const char* path) {
    struct stat file;
    if (!CheckName(path)) return 0;
    if (access(path, R_OK) != 0 || stat(path, &file) != 0) return Tell(path, "%s", strerror(errno));
    if (file.st_size == 0) return Tell(path, "the file is empty");
    if (file.st_size > INT32_MAX) return Tell(path, "files of 2 GiB or more are not read");
    if (FormatOf(path).read == NONE) return Tell(path, "this format is written, but not read");
    return 1;
}

static int CheckOutput(const char* path) {
    char copy[TSRN_PATH_SIZE];
    if (!CheckName(path)) return 0;
    if (FormatOf(path).write == NONE) return Tell(path, "no format is written with this extension; see --help");
    const char* folder = dirname(strcpy(copy, path));
    if (access(folder, W_OK) != 0) return Tell(folder, "%s", strerror(errno));
    if (access(path, W_OK) != 0 && errno != ENOENT) return Tell(path, "%s", strerror(errno));
    return 1;
}

static int Read(const char* path) {
    const int format = FormatOf(path).read;
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0);
    if (Tsrn_Read(format, path, 1.0)) return 1;
    if (format == TSRN_READ_DEM_ASCII && Tsrn_Read(TSRN_READ_MAXNC, path, 1.0)) return 1;
    if (format == TSRN_READ_XYZ && Tsrn_Read(TSRN_READ_XYZ_NO_MESH, path, 1.0)) return 1;
    if (!*FormatOf(path).extension) return Tell(path, "unknown format; --help lists those that are read");
    if (format == TSRN_READ_CABLEMOD) return Tell(path, "of .xml files only those of CableMod are read");
    return Tell(path, "the file is damaged, or uses something that docs/formats.md lists as not read");
}

/* What the layers that will be written amount to. */
typedef struct Content {
    int kinds;
    int hasNormals;
    int hiddenLayers;
} Content;

static Content SurveyModel(void) {
    Content content = {0};
    char name[TSRN_LAYER_NAME_SIZE];
    int columns, rows;
    for (TsrnLayer layer = Tsrn_GetNextLayer(0, name); layer; layer = Tsrn_GetNextLayer(layer, name)) {
        const int kinds = (Tsrn_FaceCount(name) ? FACES : 0) | (Tsrn_2DEdgeCount(name) ? LINES : 0) |
                          (Tsrn_CloudVertexCount(name) ? POINTS : 0);
        if (Tsrn_GetLayerOutputFlag(name) == 1) {
            content.kinds |= kinds;
            content.hasNormals |= Tsrn_VertNormPresent(name);
        } else {
            content.hiddenLayers += kinds != 0;
        }
    }
    /* The triangles on a landscape's layer only mark its corners. */
    if (Tsrn_GetDemSize(&columns, &rows)) content.kinds = LANDSCAPE;
    return content;
}

/* Many writers make a file of nothing when the model has nothing that they can hold. */
static int CheckKinds(const char* path, int kinds) {
    const int holds = FormatOf(path).holds;
    if (kinds & holds) return 1;
    if (!kinds) return Tell(path, "the model has nothing to write on the layers that are switched on");
    if (kinds == LANDSCAPE) return Tell(path, "the model is a landscape, which this format does not hold");
    if (!(holds & FACES)) return Tell(path, "this is a terrain format, and the model is no terrain");
    return Tell(path, "the model has only lines or points, which this format does not hold");
}

/* A coordinate as a format keeps it. Text has six decimals. */
static double Stored(int holds, double value) {
    return holds & WHOLE_NUMBERS ? trunc(value) : holds & FLOATS ? (float)value : round(value * 1e6);
}

/* The same goes for numbers that leave nothing of the model's shape. */
static int CheckNumbers(const char* path, int kinds) {
    enum { BOUNDS = 6, FAR = 100 /* times the model's size */ };
    const int holds = FormatOf(path).holds;
    double bounds[BOUNDS], size = 0, reach = 0;
    int dimensions = 0;
    Tsrn_GetObjectMinMax(bounds);
    for (int i = 0; i < BOUNDS; i += 2) {
        dimensions += Stored(holds, bounds[i]) != Stored(holds, bounds[i + 1]);
        size = fmax(size, bounds[i + 1] - bounds[i]);
        reach = fmax(reach, fmax(-bounds[i], bounds[i + 1]));
    }
    if ((holds & SHORT_RANGE) && reach > SHRT_MAX) {
        return Tell(path, "the model reaches beyond %d, where the numbers of this format end", SHRT_MAX);
    }
    if ((kinds & FACES) && dimensions < 2) {
        return Tell(path, "the model is too small, or too far from the origin, for the numbers of this format");
    }
    if ((holds & FLOATS) && reach > FAR * size) {
        Tell(path, "so far from the origin, coordinates are rounded by up to %.1g", reach * FLT_EPSILON / 2);
    }
    return 1;
}

/* The library's defaults ask a person, or leave out what some programs do without. */
static void ChooseOptions(Format format, int hasNormals) {
    Tsrn_SetProducedByName("Tsrn convert");
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    Tsrn_WriteFlag(TSRN_OPTION_UV_DECIMALS, 6);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_TEXTURES, !(format.holds & NO_TEXTURES));
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_WRITE_FOLDER, 0);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, hasNormals);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_COLORS, 1);
    /* One solid: few programs take an STL file of several. */
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, format.write == TSRN_WRITE_STL_BINARY);
}

/* Says whether a file in the folder is going to miss an image. Without a folder, the file itself holds it. */
static void TellOfImage(const char* image, const char* layer, const char* folder, int holds) {
    static const char embedded[] = "c:\\tsrn_embedded_";
    const int isEmbedded = strncmp(image, embedded, strlen(embedded)) == 0;
    const char* separator = strrchr(image, isEmbedded ? '\\' : '/');
    const char* fileName = separator ? separator + 1 : image;
    if (isEmbedded && *folder) {
        /* If the model held the image, it would be a file by now. */
        Tell(fileName, "the texture of layer %s is missing", layer);
    } else if (*folder && strncmp(image, folder, strlen(folder)) == 0 && access(image, F_OK) != 0) {
        Tell(layer, "the layer may lose its texture, whose name is too long");
    } else if (!isEmbedded && access(image, R_OK) != 0) {
        Tell(image, "the texture of layer %s is missing", layer);
    } else if ((holds & DECODED_TEXTURES) && !IsPicture(image)) {
        Tell(fileName, "the texture of layer %s is lost: this format needs a .png, .jpg or the like", layer);
    } else if (*folder) {
        const char* reason = WhyNotFound(image, folder);
        if (reason) Tell(image, "the written file will not find the texture of layer %s: %s", layer, reason);
    }
}

static void TellOfImages(const char* folder, int holds) {
    char layer[TSRN_LAYER_NAME_SIZE], image[TSRN_PATH_SIZE];
    for (TsrnLayer next = Tsrn_GetNextLayer(0, layer); next; next = Tsrn_GetNextLayer(next, layer)) {
        if (Tsrn_GetTextureName(layer, image) && *image) TellOfImage(image, layer, folder, holds);
        if (Tsrn_GetMaskName(layer, image) && *image) TellOfImage(image, layer, folder, holds);
    }
}

/* Tsrn_Write has no result, but only a write that succeeds puts a new file under the name. */
static int PutsNewFile(const char* path, Format format) {
    struct stat before, after;
    /* While the old file is held, no new one gets its number. Network disks may not replace one that is open. */
    const int old = open(path, O_PATH);
    Tsrn_Write(format.write, path, 1.0);
    const int isNew = stat(path, &after) == 0 && (old < 0 || fstat(old, &before) != 0 || after.st_ino != before.st_ino);
    if (old >= 0) close(old);
    return isNew;
}

/* Viewpoint's players take only JPEG, and POV-Ray finds no .bmp by the name that its scenes have for it. */
static int ChooseImageFormat(int format) {
    char layer[TSRN_LAYER_NAME_SIZE], image[TSRN_PATH_SIZE];
    if (format == TSRN_WRITE_VIEWPOINT) return TSRN_RELOCATE_AS_JPEG;
    if (format != TSRN_WRITE_POVRAY) return TSRN_RELOCATE_SAME_FORMAT;
    for (TsrnLayer next = Tsrn_GetNextLayer(0, layer); next; next = Tsrn_GetNextLayer(next, layer)) {
        if (Tsrn_GetTextureName(layer, image) && strcmp(FormatOf(image).extension, ".bmp") == 0) {
            return TSRN_RELOCATE_AS_PNG;
        }
    }
    return TSRN_RELOCATE_SAME_FORMAT;
}

static int WriteWithImages(const char* path, Format format) {
    char copy[TSRN_PATH_SIZE], folder[32] = "";
    const int besideFile = !(format.holds & (NO_TEXTURES | OWN_TEXTURES));
    const int parent = besideFile ? open(dirname(strcpy(copy, path)), O_PATH | O_DIRECTORY) : -1;
    if (parent >= 0) {
        /* By this name, the images have short paths wherever they are. */
        snprintf(folder, sizeof folder, "/proc/self/fd/%d/", parent);
        BringImages(folder, ChooseImageFormat(format.write), format.holds & PLAIN_NAMES);
    }
    TellOfImages(folder, format.holds);
    const int written = PutsNewFile(path, format);
    if (parent >= 0) close(parent);
    return written;
}

static int Write(const char* path) {
    const Format format = FormatOf(path);
    /* Ctrl+C and the like wait until no temporary file is left, unless a dialog asks how to thin a grid. */
    int columns, rows;
    sigset_t held, before;
    getenv("DISPLAY") && Tsrn_GetDemSize(&columns, &rows) ? sigemptyset(&held) : sigfillset(&held);
    sigdelset(&held, SIGBUS); /* The library needs it. */
    sigprocmask(SIG_BLOCK, &held, &before);
    const int written = WriteWithImages(path, format);
    sigprocmask(SIG_SETMASK, &before, NULL);
    if (written) return 1;

    /* What can be written into no file at all is beyond the format, and the disk is not to blame. */
    if (Tsrn_PreBufferWrite(format.write) == 0) return Tell(path, "the model is too large for this format");
    return Tell(path, "could not write: the disk may be full, or docs/formats.md names a limit of this format");
}

static void TellOfLosses(const char* path, Content content) {
    const Format format = FormatOf(path);
    const int lost = content.kinds & ~format.holds;
    if (lost & LINES) Tell(path, "the model's lines are left out: they are not written in this format");
    if (lost & POINTS) Tell(path, "the model's points are left out: they are not written in this format");
    if (content.hiddenLayers) Tell(path, "layers that are switched off are left out: %d", content.hiddenLayers);
    if (format.loss) Tell(path, "%s", format.loss);
}

/* With a display, dialogs ask how to read and to thin a grid. Without one, the library decides. */
static void TellOfGrid(const char* in, const char* out) {
    enum { LONGEST_WHOLE_SIDE = 601 };
    const int format = FormatOf(in).read;
    int columns, rows;
    if (getenv("DISPLAY") || !Tsrn_GetDemSize(&columns, &rows)) return;
    if (format == TSRN_READ_DEM_BINARY || format == TSRN_READ_DEM_ASCII) {
        Tell(in, "the file does not tell its layout: it is taken for a grid of %d x %d", columns, rows);
    }
    if (columns > LONGEST_WHOLE_SIDE || rows > LONGEST_WHOLE_SIDE) {
        Tell(out, "the grid of %d x %d is thinned: only with a display can you choose to keep it whole", columns, rows);
    }
}

static int Convert(const char* in, const char* out) {
    if (!CheckInput(in) || !CheckOutput(out) || !Read(in)) return 0;
    const Content content = SurveyModel();
    if (!CheckKinds(out, content.kinds) || !CheckNumbers(out, content.kinds)) return 0;
    ChooseOptions(FormatOf(out), content.hasNormals);
    if (!Write(out)) return 0;
    TellOfLosses(out, content);
    TellOfGrid(in, out);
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
