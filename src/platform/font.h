#pragma once

#include <string>
#include <vector>

#include "platform/screen_types.h"

namespace tsrn {

/// How a text is to look.
struct TMy_Font {
    std::string name = "Microsoft Sans Serif";
    int size = 10;  ///< In points.
    PixelColor color;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeOut = false;

    bool operator==(const TMy_Font&) const = default;
};

/// The face itself; but where Times New Roman, Arial, Courier New or Microsoft Sans Serif is not installed, the
/// Liberation face that stands in for it.
std::string InstalledFaceName(const std::string& face);

/// The system's font folders, subfolders included.
std::vector<std::string> FontFolders();

/// Has the next of these calls ask the system anew. What it said may have been cut short by a lack of descriptors.
void ForgetFonts();

}  // namespace tsrn
