/*
 * Where a KMZ file places the model on the globe, and what it calls it. Clearing the model, as a read that replaces
 * one does, empties the two names and keeps the rest. Reading a KMZ file sets what the file states.
 *
 * A text that is null, empty or the word "null" in any case is stored as empty. The getters return 1, or 0, copying
 * nothing, when a pointer is null or a buffer too small. Angles are degrees, lengths metres.
 */
#ifndef TSRN_KML_H
#define TSRN_KML_H

#include "tsrn/api.h"

/** Any other number is stored as TSRN_KML_RELATIVE_TO_GROUND, which is the default. */
enum TsrnKmlAltitudeMode {
    TSRN_KML_CLAMP_TO_GROUND = 0,
    TSRN_KML_RELATIVE_TO_GROUND = 1,
    TSRN_KML_ABSOLUTE = 2,
    TSRN_KML_RELATIVE_TO_SEA_FLOOR = 3,
    TSRN_KML_CLAMP_TO_SEA_FLOOR = 4
};

/** The size of a buffer that receives the model folder or the image folder. */
#define TSRN_KML_FOLDER_SIZE 256

/** The KML folder. A length is the buffer size needed: that of the text with its terminator, or 0 for an empty text. */
TSRN_API void Tsrn_Set_KML_Folder(const char* name, const char* description);
TSRN_API int Tsrn_Get_KML_Length_Folder(unsigned* nameSize, unsigned* descriptionSize);
TSRN_API int Tsrn_Get_KML_Folder(char* name, int nameSize, char* description, int descriptionSize);

/** The placemark, in the same way. Its name is "Model" at first. */
TSRN_API void Tsrn_Set_KML_Placemark(const char* name, const char* description);
TSRN_API int Tsrn_Get_KML_Length_Placemark(unsigned* nameSize, unsigned* descriptionSize);
TSRN_API int Tsrn_Get_KML_Placemark(char* name, int nameSize, char* description, int descriptionSize);

/** Where the viewer looks from. */
TSRN_API void Tsrn_Set_KML_LookAt(double latitude, double longitude, double altitude, int altitudeMode, double heading,
                                  double tilt, double range);
TSRN_API int Tsrn_Get_KML_LookAt(double* latitude, double* longitude, double* altitude, unsigned* altitudeMode,
                                 double* heading, double* tilt, double* range);

/** Where the model stands. Tsrn_Set_KML_Model sets a scale of 1. */
TSRN_API void Tsrn_Set_KML_Model(double latitude, double longitude, double altitude, int altitudeMode, double heading,
                                 double tilt, double roll);
TSRN_API void Tsrn_Set_KML_ModelEx(double latitude, double longitude, double altitude, int altitudeMode, double heading,
                                   double tilt, double roll, double scaleX, double scaleY, double scaleZ);
TSRN_API int Tsrn_Get_KML_Model(double* latitude, double* longitude, double* altitude, unsigned* altitudeMode,
                                double* heading, double* tilt, double* roll, double* scaleX, double* scaleY,
                                double* scaleZ);

/**
 * The folders inside the archive, of up to 255 characters, for the model and its images: "Models" and "Images" at
 * first. An empty one is not used. Reading an archive that places its model sets the first to that model's, unless its
 * name is a single character, and empties the second.
 */
TSRN_API void Tsrn_Set_KML_ModelImage_Folders(int useModelFolder, const char* modelFolder, int useImageFolder,
                                              const char* imageFolder);
TSRN_API int Tsrn_Get_KML_ModelImage_Folders(unsigned* useModelFolder, char modelFolder[TSRN_KML_FOLDER_SIZE],
                                             unsigned* useImageFolder, char imageFolder[TSRN_KML_FOLDER_SIZE]);

#endif
