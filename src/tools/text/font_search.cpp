/*
 * Finds a font by opening the .ttf files of the font folders and comparing the family names and
 * styles stored in them, not the file names. The wanted face is tried first, then the installed
 * face that stands in for it. If both fail, the user may ask for another round.
 */
#include "tools/text/font_search.h"

#include "core/path.h"
#include "core/state.h"
#include "platform/font.h"
#include "tools/text/ttf_font.h"

namespace tsrn {
namespace {

// The folder order settles ties further on. The host's folder comes last, so a system font wins
// among equals with the wanted style, but the host's wins among equal regular substitutes.
std::vector<std::string> FontFilePaths(const std::string& hostFolder) {
    std::vector<std::string> folders = FontFolders();
    std::ranges::sort(folders);
    if (!hostFolder.empty()) folders.push_back(hostFolder);

    std::vector<std::string> paths;
    for (const std::string& folder : folders) {
        for (const std::string& name : platform::ListFolder(folder)) {
            if (EqualsNoCase(PathExtension(name), ".ttf")) paths.push_back(SafeMakePath(folder, name));
        }
    }
    return paths;
}

/// The font with the wanted style, or else a regular one; of several, one that Windows counts to the family too.
std::optional<platform::FileContents> FindFamilyFile(const std::string& face, const TextOptions& wanted) {
    std::optional<platform::FileContents> best;
    std::pair bestRank{false, false};
    for (const std::string& path : FontFilePaths(wanted.fontFolder)) {
        auto file = platform::FileContents::Load(path);
        const auto font = file ? TrueTypeFont::Open(file->octets()) : std::nullopt;
        if (!font || !font->HasFamilyName(face)) continue;
        const bool hasStyle = font->bold() == wanted.bold && font->italic() == wanted.italic;
        // When bold is wanted, an italic file is dropped here, while a regular one stays as a
        // substitute.
        if (!hasStyle && (font->bold() || font->italic())) continue;

        const std::pair rank{hasStyle, font->HasFamilyName(face, TrueTypeFont::NameOn::Windows)};
        // Style outweighs the Windows name, as pairs compare their first member first. On a tie, a
        // font with the wanted style keeps its place, but a substitute gives way to the later one.
        // So {true, false} replaces {false, true}.
        if (best && (hasStyle ? rank <= bestRank : rank < bestRank)) continue;
        best = std::move(file);
        bestRank = rank;
        // No rank is higher, so the remaining files need not be loaded.
        if (rank == std::pair{true, true}) break;
    }
    return best;
}

// In quiet mode the answer is no without a message, which ends the search after one round.
bool WantsAnotherSearch(TTsrnBase& state) {
    return !state.quiet && state.ShowMessageBox("Font file not found\nPick a new font folder?", "TrueType Font",
                                                MessageIcon::Question, MessageButtons::YesNo) == Answer::Yes;
}

}  // namespace

std::optional<platform::FileContents> FindFontFile(TTsrnBase& state, const TextOptions& wanted) {
    // An at sign asks for the face as it is set in vertical text, which is the same file.
    const std::string face = wanted.faceName.substr(wanted.faceName.starts_with('@') ? 1 : 0);
    do {
        if (auto file = FindFamilyFile(face, wanted)) return file;
        // An unchanged name would just load all the same files again.
        if (const std::string standIn = InstalledFaceName(face); standIn != face) {
            if (auto file = FindFamilyFile(standIn, wanted)) return file;
        }
        ForgetFonts();
    } while (WantsAnotherSearch(state));
    return std::nullopt;
}

}  // namespace tsrn
