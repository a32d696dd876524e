// The exports that read a model, and the one that empties it.
#include <algorithm>
#include <cstring>
#include <exception>

#include "api/call.h"
#include "api/host_paths.h"
#include "core/layer_names.h"
#include "core/scope_guard.h"
#include "core/text.h"
#include "io/input_file.h"
#include "io/multi_file_read.h"
#include "tsrn/tsrn.h"

namespace tsrn::api {
namespace {

bool HoldsGeometry(const TTsrnBase& state) {
    return !state.model().dxfDataList.empty();
}

bool PrepareApiRead(TTsrnBase& state, int format, double scale) {
    state.ClearWork();
    state.options.inert.clearedByRead = 0;
    state.readScale = scale;
    if (!state.SelectReadFormat(format)) return false;
    state.options.mouse.mode = MouseOptions::Mode::Normal;
    return true;
}

/// Runs `read` on the emptied model, without messages or redraws. True when the model holds geometry afterwards.
template <class Read>
bool RunApiRead(TTsrnBase& state, int format, double scale, Read read) {
    const ScopedValue quiet(state.quiet, true);
    const ScopedValue batch(state.batch, true);
    if (!PrepareApiRead(state, format, scale)) return false;
    try {
        read();
    } catch (const std::exception&) {
        state.ClearObject();
    }
    return HoldsGeometry(state);
}

/// The interface knows neither blocks nor a pen for each record: it shows one record of each kind to a layer.
void FlattenForHost(TTsrnBase& state) {
    bool changed = !state.model().dxfBlocks.empty();
    state.model().dxfBlocks.clear();
    for (tag_DXF_DATA& record : state.model().dxfDataList) changed |= std::exchange(record.pen, 0) != 0;
    if (changed) state.MergeEntitiesOnEachLayer({.includeHidden = true});
}

bool ReadFileByApiId(TTsrnBase& state, int format, const std::string& path, double scale) {
    return RunApiRead(state, format, scale, [&] {
        if (!state.ReadFile(path)) return;
        FlattenForHost(state);
        state.CalculateExtents();
        state.ResetSoftView();
        state.SetUpSoftView();
        if (state.Failed()) state.ClearObject();
    });
}

std::string_view PictureExtension(ByteSpan bytes) {
    constexpr std::size_t kFormTypeOffset = 8;
    constexpr std::size_t kJfifOffset = 6;
    if (HasSignature(bytes, "BM")) return ".bmp";
    if (HasSignature(bytes, "FORM") && HasSignature(bytes, "ILBM", kFormTypeOffset)) return ".iff";
    return HasSignature(bytes, "JFIF", kJfifOffset) ? ".jpg" : ".bmp";
}

std::string MakeBufferReadName(ReaderKind kind, ByteSpan bytes) {
    const bool picture = kind == ReaderKind::Iff || kind == ReaderKind::Bmp;
    return std::string("bufferread").append(picture ? PictureExtension(bytes) : ReadExtension(kind));
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;

int Tsrn_Read(int format, const char* fileName, double scale) {
    return api::Call(0, [&](TTsrnBase& state) {
        return api::IsUsablePath(fileName) && api::ReadFileByApiId(state, format, fileName, scale);
    });
}

int Tsrn_BufferRead(int format, double scale, const void* buffer, int size) {
    return api::Call(0, [&](TTsrnBase& state) {
        if (!buffer || size < 1 || !state.SelectReadFormat(format)) return false;
        const ByteSpan bytes(static_cast<const std::uint8_t*>(buffer), static_cast<std::size_t>(size));
        const InputFile source(api::MakeBufferReadName(state.readerKind, bytes), bytes);
        const ScopedValue fromMemory(state.memorySource, &source);
        return api::ReadFileByApiId(state, format, source.path(), scale);
    });
}

int Tsrn_Multi_Read(int format, int count, int maxLength, char** fileNames, double scale) {
    return api::Call(0, [&](TTsrnBase& state) {
        if (count < 1 || maxLength < 1 || !fileNames) return false;
        std::vector<std::string> paths;
        for (const char* name : std::span(fileNames, static_cast<std::size_t>(count))) {
            if (!name) continue;
            std::string path(name, strnlen(name, static_cast<std::size_t>(maxLength)));
            if (api::IsUsablePath(path.c_str())) paths.push_back(std::move(path));
        }
        return api::RunApiRead(state, format, scale, [&] { ReadFileList(state, paths); });
    });
}

int Tsrn_Read_And_Add(int, int, double, int) {
    api::Call([](TTsrnBase& state) { state.ShowMessageBox("Under Construction", "TSRN", MessageIcon::Information); });
    return 0;
}

void Tsrn_Clear(void) {
    api::Call<api::Series::GoesOn>(false, [](TTsrnBase& state) {
        state.ResetCurrentObject();
        return true;
    });
}

int Tsrn_CheckName(char* name) {
    return api::Call(0, [&](TTsrnBase&) {
        if (!name || !*name) return false;
        return SafeStrCopy(name, kMaxLayerNameLength + 1, SanitizeName({name, strnlen(name, kMaxLayerNameLength)}));
    });
}
