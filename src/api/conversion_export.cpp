// The export that reads, processes and writes in one call.
#include <cstddef>

#include "api/call.h"
#include "api/host_paths.h"
#include "core/scope_guard.h"
#include "tsrn/tsrn.h"

// Hosts fill this struct by its binary layout, so a moved field must stop the build here instead
// of letting a path pointer be read from the wrong bytes.
static_assert(sizeof(TsrnConversion) == 64 && offsetof(TsrnConversion, readFileName) == 8 &&
              offsetof(TsrnConversion, writeFileName) == 48);

namespace tsrn::api {
namespace {

void Place(int placement) {
    switch (placement) {
        case TSRN_PLACE_NONE: break;
        case TSRN_PLACE_MIN_AT_ORIGIN: Tsrn_SetObject_Min000(); break;
        case TSRN_PLACE_ON_GROUND: Tsrn_SetObject_XYNoChange_Z0(); break;
        case TSRN_PLACE_CENTER_XY: Tsrn_SetObject_XYCenter_ZNoChange(); break;
        case TSRN_PLACE_CENTER_XY_ON_GROUND: Tsrn_SetObject_XYCenter_Z0(); break;
        // Any number without a case of its own also centres the model on all three axes.
        default: Tsrn_SetObject_XYZCenter(); break;
    }
}

void ProcessAndWrite(Options& options, const TsrnConversion& job) {
    if (job.mergeMode != 0) {
        const ScopedValue noQuestion(options.askBeforeMerge, false);
        Tsrn_MergeObjects(job.mergeMode);
    }
    Place(job.placement);

    // Keeps the host's setting and puts it back when the function ends, after the write has used
    // it. Without makeQuads the write follows that setting unchanged.
    const ScopedValue writeQuads(options.writeQuads);
    if (job.makeQuads != 0) {
        options.writeQuads = true;
        Tsrn_MakeQuads();
    }
    Tsrn_Write(job.writeFormat, job.writeFileName, job.writeScale);
    if (job.clearAfter != 0) Tsrn_Clear();
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;

int Tsrn_Read_DoStuff_Write(const TsrnConversion* conversion) {
    return api::Call(0, [&](TTsrnBase& state) {
        if (!conversion || conversion->size != sizeof(TsrnConversion)) return false;
        // Both paths are checked before the read, so an unusable write path leaves the present
        // model untouched.
        if (!api::IsUsablePath(conversion->readFileName) || !api::IsUsablePath(conversion->writeFileName)) return false;

        // The host's setting returns on every way out, a failed read included.
        const ScopedValue painting(state.options.view.paintingSuspended, conversion->suspendPainting);
        if (!Tsrn_Read(conversion->readFormat, conversion->readFileName, conversion->readScale)) return false;
        api::ProcessAndWrite(state.options, *conversion);
        return true;
    });
}
