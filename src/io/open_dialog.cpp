/*
 * Builds the filter list of the open dialog from a table of formats and turns the answer into a
 * reader kind and a path. The state of the model decides which entries are offered. The position
 * in that shortened list ties together the filter text, the preselected entry and the person's
 * choice, so all three have to be built from the same loop. A path given by the caller skips the
 * dialog, and both ways end in the state's `ReadFile`.
 */
#include "io/open_dialog.h"

#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"

namespace tsrn {
namespace {

enum class Situation { Normal, Adding, Terrain };

struct Entry {
    InputFormat format;
    Situation alsoIn;           ///< Every entry is offered in the normal situation.
    std::string_view patterns;  ///< Empty for those of the format's reader.
};

// Two entries share these patterns, so the file's extension does not tell them apart; the entry
// chosen in the dialog does.
constexpr std::string_view kPictures = "*.bmp;*.gif;*.iff;*.jpg;*.jpeg;*.png;*.tga;*.tif";

/// In the order of the formats' names.
constexpr Entry kEntries[] = {
    {InputFormat::Metafile3d, Situation::Adding},
    {InputFormat::Studio3d, Situation::Adding},
    {InputFormat::ArcInfoGrid, Situation::Terrain},
    {InputFormat::DemAscii, Situation::Terrain},
    {InputFormat::DemBinary, Situation::Terrain},
    {InputFormat::BitmapTo3d, Situation::Normal, kPictures},
    {InputFormat::BitmapToDem, Situation::Terrain, kPictures},
    {InputFormat::CableMod, Situation::Adding},
    {InputFormat::Cded, Situation::Terrain},
    {InputFormat::Collada, Situation::Adding},
    {InputFormat::DirectX, Situation::Adding},
    {InputFormat::Dxf, Situation::Adding},
    {InputFormat::DxfToDxf, Situation::Normal},
    {InputFormat::DxfPointCloud, Situation::Normal},
    {InputFormat::GeoGratis, Situation::Terrain},
    {InputFormat::Kmz, Situation::Adding},
    {InputFormat::Imagine, Situation::Adding},
    {InputFormat::Kerkythea, Situation::Adding},
    {InputFormat::Las, Situation::Adding},
    {InputFormat::Lightscape, Situation::Adding},
    {InputFormat::LightWave, Situation::Adding},
    {InputFormat::MaxNc, Situation::Normal},
    {InputFormat::MayaRtg, Situation::Adding},
    {InputFormat::MicroDem, Situation::Terrain},
    {InputFormat::Modo, Situation::Adding},
    {InputFormat::Nastran, Situation::Adding},
    {InputFormat::Inventor, Situation::Adding},
    {InputFormat::RealiMation, Situation::Adding},
    {InputFormat::RenderWare, Situation::Adding},
    {InputFormat::Stk, Situation::Adding},
    {InputFormat::SceneryAnimator, Situation::Terrain},
    {InputFormat::Sculpt, Situation::Adding},
    {InputFormat::ShopBot, Situation::Normal},
    {InputFormat::Softimage, Situation::Adding},
    {InputFormat::Stl, Situation::Adding},
    {InputFormat::Tecplot, Situation::Adding},
    {InputFormat::TrueSpace, Situation::Adding},
    {InputFormat::UsgsDem, Situation::Terrain},
    {InputFormat::Gtopo30, Situation::Terrain},
    {InputFormat::Sdts, Situation::Terrain, "*catd.ddf"},
    {InputFormat::Srtm, Situation::Terrain},
    {InputFormat::VideoScape, Situation::Adding},
    {InputFormat::VistaPro, Situation::Terrain},
    {InputFormat::Vrml, Situation::Adding},
    {InputFormat::Wavefront, Situation::Adding},
    {InputFormat::X3d, Situation::Adding},
    {InputFormat::Xaml, Situation::Adding},
    {InputFormat::Xgl, Situation::Adding},
    {InputFormat::Xyz, Situation::Normal},
    {InputFormat::XyzNoMesh, Situation::Normal},
};

// Adding is tested first: while files are added to a model with a landscape, the entries for
// adding are offered and the terrain ones are not.
Situation SituationOf(const tag_OBJECT_DATA& model) {
    if (model.IsAddingFile()) return Situation::Adding;
    return model.hasLandscape ? Situation::Terrain : Situation::Normal;
}

// Besides returning the path, this switches the reader kind to the chosen entry. A cancelled
// dialog gives no path and leaves the kind alone.
std::optional<std::string> AskForFile(TTsrnBase& state) {
    const Situation situation = SituationOf(state.model());
    const std::string& lastPath = state.LastReadPath(state.readerKind);
    FileRequest request{.filterIndex = 0, .folder = std::string(PathFolder(lastPath)), .fileName = lastPath};
    std::vector<InputFormat> offered;
    for (const Entry& entry : kEntries) {
        // The normal situation skips nothing. With a landscape, `Dxf` is skipped because it is
        // marked for adding, and `DemAscii` stays.
        if (situation != Situation::Normal && situation != entry.alsoIn) continue;
        // An entry without patterns of its own needs a format that has a reader kind, because
        // `value()` throws on an empty result.
        const auto patterns = entry.patterns.empty() ? ReadFilter(ReaderKindOf(entry.format).value()) : entry.patterns;
        // The patterns go in twice, once to be read and once to filter by: "Name
        // (*catd.ddf)|*catd.ddf|".
        request.filter += fmt::format("{0} ({1})|{1}|", InputFormatName(entry.format), patterns);
        offered.push_back(entry.format);
        // Filter indices count from 1, so the size just after the push is this entry's index: the
        // third entry offered gets 3. It stays 0 when the current format is not among those
        // offered.
        if (entry.format == state.inputFormat) request.filterIndex = static_cast<int>(offered.size());
    }
    request.filter += "Any File|*.*";

    const std::optional<FileChoice> choice = state.OpenFileDialog(request);
    if (!choice) return std::nullopt;
    // "Any File" comes right behind the offered entries. With 12 of them its index is 13, which
    // fails this test and leaves the reader kind as it was; index 1 means `offered[0]`.
    if (choice->filterIndex >= 1 && choice->filterIndex <= std::ssize(offered)) {
        state.SetReaderKind(offered[choice->filterIndex - 1]);
    }
    return choice->path();
}

}  // namespace

bool ReadFileWithDialog(TTsrnBase& state, std::optional<std::string> path) {
    if (!path) path = AskForFile(state);
    if (!path) return false;
    tag_OBJECT_DATA& model = state.model();
    // The old records go only once a path is known, so a cancelled dialog leaves the model
    // untouched. The guards put the four settings back at the end of the block, so that the read
    // below still sees them whatever the reset does.
    if (!model.dxfDataList.empty()) {
        const ScopedValue keepMode(model.dxfMode);
        const ScopedValue keepCloud(model.readAsPointCloud);
        const ScopedValue keepExtrusion(model.extrusionMode);
        const ScopedValue keepNoFill(model.noFill);
        state.ResetCurrentObject();
    }
    return state.ReadFile(*path);
}

}  // namespace tsrn
