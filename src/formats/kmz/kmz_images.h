// An archive tells its images apart by their whole paths, and the model by their file names alone.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tsrn {

class EmbeddedImageList;
struct DaeDocument;

struct KmzImage {
    std::string path;
    std::vector<std::uint8_t> data;
};

/// Makes the images embedded files, numbering those that differ but share a file name. The document, which lay at
/// `documentPath`, then names each image by the file name that it has got.
void EmbedKmzImages(std::vector<KmzImage> images, std::string_view documentPath, DaeDocument& document,
                    EmbeddedImageList& embedded);

}  // namespace tsrn
