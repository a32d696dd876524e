#define _XOPEN_SOURCE 700

#include "convert_images.h"

#include <ctype.h>
#include <dirent.h>
#include <libgen.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <unistd.h>

#include "tsrn/tsrn.h"

enum { IMAGE_PATH_SIZE = sizeof(Images) + NAME_MAX };

static int AreSame(const char* onePath, const char* otherPath) {
    FILE* one = fopen(onePath, "rb");
    FILE* other = fopen(otherPath, "rb");
    int same = one && other;
    for (int byte = 0; same && byte != EOF;) same = (byte = getc(one)) == getc(other);
    if (one) fclose(one);
    if (other) fclose(other);
    return same;
}

static int IsEntry(const struct dirent* entry) {
    return strcmp(entry->d_name, ".") != 0 && strcmp(entry->d_name, "..") != 0;
}

/* Whether the folder has no other image of the name. */
static int IsFree(const char* folder, const char* name, const char* image, int plainNames) {
    static const char* const extensions[] = {".bmp", ".gif", ".iff", ".jpeg", ".jpg", ".png", ".tga", ".tif", ".tiff"};
    char path[IMAGE_PATH_SIZE];
    snprintf(path, sizeof path, "%s%s", folder, name);
    if (access(path, F_OK) == 0 && !AreSame(path, image)) return 0;
    const char* own = strrchr(name, '.');
    const int stem = (int)(own - name);
    for (size_t i = 0; plainNames && i < sizeof extensions / sizeof *extensions; ++i) {
        snprintf(path, sizeof path, "%s%.*s%s", folder, stem, name, extensions[i]);
        if (strcasecmp(extensions[i], own) != 0 && access(path, F_OK) == 0) return 0;
    }
    return 1;
}

static void Repoint(const char* from, const char* to) {
    char layer[TSRN_LAYER_NAME_SIZE], image[TSRN_PATH_SIZE];
    for (TsrnLayer next = Tsrn_GetNextLayer(0, layer); next; next = Tsrn_GetNextLayer(next, layer)) {
        if (Tsrn_GetTextureName(layer, image) && strcmp(image, from) == 0) Tsrn_SetTextureName(layer, to);
        if (Tsrn_GetMaskName(layer, image) && strcmp(image, from) == 0) Tsrn_SetMaskName(layer, to);
    }
}

static void NameApart(const Images* images, const char* name, int plainNames) {
    char from[IMAGE_PATH_SIZE], to[IMAGE_PATH_SIZE], stem[NAME_MAX + 1], wanted[NAME_MAX + 16];
    const char* extension = strrchr(name, '.');
    snprintf(from, sizeof from, "%s%s", images->waiting, name);
    snprintf(stem, sizeof stem, "%.*s", (int)(extension - name), name);
    for (char* at = stem; plainNames && *at; ++at) {
        if (!isalnum((unsigned char)*at) && *at != '-') *at = '_';
    }
    snprintf(wanted, sizeof wanted, "%s%s", stem, extension);
    for (int number = 1;
         !IsFree(images->folder, wanted, from, plainNames) || !IsFree(images->waiting, wanted, from, plainNames);
         ++number) {
        snprintf(wanted, sizeof wanted, "%s-%d%s", stem, number, extension);
    }
    if (strcmp(wanted, name) == 0) return;
    snprintf(to, sizeof to, "%s%s", images->waiting, wanted);
    if (rename(from, to) == 0) Repoint(from, to);
}

int GatherImages(Images* images, const char* out, int relocateFormat, int plainNames) {
    char copy[PATH_MAX];
    struct dirent** entries;
    snprintf(copy, sizeof copy, "%s", out);
    if (!realpath(dirname(copy), images->folder)) return 0;
    strcat(images->folder, "/");
    snprintf(images->waiting, sizeof images->waiting, "%s.images-XXXXXX", images->folder);
    if (!mkdtemp(images->waiting)) return 0;
    strcat(images->waiting, "/");

    Tsrn_Relocate_Textures(images->waiting, TSRN_RELOCATE_KEEP_EXISTING, relocateFormat);
    const int count = scandir(images->waiting, &entries, IsEntry, alphasort);
    for (int i = 0; i < count; ++i) {
        NameApart(images, entries[i]->d_name, plainNames);
        free(entries[i]);
    }
    if (count >= 0) free(entries);
    return 1;
}

void SettleImages(const Images* images, int written) {
    char from[IMAGE_PATH_SIZE], to[IMAGE_PATH_SIZE];
    struct dirent** entries;
    const int count = scandir(images->waiting, &entries, IsEntry, alphasort);
    for (int i = 0; i < count; ++i) {
        snprintf(from, sizeof from, "%s%s", images->waiting, entries[i]->d_name);
        snprintf(to, sizeof to, "%s%s", images->folder, entries[i]->d_name);
        if (!written || access(to, F_OK) == 0 || rename(from, to) != 0) unlink(from);
        free(entries[i]);
    }
    if (count >= 0) free(entries);
    rmdir(images->waiting);
}
