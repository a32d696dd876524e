/* Brings a model's images beside the file that it is written to, where programs look for them. */
#ifndef CONVERT_IMAGES_H
#define CONVERT_IMAGES_H

#include <limits.h>

/* Copies of the images wait in a folder of their own until the model is written. Both folders end in '/'. */
typedef struct Images {
    char folder[PATH_MAX + 1];
    char waiting[PATH_MAX + 32];
} Images;

/*
 * Points the layers at copies that bear the names they are going to have beside `out`. An image gets a number where
 * another one has its name. With `plainNames` only letters, digits, '-' and '_' are used, and images of different
 * formats do not share a name either. It returns 0 when no copy can be made there.
 */
int GatherImages(Images* images, const char* out, int relocateFormat, int plainNames);

/* Moves the copies beside the written model, or drops them when there is none. */
void SettleImages(const Images* images, int written);

#endif
