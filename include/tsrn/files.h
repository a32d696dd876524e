/*
 * Reading and writing models, as files or in memory.
 *
 * These calls report no failure in a message, but for a missing texture (option 87), a damaged JPEG picture and a
 * folder for embedded textures that cannot be made. A file name has at most 259 bytes; with a longer one the call does
 * nothing. Files of 2 GiB or more, and gzip files, are not read. While a window of the library has the keyboard, Escape
 * aborts a call.
 */
#ifndef TSRN_FILES_H
#define TSRN_FILES_H

#include "tsrn/api.h"
#include "tsrn/formats.h"

/**
 * Replaces the model by the one in a file.
 * @param format A TSRN_READ_ number. It decides only between formats that content and extension cannot tell apart.
 * @param scale  Multiplies every coordinate, in the formats for which docs/formats.md says so. A negative one turns
 *               solids inside out.
 * @return 1 when the model holds geometry afterwards. After 0 the model is empty, unless the name was unusable.
 */
TSRN_API int Tsrn_Read(int format, const char* fileName, double scale);

/**
 * Tsrn_Read from `size` bytes in memory, which are not needed after the call. The data counts as a file with the
 * format's first extension. Other files that it names, such as a material library, count as missing.
 * @return As Tsrn_Read. Without a buffer, or with an unknown format number, the model stays.
 */
TSRN_API int Tsrn_BufferRead(int format, double scale, const void* buffer, int size);

/**
 * Replaces the model by the contents of several files. Each is recognised by its content and extension; `format` need
 * only be a valid number, and a format that has to be named, as most terrain grids do, is not read. A file that cannot
 * be read is passed over, and nothing is added to a landscape. Where layers of different files share a name, those of
 * the second file get the prefix "2_", and so on; all other names stay as Tsrn_Read gives them.
 * @param maxLength The most bytes that are taken from each of the `count` names.
 * @return 1 when the model holds geometry afterwards. Without names it returns 0, and the model stays.
 */
TSRN_API int Tsrn_Multi_Read(int format, int count, int maxLength, char** fileNames, double scale);

/** Loads nothing: it shows a notice and returns 0. Use Tsrn_Multi_Read. */
TSRN_API int Tsrn_Read_And_Add(int format, int reserved1, double scale, int reserved2);

/**
 * Writes the layers whose output flag is set. A model that was built call by call needs Tsrn_TransferDone first.
 *
 * No result is reported: look for the file. It appears only when it is complete, and a write that fails leaves an
 * earlier file of that name as it was. To tell the two apart, hold the earlier one with open(fileName, O_PATH) during
 * the write, and see whether the name then leads to another file (examples/convert.c does so). Do not hold it open in
 * another way: a network disk may then refuse the new file. With option 180 and two or more such layers, each goes to a
 * file of its own in the same folder, named after the layer in lower case.
 *
 * A write also fails when a file that belongs to it, such as a material library or an embedded image, cannot be stored.
 * Only `fileName` itself may replace a file that the model was read from, or one of its images. A side file, such as
 * a material library, then takes another name. With option 180 a file may replace the one that its layer was read from,
 * if no other layer of the model came from there; otherwise its name gets a number: "house_1.obj".
 * @param format A TSRN_WRITE_ number.
 * @param scale  Multiplies every written coordinate.
 */
TSRN_API void Tsrn_Write(int format, const char* fileName, double scale);

/**
 * Measures a write at scale 1 without making it; a text format can need more at another scale. It drops a buffer given
 * to Tsrn_SetMtlBuffer.
 * @return The size in bytes; 0 when the write would fail.
 */
TSRN_API int Tsrn_PreBufferWrite(int format);

/**
 * Tsrn_Write into memory. Nothing is stored beyond `size` bytes and no terminator is added; what a buffer that is too
 * small holds afterwards is of no use. Side files are dropped, but for the one of Tsrn_SetMtlBuffer.
 */
TSRN_API void Tsrn_BufferWrite(int format, double scale, void* buffer, int size);

/** Sets the name, without folder and extension, by which buffer writes refer to their file. At first "bufferwrite". */
TSRN_API void Tsrn_BufferName(const char* name);

/** Gives the next Tsrn_BufferWrite a buffer for the material file of a Wavefront model. Without one it is dropped. */
TSRN_API void Tsrn_SetMtlBuffer(void* buffer, int size);

/** The size of the material file of the last Wavefront buffer write or measurement. Asking resets it to 0. */
TSRN_API int Tsrn_GetMtlSize(void);

/** Where Tsrn_Read_DoStuff_Write moves the model. */
enum TsrnPlacement {
    TSRN_PLACE_NONE = 0,
    TSRN_PLACE_MIN_AT_ORIGIN = 1, /**< Its smallest x, y and z become 0. */
    TSRN_PLACE_ON_GROUND = 2,     /**< Its smallest z becomes 0. */
    TSRN_PLACE_CENTER_XY = 3,     /**< It is centred in x and y. */
    TSRN_PLACE_CENTER_XY_ON_GROUND = 4,
    TSRN_PLACE_CENTER = 5 /**< It is centred on the origin; so it is with any other value. */
};

/** What Tsrn_Read_DoStuff_Write is to do. */
typedef struct TsrnConversion {
    int32_t size; /**< sizeof(TsrnConversion), which is 64. */
    int32_t readFormat;
    const char* readFileName;
    double readScale;
    int32_t suspendPainting; /**< The value of option 120 during the call. */
    int32_t mergeMode;       /**< 0, or the argument of Tsrn_MergeObjects. */
    int32_t makeQuads;       /**< Not 0: join triangles into quads, and write those. */
    int32_t placement;       /**< A TSRN_PLACE_ number. */
    int32_t clearAfter;      /**< Not 0: empty the model after the write. */
    int32_t writeFormat;
    const char* writeFileName;
    double writeScale;
} TsrnConversion;

/**
 * Reads a file, then merges, places, makes quads and writes as the record says.
 * @return The result of the read; 0 also for a record of another size or without both names.
 */
TSRN_API int Tsrn_Read_DoStuff_Write(const TsrnConversion* conversion);

/** Empties the model and closes the windows that work on it. */
TSRN_API void Tsrn_Clear(void);

/**
 * Makes a text a legal layer name in place: it is cut to 79 bytes, '.' becomes '-', and every byte but letters, digits,
 * '$', '-' and '_' becomes '_'.
 * @return 1; 0 for an empty name.
 */
TSRN_API int Tsrn_CheckName(char* name);

/** Writes nothing: it shows a notice. Use Tsrn_Convert_3D_To_2D and Tsrn_Write. */
TSRN_API void Tsrn_WriteDXF_3DAs2D(const char* fileName, double height);

#endif
