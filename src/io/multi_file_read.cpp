/*
 * Reads several files one after another through the same model object and joins the results. After
 * each successful read the model is emptied into a FileContent, so that the next reader starts
 * afresh; once the list ends, Assemble pours the contents back in. Meanwhile the layers of added
 * files carry a file number before their names, which is dropped again where no namesake exists.
 * Embedded images are kept in one list, with new names where an earlier file has used theirs.
 * Counts, extents and view are refreshed once, after the assembly.
 */
#include "io/multi_file_read.h"

#include <fmt/format.h>
#include <tsl/robin_map.h>
#include <tsl/robin_set.h>

#include <list>
#include <ranges>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/hooks.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "io/open_dialog.h"
#include "io/textures/folder_index.h"
#include "platform/files.h"

namespace tsrn {
namespace {

/// What one file brought. It waits outside the model, so that the next reader and its pipeline see their own alone.
struct FileContent {
    // Each exchange leaves an empty value in the model. Embedded images are not among the members,
    // so whoever builds a FileContent has to see to them separately.
    explicit FileContent(tag_OBJECT_DATA& model)
        : layers(std::exchange(model.layers, {})),
          tree(std::exchange(model.layerTree, {})),
          blocks(std::exchange(model.dxfBlocks, {})),
          styles(std::exchange(model.dxfStyles, {})),
          lineTypes(std::exchange(model.dxfLtypes, {})),
          cameras(std::exchange(model.sceneCameras, {})),
          lights(std::exchange(model.sceneLights, {})),
          backgrounds(std::exchange(model.backgroundImages, {})),
          parentAxis(std::exchange(model.savedParentAxis, {})),
          extrusionMode(std::exchange(model.extrusionMode, false)) {
        records.Append(model.dxfDataList);
        outlines.Append(model.outlineDataList);
    }

    /// For the last file first.
    void AppendTo(tag_OBJECT_DATA& model) {
        // Files arrive in reverse, so for A, B and C the layers and records end up as C, B, A.
        // Cameras and lights are inserted at the front instead, which restores the order A, B, C.
        model.layers.Append(layers);
        model.dxfDataList.Append(records);
        model.dxfBlocks.splice(model.dxfBlocks.end(), blocks);
        model.dxfStyles.splice(model.dxfStyles.end(), styles);
        model.dxfLtypes.splice(model.dxfLtypes.end(), lineTypes);
        model.outlineDataList.Append(outlines);
        model.sceneCameras.insert(model.sceneCameras.begin(), cameras.begin(), cameras.end());
        model.sceneLights.insert(model.sceneLights.begin(), lights.begin(), lights.end());
        // The first file comes last and overwrites, so for each side the earliest file with a
        // background wins.
        for (std::size_t side = 0; side < backgrounds.size(); ++side) {
            if (!backgrounds[side].empty()) model.backgroundImages[side] = backgrounds[side];
        }
        // Here the first to arrive stays, so the latest file with a saved axis wins.
        if (!model.savedParentAxis) model.savedParentAxis = parentAxis;
        model.extrusionMode |= extrusionMode;
    }

    LayerList layers;
    RecordList records;
    RecordList outlines;
    LayerTree tree;
    std::list<tag_DXF_BLOCK> blocks;
    std::list<tag_DXF_STYLE> styles;
    std::list<tag_DXF_LTYPE> lineTypes;
    std::vector<tag_SCENE_CAMERA> cameras;
    std::vector<tag_SCENE_LIGHT> lights;
    decltype(tag_OBJECT_DATA::backgroundImages) backgrounds;
    std::optional<SavedParentAxis> parentAxis;
    bool extrusionMode;
};

// The stack holds the copies of the nodes that are being walked, with null at the bottom for the
// top level. Entering a node pushes its copy and leaving it pops that again, so back() is always
// the parent for the next copy.
void AppendTree(LayerTree& target, const LayerTree& source) {
    std::vector<LayerTreeNode*> parents{nullptr};
    source.Walk(
        [&](const LayerTreeNode& node, int) {
            parents.push_back(node.layer() ? &target.AddChildLayerNode(parents.back(), *node.layer())
                                           : &target.AddLayerTreeChildNode(parents.back(), node.text()));
        },
        [&](const LayerTreeNode&, int) { parents.pop_back(); });
}

/// The host reaches one record of each kind on a layer, so several cannot keep pens of their own.
void JoinRecordsOfDifferentPens(TTsrnBase& state) {
    bool changed = false;
    for (tag_DXF_DATA& record : state.model().dxfDataList) {
        const tag_LAYER_DATA* layer = record.layer();
        // Looks for a second record instead of counting them all. A record that is alone on its
        // layer keeps its pen.
        const bool hasCompany = layer && std::next(layer->records().begin()) != layer->records().end();
        if (hasCompany) changed |= std::exchange(record.pen, 0) != 0;
    }
    // Merging is needed just when a pen was really cleared; records that all had pen 0 stay as
    // they are.
    if (changed) state.MergeEntitiesOnEachLayer({.includeHidden = true});
}

class FileListReader {
public:
    explicit FileListReader(TTsrnBase& state) : state_(state), model_(state.model()) {}

