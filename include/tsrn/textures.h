/*
 * The image files of a model. Tsrn_SetTextureName and Tsrn_SetMaskName (tsrn/materials.h) name them.
 *
 * After a read, and whenever an image is named, a relative folder is taken to lie below that of the file last read. In
 * a model that was not read it counts from the folder that is the current one when the image is used, or else, where
 * no such file is, from that of the file read before.
 *
 * A file that is not there is looked for under the same name in any letter case and image format, in UTF-8 or Latin-1:
 * in its folder (the model's, when that does not exist), in the folders where the user has found others, in a subfolder
 * of its folder's name, in "Images" beside "Objects", and in the subfolders "Images" and "Textures"; then again with
 * each "%20" in its path as a blank. Then the user is asked, unless there is no display or
 * TSRN_OPTION_TEXTURE_ASK_FOR_MISSING is 0. TSRN_OPTION_TEXTURE_SEARCH_ON_REBUILD switches the whole search off, and
 * TSRN_OPTION_VIEW_PAINTING_SUSPENDED puts it off.
 *
 * A model can name any file as an image. Only those with the extension of an image format (also .dds, .psd and the
 * like, which the library does not decode) are ever copied, packed into a KMZ archive or unpacked from one.
 */
#ifndef TSRN_TEXTURES_H
#define TSRN_TEXTURES_H

#include "tsrn/api.h"

/** What Tsrn_Relocate_Textures does when the folder already has a file of an image's name. */
enum TsrnRelocateNames {
    TSRN_RELOCATE_KEEP_EXISTING = 0, /**< that file is taken to be the image */
    TSRN_RELOCATE_OVERWRITE = 1,
    TSRN_RELOCATE_UNIQUE_NAMES = 2 /**< the image becomes "name-1", "name-2", ... */
};

/** The format of the relocated images. A file that is no readable kind of image is copied as it is. */
enum TsrnRelocateFormat {
    TSRN_RELOCATE_SAME_FORMAT = 0,
    TSRN_RELOCATE_AS_BMP = 1,
    TSRN_RELOCATE_AS_JPEG = 2,
    TSRN_RELOCATE_AS_PNG = 3
};

/**
 * Copies every layer's texture and mask into one existing folder, and points the layers there. Embedded images become
 * files. The copies have their names in UTF-8, with '_' for quotation marks. A layer whose image cannot be copied keeps
 * its path. No image takes the place of another one of the model: different images of one name are numbered as "name",
 * "name-1", "name-2", ...
 *
 * @param folder An absolute path of at most 259 characters. What follows its last '/' is ignored, so give a folder with
 *               the closing slash, or the path of the file that you are about to write.
 * @param names  A TsrnRelocateNames; other numbers count as 0.
 * @param format A TsrnRelocateFormat; other numbers count as 0.
 * @return 1 when at least one image was placed.
 */
TSRN_API int Tsrn_Relocate_Textures(const char* folder, int names, int format);

#endif
