/*
 * Finds a face to draw with when a wanted one may be absent, and lists the folders that hold
 * fonts, both by asking fontconfig. The questions go through one configuration held in a global,
 * which is loaded on first use and stays until ForgetFonts destroys it; the next question then
 * loads it anew.
 */
#include "platform/font.h"

#include <fontconfig/fontconfig.h>

#include <memory>
#include <utility>

namespace tsrn {
namespace {

constexpr std::pair<const char*, const char*> kStandIns[] = {
    {"Times New Roman", "Liberation Serif"},
    {"Arial", "Liberation Sans"},
    {"Courier New", "Liberation Mono"},
    {"Microsoft Sans Serif", "Liberation Sans"},
};

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

const FcChar8* Utf8(const char* text) {
    return reinterpret_cast<const FcChar8*>(text);
}

/// The library's own, since fontconfig's shared one would keep for good what a failed first attempt has made of it.
FcConfig* g_config = nullptr;

/// Null when it cannot be had now.
FcConfig* Config() {
    // A failed load leaves the pointer null, so the next call tries again.
    if (!g_config) g_config = FcInitLoadConfigAndFonts();
    return g_config;
}

bool IsInstalled(const std::string& face) {
    const Owned<FcPattern> pattern(FcPatternCreate(), FcPatternDestroy);
    if (!pattern || !Config()) return false;
    FcPatternAddString(pattern.get(), FC_FAMILY, Utf8(face.c_str()));
    FcPatternAddString(pattern.get(), FC_FONTFORMAT, Utf8("TrueType"));
    const Owned<FcObjectSet> properties(FcObjectSetBuild(FC_FILE, nullptr), FcObjectSetDestroy);
    // Listing returns only fonts that fit the pattern, whereas a match would offer the nearest one
    // and make an absent face look installed.
    const Owned<FcFontSet> fonts(FcFontList(Config(), pattern.get(), properties.get()), FcFontSetDestroy);
    return fonts && fonts->nfont > 0;
}

}  // namespace

// Case does not matter: "arial" gives "Liberation Sans" unless Arial is installed as TrueType.
// Faces outside the table come back without the configuration being loaded.
std::string InstalledFaceName(const std::string& face) {
    for (const auto& [wanted, standIn] : kStandIns) {
        if (FcStrCmpIgnoreCase(Utf8(wanted), Utf8(face.c_str())) == 0 && !IsInstalled(face)) {
            return standIn;
        }
    }
    return face;
}

std::vector<std::string> FontFolders() {
    std::vector<std::string> folders;
    const Owned<FcStrList> list(Config() ? FcConfigGetFontDirs(Config()) : nullptr, FcStrListDone);
    while (const FcChar8* folder = list ? FcStrListNext(list.get()) : nullptr) {
        folders.emplace_back(reinterpret_cast<const char*>(folder));
    }
    return folders;
}

void ForgetFonts() {
    if (g_config) FcConfigDestroy(std::exchange(g_config, nullptr));
}

}  // namespace tsrn