    /// Reads the first file that gives a model.
    void StartModel(const std::string& path) {
        // After a failure or a landscape nothing is set aside, so started() stays false and a
        // following file would come here again. A landscape remains in the model itself.
        if (!ReadFileWithDialog(state_, path) || model_.hasLandscape) return;
        // The next file begins with its reader kind set back to Dxf, so the format is noted now
        // for Assemble to restore.
        firstFormat_ = state_.inputFormat;
        firstPath_ = path;
        SetAside();
        ++model_.fileNumber;
    }

    // The number is not raised after an added file. SetAside notes the "2" of a layer such as
    // "2_wall", and the loop then moves on to 3 for the next file. It also passes over a number
    // with which some earlier layer name happens to begin.
    void AddFileToModel(const std::string& path) {
        while (prefixes_.contains(std::to_string(model_.fileNumber))) ++model_.fileNumber;
        if (ReadFileWithDialog(state_, path)) {
            for (tag_LAYER_DATA& layer : model_.layers) {
                // The own name has to be noted before the rename, since StripFileNumberPrefixes
                // cannot tell a given prefix from one that came with the file.
                ownNames_[&layer] = layer.name();
                model_.layers.Rename(layer, fmt::format("{}_{}", model_.fileNumber, layer.name()));
            }
            model_.layerTree.RefreshLayerTreeTexts(model_.fileNumber);
            SetAside();
        } else {
            // Takes whatever the failed read left out of the model and drops it at the end of the
            // block. The images are not part of it and are freed on their own.
            const FileContent discarded(model_);
            model_.embeddedImages.FreeAllEmbeddedImages();
        }
    }

    bool started() const { return !files_.empty(); }

    /// Puts all files into the model, the last one's layers and records first.
    void Assemble() {
        // The names can be settled only when the layers of all files are back in the model. The
        // trees follow in reading order, unlike the layers, and have to be copied before files_ is
        // cleared.
        for (FileContent& file : std::views::reverse(files_)) file.AppendTo(model_);
        StripFileNumberPrefixes();
        state_.NumberNamesakeLayers();
        for (const FileContent& file : files_) AppendTree(model_.layerTree, file.tree);
        files_.clear();
        // Without a first path no file was set aside, and a landscape in the model must keep its
        // own images.
        if (firstPath_.empty()) return;
        model_.embeddedImages = std::move(images_);
        state_.SetReaderKind(firstFormat_);
        state_.inputFileName = firstPath_;
        model_.readFileName = platform::AbsolutePath(firstPath_);
    }

private:
    /// A layer that was given its file's number loses it again, unless another file has a layer of its name.
    void StripFileNumberPrefixes() {
        // Counts own names without regard to case before anything is renamed. With "Wall" in the
        // first file and "2_wall" from the second, "wall" has two users and the prefix stays; a
        // lone "2_roof" becomes "roof" again.
        tsl::robin_map<std::string, int> users;
        for (const tag_LAYER_DATA& layer : model_.layers) {
            const auto own = ownNames_.find(&layer);
            ++users[ToLower(own == ownNames_.end() ? layer.name() : own->second)];
        }
        for (tag_LAYER_DATA& layer : model_.layers) {
            const auto own = ownNames_.find(&layer);
            if (own == ownNames_.end()) continue;
            if (users[ToLower(own->second)] == 1) {
                model_.layers.Rename(layer, own->second);
            } else {
                layer.nameOrigin = NameOrigin::MadeUp;
            }
        }
    }

