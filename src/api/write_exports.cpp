// The exports that write the model to files and buffers.
#include <tsl/robin_set.h>

#include <algorithm>
#include <limits>
#include <vector>

#include "api/call.h"
#include "api/host_paths.h"
#include "core/hooks.h"
#include "core/layer_names.h"
#include "core/scope_guard.h"
#include "io/source_files.h"
#include "io/textures/folder_index.h"
#include "tsrn/tsrn.h"

namespace tsrn::api {
namespace {

constexpr std::size_t kMaxBufferBaseNameLength = 255;

void WriteDxfContourLines(TTsrnBase& state, const std::string& path) {
    if (state.model().hasLandscape) {
        const ScopedValue mode(state.model().dxfMode, DxfMode::Contours);
        state.WriteByType(path);
    }
    // The hook runs even when there is no landscape and so nothing was written.
    hooks::CommandDoneHook();
}

// File and memory writes both end here. The writer must already have been chosen with
// SelectWriteFormat, as `format` only singles out the contour case.
void WriteFileByApiId(TTsrnBase& state, int format, const std::string& path, double scale) {
    const ScopedValue quiet(state.quiet, true);
    const ScopedValue scaled(state.outputScale, scale);
    if (format == TSRN_WRITE_DXF_CONTOURS) {
        WriteDxfContourLines(state, path);
    } else {
        state.WriteByType(path);
    }
}

// Writes the flagged layers one at a time, each to its own path, by making it the only layer put
// out. Names and paths are settled before the first write, while the pointers in `flagged` are
// still good.
void WriteFilePerLayer(TTsrnBase& state, int format, std::string_view path, double scale,
                       const std::vector<const tag_LAYER_DATA*>& flagged) {
    LayerList& layers = state.model().layers;
    std::vector<SourceFiles::LayerFile> wanted;
    wanted.reserve(flagged.size());
    for (const tag_LAYER_DATA* layer : flagged) wanted.push_back({SanitizeName(layer->name()), layer});
    const std::vector<std::string> paths = SourceFiles(state).LayerFilePaths(path, std::move(wanted));

    // A writer may divide layers, so they are followed by id.
    std::vector<int> written;
    written.reserve(flagged.size());
    // The layers that were off are remembered, not those that were on, so that a layer created
    // during a write ends up on. If layer 1 is on, 2 is off and a writer splits 7 from 1, then 1
    // and 7 are on afterwards and 2 is off.
    tsl::robin_set<int> unflagged;
    for (const tag_LAYER_DATA* layer : flagged) written.push_back(layer->id());
    for (const tag_LAYER_DATA& layer : layers) {
        if (!layer.output) unflagged.insert(layer.id());
    }
    // As a scope guard this also runs when the loop stops at a failure.
    const ScopeExit restoreFlags([&] {
        layers.EndOutputAlone();
        for (tag_LAYER_DATA& layer : layers) layer.output = !unflagged.contains(layer.id());
    });

    const ScopedValue noAvatar(state.options.avatarOption, false);
    const FolderIndexScope sameFolders;
    FileLayer::Transaction files(state);
    for (std::size_t i = 0; i < written.size() && !state.Failed(); ++i) {
        tag_LAYER_DATA* layer = layers.FindById(written[i]);
        // The writer of an earlier layer may have removed this one. The index still advances,
        // which keeps paths[i] in step with written[i].
        if (!layer) continue;
        layers.OutputAlone(*layer);
        WriteFileByApiId(state, format, paths[i], scale);
    }
    files.Commit();
}

/// False when the write failed, or had nothing to make a file of.
bool WriteFiles(TTsrnBase& state, int format, const std::string& path, double scale) {
    std::vector<const tag_LAYER_DATA*> flagged;
    for (const tag_LAYER_DATA& layer : state.model().layers) {
        if (layer.output) flagged.push_back(&layer);
    }
    // A single flagged layer is written to the plain path, without a layer name.
    if (state.options.filePerLayer && flagged.size() > 1) {
        WriteFilePerLayer(state, format, path, scale, flagged);
        return !state.Failed();
    }
    WriteFileByApiId(state, format, path, scale);
    // This check is possible only here, since the files of separate layers have paths of their
    // own.
    return !state.Failed() && state.FileExists(path);
}

// The extension is that of the current writer, so PrepareBufferWrite has to come first.
std::string MakeBufferWriteName(const TTsrnBase& state) {
    std::string name = state.bufferBaseName.empty() ? "bufferwrite" : state.bufferBaseName;
    return name.append(WriteExtension(state.writerKind()));
}

bool PrepareBufferWrite(TTsrnBase& state, int format) {
    // The format is selected last, so a request that cannot be met leaves the writer as it was.
    return state.model().viewReady && !state.model().dxfDataList.empty() && state.SelectWriteFormat(format);
}

/// Writes into `buffer`, or only counts when that is empty, and returns the size of the whole output. The material
/// file of a Wavefront write goes to `mtlBuffer` likewise, and its size is left for the host to ask.
std::uint64_t WriteToMemory(TTsrnBase& state, int format, double scale, std::span<std::uint8_t> buffer,
                            std::span<std::uint8_t> mtlBuffer) {
    // Both targets are declared before the scoped values that point to them. Destruction runs in
    // reverse, so the state gets its old pointers back before the targets are gone.
    MemoryTarget target{buffer};
    MemoryTarget mtl{mtlBuffer};
    // A counting pass always measures the material file; a real write produces it only when the
    // host has supplied room.
    const bool keepsMtl = buffer.empty() || !mtlBuffer.empty();
    const ScopedValue toMemory(state.memoryTarget, &target);
    const ScopedValue companion(state.companionTarget, keepsMtl ? &mtl : nullptr);
    // Forgets the host's material buffer as well, so the buffer serves one write. `mtlBuffer` is a
    // span of its own and stays usable.
    state.mtlTarget = {};
    WriteFileByApiId(state, format, MakeBufferWriteName(state), scale);
    if (state.Failed()) return 0;
    if (format == TSRN_WRITE_WAVEFRONT) state.mtlTarget.size = mtl.size;
    return target.size;
}

std::span<std::uint8_t> HostBuffer(void* buffer, int size) {
    if (!buffer || size < 1) return {};
    return {static_cast<std::uint8_t*>(buffer), static_cast<std::size_t>(size)};
}

/// A size that the result of an export cannot hold counts as a failure.
int HostSize(std::uint64_t size) {
    // 2147483647 is still returned as it is; 2147483648 becomes 0.
    return size <= std::numeric_limits<int>::max() ? static_cast<int>(size) : 0;
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;

void Tsrn_Write(int format, const char* fileName, double scale) {
    api::Call([&](TTsrnBase& state) {
        if (!state.model().viewReady || !api::IsUsablePath(fileName) || !state.SelectWriteFormat(format)) return;
        state.ExportEmbeddedTextures(fileName, [&] { return api::WriteFiles(state, format, fileName, scale); });
    });
}

int Tsrn_PreBufferWrite(int format) {
    // A trial run at scale 1 with empty buffers, which only counts. It clears the material target,
    // so the host has to call Tsrn_SetMtlBuffer after this and before Tsrn_BufferWrite.
    return api::Call(0, [&](TTsrnBase& state) {
        return api::PrepareBufferWrite(state, format) ? api::HostSize(api::WriteToMemory(state, format, 1, {}, {})) : 0;
    });
}

void Tsrn_BufferWrite(int format, double scale, void* buffer, int size) {
    api::Call([&](TTsrnBase& state) {
        const auto room = api::HostBuffer(buffer, size);
        if (room.empty() || !api::PrepareBufferWrite(state, format)) return;
        api::WriteToMemory(state, format, scale, room, state.mtlTarget.buffer);
    });
}

void Tsrn_BufferName(const char* name) {
    api::Call([&](TTsrnBase& state) {
        // A null or empty name keeps the previous one. Folders are dropped, and a long name is
        // cut, not refused.
        if (name && *name) state.bufferBaseName = PathBaseName(name).substr(0, api::kMaxBufferBaseNameLength);
    });
}

void Tsrn_SetMtlBuffer(void* buffer, int size) {
    // Replaces the whole target, including the size left by the last write, so Tsrn_GetMtlSize has
    // to be asked first.
    api::Call([&](TTsrnBase& state) { state.mtlTarget = {api::HostBuffer(buffer, size)}; });
}

int Tsrn_GetMtlSize(void) {
    // Reading the size resets it, so a second call returns 0.
    return api::Call(0, [](TTsrnBase& state) { return api::HostSize(std::exchange(state.mtlTarget.size, 0)); });
}

void Tsrn_WriteDXF_3DAs2D(const char* fileName, double) {
    api::Call([&](TTsrnBase& state) {
        if (!state.model().viewReady || state.model().hasLandscape || TextOrEmpty(fileName).empty()) return;
        state.ShowMessageBox("This function is not available.\nUse function Tsrn_Convert_3D_To_2D() instead.",
                             "TSRN: Write DXF 3D as 2D");
    });
}
