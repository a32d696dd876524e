/* Gathers a model's images in a folder without overwriting what is there. BringImages lets the
   library fill a temporary folder, and Settle moves each file out of it under a free name, which
   Place claims; then Repoint changes the layers that used the temporary path. Several programs may
   do this in one folder at once, so a name is claimed by creating its file, not by looking whether
   it is free. The macro must precede the system headers, which may otherwise not declare functions
   such as mkdtemp. */
#define _XOPEN_SOURCE 700

#include "convert_images.h"

#include <ctype.h>
#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "convert_formats.h"
#include "tsrn/tsrn.h"

enum { IMAGE_PATH_SIZE = TSRN_PATH_SIZE + NAME_MAX };

/* Compares sizes first, so that files of different length are not read. The buffers are static to
   spare the stack, which limits the function to one thread at a time. */
static int AreSame(const char* onePath, const char* otherPath) {
    static char one[1 << 16], other[sizeof one];
    struct stat status, otherStatus;
    if (stat(onePath, &status) != 0 || stat(otherPath, &otherStatus) != 0) return 0;
    /* Opening a pipe could block for ever, so whatever else has the name counts as different. */
    if (!S_ISREG(otherStatus.st_mode) || status.st_size != otherStatus.st_size) return 0;
    FILE* oneFile = fopen(onePath, "rb");
    FILE* otherFile = fopen(otherPath, "rb");
    int same = oneFile && otherFile;
    /* Ends when both files give nothing more: 100,000 bytes take reads of 65,536, 34,464 and 0. */
    for (size_t count = 1; same && count > 0;) {
        count = fread(one, 1, sizeof one, oneFile);
        same = fread(other, 1, sizeof other, otherFile) == count && memcmp(one, other, count) == 0;
    }
    if (oneFile) fclose(oneFile);
    if (otherFile) fclose(otherFile);
    return same;
}

/* Whether there is a picture of another format whose name has the same letters, small or capital. */
static int HasNamesake(const char* path) {
    char folder[IMAGE_PATH_SIZE];
    /* The path must have a slash, and its name a dot, since both searches are used unchecked. */
    const char* name = strrchr(path, '/') + 1;
    const size_t stem = strrchr(name, '.') - name;
    snprintf(folder, sizeof folder, "%.*s", (int)(name - path), path);
    DIR* files = opendir(folder);
    int found = 0;
    for (const struct dirent* file; files && !found && (file = readdir(files));) {
        const char* other = file->d_name;
        /* For "wood.png", "Wood.JPG" is a namesake; "WOOD.PNG" has the same extension and
           "wood.old.jpg" another stem. The first test must come first: it proves that `other` is
           long enough for `other + stem`. */
        found = strncasecmp(other, name, stem) == 0 && strrchr(other, '.') == other + stem &&
                strcasecmp(other, name) != 0 && IsPicture(other);
    }
    if (files) closedir(files);
    return found;
}

/*
 * However many programs want a name at once, one gets it. Returns 0 or an error: EEXIST when another image has the
 * name. One of another format has it too, since some model files leave the extension out.
 */
static int Place(const char* image, const char* path, int plainNames) {
    /* While a file is empty, nobody uses it, so that it can make way for a namesake. */
    const int claim = open(path, O_WRONLY | O_CREAT | O_EXCL, 0666);
    int error = claim < 0 ? errno : 0;
    /* An identical image that is already there serves as well, so a repeated conversion adds no
       copies. */
    if (error) return error == EEXIST && AreSame(image, path) && !(plainNames && HasNamesake(path)) ? 0 : error;
    close(claim);
    /* The search must follow the claim. If two programs want wood.png and wood.jpg, at least one
       then sees the other's file and gives way; searching first could let both through. */
    error = HasNamesake(path) ? EEXIST : rename(image, path) == 0 ? 0 : errno;
    /* An abandoned claim would keep the name from everyone. */
    if (error) unlink(path);
    return error;
}

/* Compares whole paths, so `from` must be spelled as the library spells it. All layers that share
   the image are changed. */