    // Pens and images are dealt with while the model still holds this file alone. The FileContent
    // comes last because it takes away the layers that both steps work on.
    void SetAside() {
        for (const tag_LAYER_DATA& layer : model_.layers) {
            const std::size_t end = layer.name().find('_');
            if (end != std::string::npos) prefixes_.insert(layer.name().substr(0, end));
        }
        JoinRecordsOfDifferentPens(state_);
        SetImagesAside();
        files_.emplace_back(model_);
    }

    /// Embedded images are found by name, so one that has the name of an earlier file's image gets another.
    void SetImagesAside() {
        const EmbeddedImageList own = std::exchange(model_.embeddedImages, {});
        tsl::robin_map<const tag_EMBEDDED_IMAGE*, std::string> names;
        for (const tag_EMBEDDED_IMAGE& image : own) {
            const std::string_view base = PathBaseName(image.fullPath);
            const std::string_view extension = PathExtension(image.fullPath);
            // Where several images in the file share a name, only the one that a lookup finds is
            // kept, as the layers can reach no other.
            if (own.FindEmbeddedImage(base, extension) != &image) continue;
            // The reference is good until the next insertion into the map, which happens in the
            // next round at the earliest.
            std::string& name = names[&image] = base;
            // A new name must be free among the kept images and also in this file, whose own
            // "brick-1" may still be waiting its turn. If "brick" is taken and "brick-1" is in
            // this file, the result is "brick-2". The counter runs on across images and files.
            while (images_.FindEmbeddedImage(name, extension) ||
                   (name != base && own.FindEmbeddedImage(name, extension)))
                name = fmt::format("{}-{}", base, ++renamedImages_);
            tag_EMBEDDED_IMAGE& kept =
                images_.NewEmbeddedImage(fmt::format("{}{}{}", PathFolder(image.fullPath), name, extension));
            kept.data = image.data;
            kept.bitmap = image.bitmap;
        }
        for (tag_LAYER_DATA& layer : model_.layers) {
            for (ImageFile* file : {&layer.material.texture, &layer.material.mask}) {
                // The lookup uses the old name in this file's own list, since in images_ that name
                // may belong to an earlier file's image.
                const auto* image = IsEmbeddedPath(file->dir) ? own.FindEmbeddedImage(file->name, file->ext) : nullptr;
                if (image) file->name = names[image];
            }
        }
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    std::list<FileContent> files_;
    tsl::robin_set<std::string> prefixes_;  ///< What stands before the first '_' in the names so far.
    // The keys are addresses, so a layer must stay where it is in memory while its list moves into
    // a FileContent and back.
    std::unordered_map<const tag_LAYER_DATA*, std::string> ownNames_;  ///< Of the layers that were given a prefix.
    EmbeddedImageList images_;
    int renamedImages_ = 0;
    InputFormat firstFormat_ = InputFormat::Dxf;
    std::string firstPath_;
};

void RefreshAssembledModel(TTsrnBase& state) {
    state.RecountQuads();
    state.SortLayerNames();
    state.CountLayerData();
    state.RebuildTextureList();
    state.CalculateExtents();
    state.CalculateCenter();
    state.CopyCenterToView();
    hooks::AfterMultiReadHook();
    state.ShowStatusText("Open view window.", StatusMode::OncePerSecond);
    state.ResetSoftView();
    state.SetUpSoftView();
    state.RefreshLayerList();
    state.ClearStatusText();
}

}  // namespace

void ReadFileList(TTsrnBase& state, std::span<const std::string> paths) {
    state.options.inert.originSaved = state.options.inert.originPlaced = 0;
    const FolderIndexScope sameFolders;
    // The reader holds what the files brought until Assemble, so every way out of the loop has to
    // lead there.
    FileListReader reader(state);
    {
        const ScopedValue progress(state.multiReadFile, {.number = 0, .count = static_cast<int>(paths.size())});
        for (const std::string& path : paths) {
            ++state.multiReadFile.number;
            state.SetReaderKind(InputFormat::Dxf);
            // Files go to StartModel until one has been set aside, and to AddFileToModel from then
            // on.
            reader.started() ? reader.AddFileToModel(path) : reader.StartModel(path);
            state.CheckForUserAbort();
            if (state.Aborted() || state.model().hasLandscape) break;
        }
    }
    const Task assembly;
    reader.Assemble();
    // A list that brought no records skips the refresh, but the command still reports its end.
    if (!state.model().dxfDataList.empty()) RefreshAssembledModel(state);
    hooks::CommandDoneHook();
}

}  // namespace tsrn
