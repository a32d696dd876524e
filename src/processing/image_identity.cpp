/*
 * Decides by a look at the disk whether two references mean one image. Only a path that is found
 * there keeps its letter case in a key, and only two such paths can count as different files.
 */
#include "processing/image_identity.h"

#include "core/embedded_image.h"
#include "core/material.h"
#include "core/text.h"
#include "platform/files.h"

namespace tsrn {
namespace {

bool IsOnDisk(const std::string& path) {
    return !path.empty() && !IsEmbeddedPath(path) && platform::FileExists(path);
}

}  // namespace

std::string ImageKey(const std::string& path) {
    return IsOnDisk(path) ? path : ToLower(path);
}

bool AreDifferentFiles(const std::string& path, const std::string& otherPath) {
    return path != otherPath && IsOnDisk(path) && IsOnDisk(otherPath) &&
           platform::RealPath(path) != platform::RealPath(otherPath);
}

bool IsSameImage(const ImageFile& image, const ImageFile& other) {
    return EqualsNoCase(image.name, other.name) && !AreDifferentFiles(image.Path(), other.Path());
}

}  // namespace tsrn
