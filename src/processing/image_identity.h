// Whether two references mean one image. Models spell a file's name in any letter case, but the disk may hold files
// that differ in nothing else.
#pragma once

#include <string>

namespace tsrn {

struct ImageFile;

/// Equal for the paths of one image: the path of a file as it is, that of an embedded or missing image in lower case.
std::string ImageKey(const std::string& path);

/// Whether each path, as it is spelled, leads to a file of its own.
bool AreDifferentFiles(const std::string& path, const std::string& otherPath);

/// Images of one name count as one, whatever their folder, extension and letter case, unless they are different files.
bool IsSameImage(const ImageFile& image, const ImageFile& other);

}  // namespace tsrn
