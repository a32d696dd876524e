// The KML settings of the model.
#include "api/call.h"
#include "api/host_values.h"
#include "core/text.h"
#include "tsrn/kml.h"

namespace tsrn::api {
namespace {

using Caption = KmlCaption KmlSettings::*;

// Null becomes an empty view, because neither a string_view nor a std::string may be made from a
// null pointer.
std::string_view UnlessBlank(const char* text) {
    return IsEmptyOrNull(text) ? "" : text;
}

// The size counts the terminating zero, so "Site" needs 5. An empty text needs 0 and not 1, which
// lets a host skip the buffer's space altogether.
int SizeNeeded(const std::string& text) {
    return text.empty() ? 0 : static_cast<int>(text.size()) + 1;
}

// Both texts are replaced together. A null or empty argument clears its text; it does not mean
// "keep the old one".
void SetCaption(Caption which, const char* name, const char* description) {
    Call([&](TTsrnBase& state) {
        state.model().kml.*which = {std::string(UnlessBlank(name)), std::string(UnlessBlank(description))};
    });
}

// Both pointers are tested before the state is touched, so a null in either gives 0 and leaves the
// other size unwritten.
int GetCaptionSizes(Caption which, unsigned* nameSize, unsigned* descriptionSize) {
    return nameSize && descriptionSize && Call(0, [&](TTsrnBase& state) {
               const KmlCaption& caption = state.model().kml.*which;
               *nameSize = SizeNeeded(caption.name);
               *descriptionSize = SizeNeeded(caption.description);
               return 1;
           });
}

/// A buffer of size 0 is enough for an empty text, and is left alone.
int GetCaption(Caption which, char* name, int nameSize, char* description, int descriptionSize) {
    // The pointers must be valid even for empty texts: a size of 0 is accepted, a null buffer is
    // not.
    return name && description && Call(0, [&](TTsrnBase& state) {
               const KmlCaption& caption = state.model().kml.*which;
               // Both sizes are checked before the first copy, so a failure leaves both buffers as
               // they were. With the name "Site", a nameSize of 4 gives 0 even if the description
               // would fit. A negative size fails for an empty text too.
               if (nameSize < SizeNeeded(caption.name) || descriptionSize < SizeNeeded(caption.description)) return 0;
               SafeStrCopy(name, nameSize, caption.name);
               SafeStrCopy(description, descriptionSize, caption.description);
               return 1;
           });
}

// A number outside the range is replaced, not refused, so the setters have no failure to report.
// The cast relies on the TSRN_KML_ constants being consecutive and numbered like KmlAltitudeMode;
// a mode added beyond either end needs the bounds changed too.
KmlAltitudeMode ToAltitudeMode(int number) {
    const bool known = number >= TSRN_KML_CLAMP_TO_GROUND && number <= TSRN_KML_CLAMP_TO_SEA_FLOOR;
    return known ? static_cast<KmlAltitudeMode>(number) : KmlAltitudeMode::RelativeToGround;
}

/// False, with nothing stored, when a pointer is null.
bool StorePose(const KmlPose& pose, double* latitude, double* longitude, double* altitude, unsigned* altitudeMode,
               double* heading, double* tilt) {
    // All six are tested before the first write, so that callers can promise their host all values
    // or none.
    if (!latitude || !longitude || !altitude || !altitudeMode || !heading || !tilt) return false;
    *latitude = pose.latitude;
    *longitude = pose.longitude;
    *altitude = pose.altitude;
    *altitudeMode = static_cast<unsigned>(pose.altitudeMode);
    *heading = pose.heading;
    *tilt = pose.tilt;
    return true;
}

// A folder is used only if the host asks for it and its name is neither empty nor too long.
// AssignIfFits stands before `use` in the chain, so a fitting name is stored even when the folder
// is switched off, and the getter can still hand it out. The limit of TSRN_KML_FOLDER_SIZE - 1
// leaves room for the terminator in the getter's buffer.
KmlSubfolder MakeSubfolder(bool use, const char* name) {
    KmlSubfolder folder;
    folder.use = !IsEmptyOrNull(name) && AssignIfFits(folder.name, name, TSRN_KML_FOLDER_SIZE - 1) && use;
    return folder;
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

void Tsrn_Set_KML_Folder(const char* name, const char* description) {
    SetCaption(&KmlSettings::folder, name, description);
}

// A host calls this first, allocates the two buffers, and passes the same sizes to
// Tsrn_Get_KML_Folder. The terminator is already counted, so nothing needs to be added.
int Tsrn_Get_KML_Length_Folder(unsigned* nameSize, unsigned* descriptionSize) {
    return GetCaptionSizes(&KmlSettings::folder, nameSize, descriptionSize);
}

int Tsrn_Get_KML_Folder(char* name, int nameSize, char* description, int descriptionSize) {
    return GetCaption(&KmlSettings::folder, name, nameSize, description, descriptionSize);
}

void Tsrn_Set_KML_Placemark(const char* name, const char* description) {
    SetCaption(&KmlSettings::placemark, name, description);
}

int Tsrn_Get_KML_Length_Placemark(unsigned* nameSize, unsigned* descriptionSize) {
    return GetCaptionSizes(&KmlSettings::placemark, nameSize, descriptionSize);
}

int Tsrn_Get_KML_Placemark(char* name, int nameSize, char* description, int descriptionSize) {
    return GetCaption(&KmlSettings::placemark, name, nameSize, description, descriptionSize);
}

// Apart from the altitude mode, the numbers are stored as given, with no check of their range.
void Tsrn_Set_KML_LookAt(double latitude, double longitude, double altitude, int altitudeMode, double heading,
                         double tilt, double range) {
    Call([&](TTsrnBase& state) {
        KmlSettings& kml = state.model().kml;
        kml.lookAt = {latitude, longitude, altitude, ToAltitudeMode(altitudeMode), heading, tilt};
        kml.lookAtRange = range;
    });
}

int Tsrn_Get_KML_LookAt(double* latitude, double* longitude, double* altitude, unsigned* altitudeMode, double* heading,
                        double* tilt, double* range) {
    return Call(0, [&](TTsrnBase& state) {
        const KmlSettings& kml = state.model().kml;
        // The range pointer is not known to StorePose, which writes as soon as its own pointers
        // are good. Testing it first keeps a null range from leaving the other six values written.
        if (!range || !StorePose(kml.lookAt, latitude, longitude, altitude, altitudeMode, heading, tilt)) return 0;
        *range = kml.lookAtRange;
        return 1;
    });
}

void Tsrn_Set_KML_Model(double latitude, double longitude, double altitude, int altitudeMode, double heading,
                        double tilt, double roll) {
    // The scale of 1 is written like any other, so this call also resets a scale that an earlier
    // Tsrn_Set_KML_ModelEx had set.
    Tsrn_Set_KML_ModelEx(latitude, longitude, altitude, altitudeMode, heading, tilt, roll, 1, 1, 1);
}

void Tsrn_Set_KML_ModelEx(double latitude, double longitude, double altitude, int altitudeMode, double heading,
                          double tilt, double roll, double scaleX, double scaleY, double scaleZ) {
    Call([&](TTsrnBase& state) {
        KmlSettings& kml = state.model().kml;
        kml.model = {latitude, longitude, altitude, ToAltitudeMode(altitudeMode), heading, tilt};
        kml.modelRoll = roll;
        kml.modelScale = {scaleX, scaleY, scaleZ};
    });
}

int Tsrn_Get_KML_Model(double* latitude, double* longitude, double* altitude, unsigned* altitudeMode, double* heading,
                       double* tilt, double* roll, double* scaleX, double* scaleY, double* scaleZ) {
    return Call(0, [&](TTsrnBase& state) {
        const KmlSettings& kml = state.model().kml;
        // These four are tested ahead of StorePose for the same reason as the range in
        // Tsrn_Get_KML_LookAt: once it has run, the pose is already in the host's variables.
        if (!roll || !scaleX || !scaleY || !scaleZ) return 0;
        if (!StorePose(kml.model, latitude, longitude, altitude, altitudeMode, heading, tilt)) return 0;
        *roll = kml.modelRoll;
        *scaleX = kml.modelScale.x;
        *scaleY = kml.modelScale.y;
        *scaleZ = kml.modelScale.z;
        return 1;
    });
}

void Tsrn_Set_KML_ModelImage_Folders(int useModelFolder, const char* modelFolder, int useImageFolder,
                                     const char* imageFolder) {
    Call([&](TTsrnBase& state) {
        // Each call replaces both folders with fresh ones, so there is no way to change one and
        // keep the other without passing its old name again. Any nonzero flag counts as true.
        state.model().kml.modelFolder = MakeSubfolder(useModelFolder, modelFolder);
        state.model().kml.imageFolder = MakeSubfolder(useImageFolder, imageFolder);
    });
}

int Tsrn_Get_KML_ModelImage_Folders(unsigned* useModelFolder, char modelFolder[TSRN_KML_FOLDER_SIZE],
                                    unsigned* useImageFolder, char imageFolder[TSRN_KML_FOLDER_SIZE]) {
    return Call(0, [&](TTsrnBase& state) {
        // All four pointers are required, even from a host that wants only one of the folders.
        if (!useModelFolder || !modelFolder || !useImageFolder || !imageFolder) return 0;
        const KmlSettings& kml = state.model().kml;
        *useModelFolder = kml.modelFolder.use;
        *useImageFolder = kml.imageFolder.use;
        // The buffers come without a size, so the host must provide TSRN_KML_FOLDER_SIZE
        // characters for each. A name stored by MakeSubfolder fits with its terminator.
        SafeStrCopy(modelFolder, TSRN_KML_FOLDER_SIZE, kml.modelFolder.name);
        SafeStrCopy(imageFolder, TSRN_KML_FOLDER_SIZE, kml.imageFolder.name);
        return 1;
    });
}
