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

    /// What it puts before a member's name: "Models/", or nothing when it is not in use. Steps that an archive cannot
    /// hold, "." and ".." and empty ones, are left out.
    std::string Prefix() const;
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
    KmlSubfolder modelFolder{true, "Models"};
    KmlSubfolder imageFolder{true, "Images"};
};

}  // namespace tsrn
