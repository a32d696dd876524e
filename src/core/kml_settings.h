// Where a KMZ file places a model on the globe, and what it calls it.
#pragma once

#include <string>

#include "core/vector.h"

namespace tsrn {

enum class KmlAltitudeMode { ClampToGround, RelativeToGround, Absolute, RelativeToSeaFloor, ClampToSeaFloor };

/// A place and a bearing, in degrees and metres.
struct KmlPose {
    double latitude = 0;
    double longitude = 0;
    double altitude = 0;
    KmlAltitudeMode altitudeMode = KmlAltitudeMode::RelativeToGround;
    double heading = 0;
    double tilt = 0;
};

struct KmlCaption {
    std::string name;
    std::string description;
};

/// A folder inside the archive.
struct KmlSubfolder {
    bool use = false;
    std::string name;
};

/// Clearing the model empties the two captions' names and keeps the rest.
struct KmlSettings {
    KmlCaption folder;
    KmlCaption placemark{.name = "Model"};
    KmlPose lookAt;
    double lookAtRange = 0;
    KmlPose model;
    double modelRoll = 0;
    Vec3 modelScale{1, 1, 1};
    KmlSubfolder modelFolder;
    KmlSubfolder imageFolder;
};

}  // namespace tsrn
