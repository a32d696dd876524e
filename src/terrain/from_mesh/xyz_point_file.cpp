/*
 * Sends the sampled points straight from the sampler to a file: each one is converted to output
 * coordinates, has its axes put in the chosen order, and is written as text or binary.
 */
#include "terrain/from_mesh/xyz_point_file.h"

#include "core/axes.h"
#include "core/state.h"
#include "io/output_file.h"
#include "terrain/from_mesh/height_sampler.h"

namespace tsrn {
namespace {

void WriteBinaryPoint(OutputFile& out, const XyzOutputOptions& options, const Vec3& point) {
    // Byte order and precision affect binary output only, just as the delimiter and the axis
    // letters affect text only.
    const ByteOrder order = options.bigEndian ? ByteOrder::big : ByteOrder::little;
    if (options.doubles) {
        out.Binary<double>(order, point.x, point.y, point.z);
    } else {
        out.Binary<float>(order, point.x, point.y, point.z);
    }
}

void WriteTextPoint(OutputFile& out, const XyzOutputOptions& options, NumberFormat coord, const Vec3& point) {
    const char gap = options.tabDelimiter ? '\t' : ' ';
    if (options.axisLetters) {
        out.PutLine('X', coord(point.x), gap, 'Y', coord(point.y), gap, 'Z', coord(point.z));
    } else {
        out.PutLine(coord(point.x), gap, coord(point.y), gap, coord(point.z));
    }
}

}  // namespace

void WriteXyzPointFile(TTsrnBase& state, const std::string& path, const HeightSampler& sampled) {
    const std::unique_ptr<OutputFile> out = state.OpenFileForWrite(path);
    // Without a file nothing is written; ConvertMeshToLandscape checks for failure afterwards,
    // before it changes the model.
    if (!out) return;
    state.ShowStatusText("Writing XYZ File");
    const XyzOutputOptions& options = state.options.xyzOutput;
    const NumberFormat coord = state.SetCoordFormat();
    // Points follow the grid from its first row, the one with the lowest y, with the column
    // changing fastest.
    sampled.ForEachPoint([&](int column, int row) {
        const Vec3 point = FromModelAxes(state.VertexToOutput(sampled.Point(column, row)), options.axisOrder);
        if (options.binary) {
            WriteBinaryPoint(*out, options, point);
        } else {
            WriteTextPoint(*out, options, coord, point);
        }
    });
    out->Close();
    state.ClearStatusText();
}

}  // namespace tsrn
