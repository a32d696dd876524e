#pragma once

#include <string>
#include <vector>

namespace tsrn {

/// What an open or save dialog offers. An opened file must exist; saving over one is confirmed first.
struct FileRequest {
    std::string filter;   ///< "Description|*.a;*.b|Description|*.c"; empty offers every file.
    int filterIndex = 1;  ///< The entry chosen at first, counted from 1.
    std::string folder;
    std::string fileName;
    std::string title;  ///< Empty for the usual one.
    bool multiple = false;
};

struct FileChoice {
    std::vector<std::string> paths;  ///< Full paths: one, or more where `multiple` allowed it.
    int filterIndex = 1;

    const std::string& path() const { return paths.front(); }
};

enum class FileUse { Open, Save };

}  // namespace tsrn
