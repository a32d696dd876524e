/* Brings a model's images beside the file that it is written to, where programs look for them. */
#ifndef CONVERT_IMAGES_H
#define CONVERT_IMAGES_H

/*
 * Copies the images into the folder, whose absolute path ends in '/', and points the layers there. An image gets a
 * number where another one has its name, be it in another format. With `plainNames` only letters, digits, '-' and '_'
 * are used.
 *
 * The copies stay even if the model cannot be written then: another conversion may have found them and use them too.
 */
void BringImages(const char* folder, int relocateFormat, int plainNames);

/* Why a file in the folder will not find an image that exists; null when it will. */
const char* WhyNotFound(const char* image, const char* folder);

#endif