static void Repoint(const char* from, const char* to) {
    char layer[TSRN_LAYER_NAME_SIZE], image[TSRN_PATH_SIZE];
    for (TsrnLayer next = Tsrn_GetNextLayer(0, layer); next; next = Tsrn_GetNextLayer(next, layer)) {
        if (Tsrn_GetTextureName(layer, image) && strcmp(image, from) == 0) Tsrn_SetTextureName(layer, to);
        if (Tsrn_GetMaskName(layer, image) && strcmp(image, from) == 0) Tsrn_SetMaskName(layer, to);
    }
}

/* Moves an image from the folder `waiting` to `folder`, under its own name or the next free one. */
static void Settle(const char* waiting, const char* name, const char* folder, int plainNames) {
    char from[IMAGE_PATH_SIZE], to[IMAGE_PATH_SIZE], stem[NAME_MAX + 1], number[16] = "";
    const char* extension = strrchr(name, '.');
    snprintf(from, sizeof from, "%s%s", waiting, name);
    snprintf(stem, sizeof stem, "%.*s", (int)(extension - name), name);
    /* A dot within the stem changes too: "my wood.v2.png" becomes "my_wood_v2.png". */
    for (char* at = stem; plainNames && *at; ++at) {
        if (!isalnum((unsigned char)*at) && *at != '-') *at = '_';
    }
    int error, next = 0;
    do {
        snprintf(to, sizeof to, "%s%s%s%s", folder, stem, number, extension);
        /* Set after the path is built, so the tries are wood.png, wood-1.png, wood-2.png. */
        snprintf(number, sizeof number, "-%d", ++next);
        error = Place(from, to, plainNames);
    } while (error == EEXIST);
    if (!error) Repoint(from, to);
    /* After a rename there is nothing left to remove. After an error or the reuse of an identical
       image there is, and it would keep the folder from being removed. */
    unlink(from);
}

static int IsEntry(const struct dirent* entry) {
    return strcmp(entry->d_name, ".") != 0 && strcmp(entry->d_name, "..") != 0;
}

const char* WhyNotFound(const char* image, const char* folder) {
    char beside[IMAGE_PATH_SIZE];
    struct stat file, found;
    struct statvfs disk;
    const char* slash = strrchr(image, '/');
    snprintf(beside, sizeof beside, "%s%s", folder, slash ? slash + 1 : image);
    if (stat(image, &file) != 0 || !S_ISREG(file.st_mode)) return "it is not a regular file";
    /* The same inode on the same device is the same file, however its path is spelled. A mere copy
       of that name does not count. */
    if (stat(beside, &found) == 0 && found.st_ino == file.st_ino && found.st_dev == file.st_dev) return NULL;
    /* The division rounds down, hence `>=`: 10,000 bytes in blocks of 4,096 give 2 but need 3, so
       2 free blocks are too few. */
    if (statvfs(folder, &disk) == 0 && file.st_size / disk.f_frsize >= disk.f_bavail) return "the disk is full";
    return "it is no known kind of image, or cannot be copied there";
}

void BringImages(const char* folder, int relocateFormat, int plainNames) {
    char waiting[TSRN_PATH_SIZE];
    struct dirent** entries;
    /* Lies inside the target folder because rename cannot cross file systems. */
    snprintf(waiting, sizeof waiting, "%s.images-XXXXXX", folder);
    if (!mkdtemp(waiting)) return;
    /* Added afterwards, since mkdtemp wants the six X at the end. */
    strcat(waiting, "/");
    Tsrn_Relocate_Textures(waiting, TSRN_RELOCATE_KEEP_EXISTING, relocateFormat);
    /* Sorted, so that the numbers do not depend on the order of the directory. A failure gives -1,
       and then `entries` is not set and must not be freed. */
    const int count = scandir(waiting, &entries, IsEntry, alphasort);
    for (int i = 0; i < count; ++i) {
        Settle(waiting, entries[i]->d_name, folder, plainNames);
        free(entries[i]);
    }
    if (count >= 0) free(entries);
    rmdir(waiting);
}
