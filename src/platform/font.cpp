#include "platform/font.h"

#include <fontconfig/fontconfig.h>

#include <cstdlib>
#include <limits>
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

int IntegerOf(const FcPattern* font, const char* property) {
    int value = 0;
    FcPatternGetInteger(font, property, 0, &value);
    return value;
}

std::optional<std::string> FindFileOfFace(const std::string& face, bool bold, bool italic) {
    const Owned<FcPattern> pattern(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddString(pattern.get(), FC_FAMILY, Utf8(face.c_str()));
    FcPatternAddString(pattern.get(), FC_FONTFORMAT, Utf8("TrueType"));
    const Owned<FcObjectSet> properties(FcObjectSetBuild(FC_FILE, FC_WEIGHT, FC_SLANT, FC_WIDTH, nullptr),
                                        FcObjectSetDestroy);
    const Owned<FcFontSet> fonts(FcFontList(nullptr, pattern.get(), properties.get()), FcFontSetDestroy);

    std::optional<std::string> best;
    int bestDistance = std::numeric_limits<int>::max();
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        const FcPattern* font = fonts->fonts[i];
        const int distance = std::abs(IntegerOf(font, FC_WEIGHT) - (bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR)) +
                             std::abs(IntegerOf(font, FC_SLANT) - (italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN)) +
                             std::abs(IntegerOf(font, FC_WIDTH) - FC_WIDTH_NORMAL);
        FcChar8* file = nullptr;
        if (distance >= bestDistance || FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch) continue;
        best = reinterpret_cast<const char*>(file);
        bestDistance = distance;
    }
    return best;
}

}  // namespace

std::string InstalledFaceName(const std::string& face) {
    for (const auto& [wanted, standIn] : kStandIns) {
        if (FcStrCmpIgnoreCase(Utf8(wanted), Utf8(face.c_str())) == 0 && !FindFileOfFace(face, false, false)) {
            return standIn;
        }
    }
    return face;
}

std::optional<std::string> FindFontFile(const std::string& face, bool bold, bool italic) {
    return FindFileOfFace(InstalledFaceName(face), bold, italic);
}

std::vector<std::string> FontFolders() {
    std::vector<std::string> folders;
    const Owned<FcStrList> list(FcConfigGetFontDirs(nullptr), FcStrListDone);
    while (const FcChar8* folder = list ? FcStrListNext(list.get()) : nullptr) {
        folders.emplace_back(reinterpret_cast<const char*>(folder));
    }
    return folders;
}

}  // namespace tsrn
