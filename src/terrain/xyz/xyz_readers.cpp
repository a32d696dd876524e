/*
 * Turns XYZ points, as text or bytes, into a grid, a scan mesh or loose points. ReadXyz first
 * settles the options, which come from a header in the text, from the host or from the dialog, and
 * only then builds the XyzValues that its readers draw numbers from. The options in the state are
 * shared by these steps and change during a read, so the order in which they are copied, replaced
 * and put back matters. ReadGeoGratis goes the same way for scans, but with settings of its own.
 */
#include "terrain/xyz/xyz_readers.h"

#include "core/scope_guard.h"
#include "core/state.h"
#include "io/input_file.h"
#include "terrain/scans/scan_mesh.h"
#include "terrain/xyz/xyz_cloud.h"
#include "terrain/xyz/xyz_dialog.h"
#include "terrain/xyz/xyz_grid.h"
#include "terrain/xyz/xyz_header.h"
#include "terrain/xyz/xyz_values.h"
#include "terrain/xyz_clip.h"

namespace tsrn {
namespace {

/// A last point that lacks values is dropped.
ScanSamples ReadScanSamples(XyzValues& values, const XyzImportOptions& xyz) {
    const bool doubleZ = xyz.type == XyzImportOptions::Type::DoubleZScan;
    // Only text has values skipped. A double Z scan takes its fourth value as the second height
    // instead.
    const bool skips = !doubleZ && !xyz.binary && xyz.extraValues == XyzImportOptions::Extra::Skip;
    ScanSamples samples;
    while (!values.atEnd()) {
        // The braces fix the order of evaluation, so x, y and z are taken before the second
        // height. Of ten values in a double Z scan, eight make two samples and the last two set
        // the overrun.
        const ScanSample sample{values.Point(), doubleZ ? values.Number() : 0};
        if (skips) values.Skip(xyz.skipCount);
        if (!values.overran()) samples.push_back(sample);
    }
    return samples;
}

bool DescribesItself(const TTsrnBase& state, const InputFile& file) {
    return state.inputFormat != InputFormat::XyzNoMesh && HasXyzHeader(file.text());
}

/// A grid without a size cannot be read, so a host that leaves it at that counts on the header of the file before.
bool FollowsEarlierHeader(const TTsrnBase& state) {
    const XyzImportOptions& xyz = state.options.xyzImport;
    // Both counts must be 0. A host that sets only one of them is taken at its word.
    const bool lacksSize = xyz.type == XyzImportOptions::Type::Mesh && xyz.rows == 0 && xyz.columns == 0;
    const bool readsOneGrid = state.inputFormat != InputFormat::XyzNoMesh && state.multiReadFile.count == 0;
    return state.options.xyzHeader && xyz.setByHost && lacksSize && readsOneGrid;
}

/// The point data, once the options describe them; nothing when they cannot be told.
std::optional<ByteSpan> SettleXyzOptions(TTsrnBase& state, const InputFile& file) {
    XyzImportOptions& xyz = state.options.xyzImport;
    if (DescribesItself(state, file)) {
        const std::optional<ByteSpan> data = ReadXyzHeader(file.text(), xyz);
        // Kept for a later file that FollowsEarlierHeader accepts.
        state.options.xyzHeader = xyz;
        return data;
    }
    if (FollowsEarlierHeader(state)) {
        xyz = *state.options.xyzHeader;
    } else {
        // A file that neither has a header nor relies on one ends the memory, so a header never
        // reaches past it.
        state.options.xyzHeader.reset();
    }
    // Only a grid has the rows and columns to clamp against. With 10 rows, a range of 5 to 3
    // becomes 1 to 3.
    if (xyz.readClip && xyz.type == XyzImportOptions::Type::Mesh) ClampXyzClipRange(xyz);
    return xyz.binary ? file.bytes() : AsBytes(WithoutColumnTitles(file.text()));
}

}  // namespace

bool IdentifyXyz(TTsrnBase&, const InputFile& file) {
    return HasXyzHeader(file.text());
}

void ReadXyz(TTsrnBase& state, const InputFile& file) {
    state.model().dxfMode = DxfMode::None;
    XyzImportOptions& xyz = state.options.xyzImport;
    const bool asks = !DescribesItself(state, file) && !xyz.setByHost;
    // Taken before SuggestExtraValues writes to the options, so that cancelling the dialog also
    // undoes the suggestion.
    const XyzImportOptions before = xyz;
    const bool suggests = asks && state.inputFormat == InputFormat::XyzNoMesh && !xyz.binary &&
                          xyz.extraValues == XyzImportOptions::Extra::None && SuggestExtraValues(file.text(), xyz);
    const XyzImportOptions proposed = xyz;
    if (asks && !RunXyzDialog(state, file)) {
        xyz = before;
        return state.RaiseError();
    }

    // The user's answers are kept for the next file, and apart from what this one says of itself.
    const XyzImportOptions answers = xyz;
    // A suggestion the user left alone belongs to this file only. If 2 skipped values were
    // proposed and accepted, this read skips 2, but the next file starts from no extra values
    // again. A count changed to 4 is kept.
    if (suggests && xyz.extraValues == proposed.extraValues && xyz.skipCount == proposed.skipCount) {
        xyz.extraValues = before.extraValues;
        xyz.rgbIntegers = before.rgbIntegers;
        xyz.skipCount = before.skipCount;
    }
    // Must come before SettleXyzOptions and the changes below, which then last only for this read.
    const ScopedValue keepOptions(xyz, answers);
    const std::optional<ByteSpan> data = SettleXyzOptions(state, file);
    if (!data) return state.RaiseError();
    if (!xyz.binary && xyz.delimiters.find(' ') == std::string::npos) xyz.delimiters += ' ';

    if (state.inputFormat == InputFormat::XyzNoMesh) {
        state.ShowStatusText("Reading XYZ (No Mesh) File");
        XyzValues values(state, file, *data, xyz);
        return ReadXyzNoMesh(state, values, xyz);
    }
    state.ShowStatusText("Reading XYZ File");
    XyzValues values(state, file, *data, xyz);
    // The grid reader returns here, so the changes below touch scans only.
    if (xyz.type == XyzImportOptions::Type::Mesh) return ReadXyzGrid(state, values, xyz);
    xyz.axisOrder = AxisOrder::Xyz;
    if (xyz.type == XyzImportOptions::Type::DoubleZScan) xyz.useNoData = false;
    PointCloudToMesh(state, ReadScanSamples(values, xyz), xyz);
}

bool IdentifyCsv(TTsrnBase&, const InputFile& file) {
    return StartsWithColumnTitles(file.text());
}

void ReadGeoGratis(TTsrnBase& state, const InputFile& file) {
    state.ShowStatusText("Reading GeoGratis Canada CSV File");
    // Apart from the delimiters, nothing is taken from the stored options, and no dialog is shown.
    const XyzImportOptions settings{.type = XyzImportOptions::Type::ProbeScan,
                                    .useNoData = true,
                                    .noDataHandling = XyzImportOptions::NoData::UseMinimumZ,
                                    .delimiters = state.options.xyzImport.delimiters + ',',
                                    .noDataValue = kNoDataHeight};
    XyzValues values(state, file, AsBytes(WithoutColumnTitles(file.text())), settings);
    PointCloudToMesh(state, ReadScanSamples(values, settings), settings, ScanSource::Map);
}

}  // namespace tsrn
