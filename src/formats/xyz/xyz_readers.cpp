/*
 * Reads files of points into a grid mesh, a meshed scan or a cloud without a mesh. `ReadXyz` first
 * settles the options, from the file's header, the host, the user or the header of an earlier
 * file, and with them the span of data; then it wraps both in `XyzValues` and passes that on by
 * input format and type. The options kept in `state.options` outlive a file and so affect the next
 * one. `ReadGeoGratis` uses fixed settings but shares the scan path.
 */
#include "formats/xyz/xyz_readers.h"

#include "core/state.h"
#include "formats/xyz/xyz_clip.h"
#include "formats/xyz/xyz_cloud.h"
#include "formats/xyz/xyz_dialog.h"
#include "formats/xyz/xyz_grid.h"
#include "formats/xyz/xyz_header.h"
#include "formats/xyz/xyz_values.h"
#include "io/input_file.h"
#include "terrain/scans/scan_mesh.h"

namespace tsrn {
namespace {

/// A point that lacks values is dropped.
ScanSamples ReadScanSamples(XyzValues& values, const XyzImportOptions& xyz) {
    const bool doubleZ = xyz.type == XyzImportOptions::Type::DoubleZScan;
    const bool skips = !doubleZ && !xyz.binary && xyz.extraValues == XyzImportOptions::Extra::Skip;
    ScanSamples samples;
    while (const std::optional<Vec3> point = values.Point()) {
        const ScanSample sample{*point, doubleZ ? values.Number() : 0};
        // Needed even with a count of 0: it settles whether this point has its line to itself,
        // which the next `Point()` relies on.
        if (!doubleZ) values.Extra(skips ? xyz.skipCount : 0);
        // `Point()` clears `overran()` when it starts on a point, so a short one is left out
        // without ending the loop.
        if (!values.overran()) samples.push_back(sample);
    }
    return samples;
}

// For input without a mesh a header does not count, and the options come from the host or the
// dialog.
bool DescribesItself(const TTsrnBase& state, const InputFile& file) {
    return state.inputFormat != InputFormat::XyzNoMesh && HasXyzHeader(file.text());
}

/// A grid without a size cannot be read, so a host that leaves it at that counts on the header of the file before.
bool FollowsEarlierHeader(const TTsrnBase& state, const XyzImportOptions& xyz) {
    const bool lacksSize = xyz.type == XyzImportOptions::Type::Mesh && xyz.rows == 0 && xyz.columns == 0;
    const bool readsOneGrid = state.inputFormat != InputFormat::XyzNoMesh && state.multiReadFile.count == 0;
    return state.options.xyzHeader && xyz.setByHost && lacksSize && readsOneGrid;
}

/// The point data, once `xyz` describes them; nothing when they cannot be told.
std::optional<ByteSpan> SettleXyzOptions(TTsrnBase& state, const InputFile& file, XyzImportOptions& xyz) {
    if (DescribesItself(state, file)) {
        const std::optional<ByteSpan> data = ReadXyzHeader(file.text(), xyz);
        // Kept for a later file that `FollowsEarlierHeader` accepts.
        state.options.xyzHeader = xyz;
        return data;
    }
    if (FollowsEarlierHeader(state, xyz)) {
        xyz = *state.options.xyzHeader;
    } else {
        // A file that neither has a header nor follows one forgets the earlier one, so a header
        // serves only an unbroken run of files after it.
        state.options.xyzHeader.reset();
    }
    if (xyz.readClip && xyz.type == XyzImportOptions::Type::Mesh) ClampXyzClipRange(xyz);
    if (xyz.binary) return file.bytes();
    // The delimiters come first, since finding the first point depends on them: in "12,5;8,25;3"
    // the default ones lose the comma, which leaves three numbers rather than five.
    xyz.delimiters = DelimitersOf(file.text(), xyz);
    return AsBytes(WithoutHeading(file.text(), xyz.delimiters));
}

/// Lets the user settle what the file holds. False when the user wants none of it.
bool AskForXyzOptions(TTsrnBase& state, const InputFile& file, XyzImportOptions& xyz) {
    // `SuggestExtraValues` writes to `xyz`, so it stands last and runs only for text whose extra
    // values are not set yet.
    const bool suggests = state.inputFormat == InputFormat::XyzNoMesh && !xyz.binary &&
                          xyz.extraValues == XyzImportOptions::Extra::None && SuggestExtraValues(file.text(), xyz);
    const auto suggestion = std::pair(xyz.extraValues, xyz.skipCount);
    if (!RunXyzDialog(state, file, xyz)) return false;

    // The answers are kept for the next file, but what was only suggested goes for this one alone.
    XyzImportOptions answers = xyz;
    XyzImportOptions& own = state.options.xyzImport;
    // If three values to skip were suggested and the user leaves that alone, the stored options
    // keep their former extras while `xyz` still skips three. If the user changes it to two, that
    // is stored.
    if (suggests && suggestion == std::pair(xyz.extraValues, xyz.skipCount)) {
        answers.extraValues = own.extraValues;
        answers.rgbIntegers = own.rgbIntegers;
        answers.skipCount = own.skipCount;
    }
    own = std::move(answers);
    return true;
}

}  // namespace

bool IdentifyXyz(TTsrnBase&, const InputFile& file) {
    return HasXyzHeader(file.text());
}

void ReadXyz(TTsrnBase& state, const InputFile& file) {
    state.model().dxfMode = DxfMode::None;
    // A copy, so that what a header or a suggestion changes does not reach the stored options by
    // itself.
    XyzImportOptions xyz = state.options.xyzImport;
    const bool asks = !DescribesItself(state, file) && !xyz.setByHost;
    if (asks && !AskForXyzOptions(state, file, xyz)) return state.RaiseError();
    const std::optional<ByteSpan> data = SettleXyzOptions(state, file, xyz);
    if (!data) return state.RaiseError();
    // Comes after settling, which may replace the delimiters with those of a header.
    if (!xyz.binary && xyz.delimiters.find(' ') == std::string::npos) xyz.delimiters += ' ';

    if (state.inputFormat == InputFormat::XyzNoMesh) {
        state.ShowStatusText("Reading XYZ (No Mesh) File");
        XyzValues values(state, file, *data, xyz);
        return ReadXyzNoMesh(state, values, xyz);
    }
    state.ShowStatusText("Reading XYZ File");
    XyzValues values(state, file, *data, xyz);
    if (xyz.type == XyzImportOptions::Type::Mesh) return ReadXyzGrid(state, values, xyz);
    // The grid reader has returned by now; a scan is meshed as x, y, z whatever axis order the
    // options name.
    xyz.axisOrder = AxisOrder::Xyz;
    if (xyz.type == XyzImportOptions::Type::DoubleZScan) xyz.useNoData = false;
    PointCloudToMesh(state, ReadScanSamples(values, xyz), xyz);
}

bool IdentifyCsv(TTsrnBase&, const InputFile& file) {
    return StartsWithColumnTitles(file.text());
}

void ReadGeoGratis(TTsrnBase& state, const InputFile& file) {
    state.ShowStatusText("Reading GeoGratis Canada CSV File");
    const XyzImportOptions settings{.type = XyzImportOptions::Type::ProbeScan,
                                    .useNoData = true,
                                    .noDataHandling = XyzImportOptions::NoData::UseMinimumZ,
                                    .delimiters = state.options.xyzImport.delimiters + ',',
                                    .noDataValue = kNoDataHeight};
    // The title line goes as heading: "X" without its axis letter is empty and thus no number, so
    // the line does not start with a point.
    XyzValues values(state, file, AsBytes(WithoutHeading(file.text(), settings.delimiters)), settings);
    PointCloudToMesh(state, ReadScanSamples(values, settings), settings, ScanSource::Map);
}

}  // namespace tsrn
