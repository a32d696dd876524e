/*
 * Compares the size of a landscape's mesh with what the chosen output format can hold, and either
 * returns nothing or a message listing the limits and a way to get below them.
 */
#include "terrain/landscape_limits.h"

#include "core/options.h"
#include "core/writer_limits.h"
#include "io/number_format.h"

namespace tsrn {
namespace {

WriterLimit LimitOf(OutputFormat format, const Options& options) {
    switch (format) {
        // DXF is limited only when it is written as a polyface; with separate 3D faces it gets the
        // same empty limit as the formats not listed here.
        case OutputFormat::Dxf: return options.dxf.write3dFaces ? WriterLimit{} : kDxfPolyfaceLimit;
        case OutputFormat::Imagine1:
        case OutputFormat::TurboSilver: return kImagine1Limit;
        case OutputFormat::Imagine2: return kImagine2Limit;
        case OutputFormat::LightWave1: return kLightWave1Limit;
        case OutputFormat::LightWave2:
        case OutputFormat::Modo: return kLightWave2Limit;
        case OutputFormat::VideoScape: return kVideoScapeLimit;
        case OutputFormat::Sculpt: return kSculptLimit;
        case OutputFormat::Studio3dBinary:
        case OutputFormat::Studio3dAscii: return kStudio3dsLimit;
        default: return {};
    }
}

}  // namespace

std::optional<std::string> LandscapeLimitMessage(GridTopology grid, OutputFormat format, const Options& options) {
    const WriterLimit limit = LimitOf(format, options);
    if (limit.Allows(grid.vertexCount(), grid.edgeCount(), grid.triangleCount())) return std::nullopt;
    std::string text = "Landscape is too large to save.";
    if (format == OutputFormat::Dxf) text += "\nLimit for DXF POLYFACE is";
    // A limit of zero gets no line, so the message names only the limits that the format sets.
    if (limit.vertices) text += "\nMaximum Points:  " + FormatIntGrouped(limit.vertices);
    if (limit.edges) text += "\nMaximum Edges: " + FormatIntGrouped(limit.edges);
    if (limit.faces) text += "\nMaximum Faces: " + FormatIntGrouped(limit.faces);
    return text + "\nSelect a larger 'Vertex Interval'.";
}

}  // namespace tsrn
