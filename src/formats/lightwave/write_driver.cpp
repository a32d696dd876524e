/*
 * Takes a LightWave or MODO export from the model to the file. Clouds are split by colour, sizes
 * checked, names made unique and lists built, in that order, before the kind picks the LWOB writer
 * or the chunk writer.
 */
#include "formats/lightwave/write_driver.h"

#include "core/export_names.h"
#include "core/state.h"
#include "formats/lightwave/lwo/chunk_writer.h"
#include "formats/lightwave/lwo/lwob.h"
#include "processing/writing/cloud_color_layers.h"
#include "processing/writing/layer_division.h"

namespace tsrn::lightwave {
namespace {

bool CheckCloudSizes(TTsrnBase& state, const WriterLimit& limit) {
    for (const OutputLayer& layer : CollectOutputLayers(state, state.model().dxfDataList)) {
        for (const OutputRecord& cloud : layer.clouds) {
            // A cloud of exactly the limit passes; the first one above it ends the check with a
            // message.
            if (cloud.record.vertexCount() <= limit.vertices) continue;
            state.ShowMessageBox("Point cloud has too many vertices.\n\nFile will not be written.", "Write File",
                                 MessageIcon::Information);
            return false;
        }
    }
    return true;
}

}  // namespace

void WriteLightWaveFile(TTsrnBase& state, const std::string& path, FileKind kind) {
    const WriterLimit& limit = kind == FileKind::Lwo1 ? kLightWave1Limit : kLightWave2Limit;
    // Lives until the file is written, because the chunk writer is given its layers.
    CloudColorLayers colorLayers(state);
    colorLayers.SplitCloudsByColor();
    // The cloud check runs only when the general one has passed.
    if (!CheckWriterLimits(state, {.limit = limit}) || !CheckCloudSizes(state, limit)) return;

    MakeUniqueExportNames(state.model().layers);
    const ObjectLists lists(state, state.model().dxfDataList, MapsOf(kind));
    if (state.Failed()) return;

    kind == FileKind::Lwo1 ? WriteLwob(state, path, lists)
                           : WriteChunks(state, path, kind, lists, colorLayers.layers());
    state.ClearStatusText();
}

}  // namespace tsrn::lightwave
