/*
 * Turns a LAS file into one new layer with a single cloud record. Read has ReadLasHeader check the
 * header and cut out the span of whole records, then walks that span while ReadLasPoint adds a
 * vertex and, where the records hold colour, a colour for each. Colours are judged only once the
 * points are in: if they differ they get pens, otherwise the heights supply them.
 */
#include "formats/las/las_engine.h"

#include <algorithm>

#include "core/state.h"
#include "io/byte_reader.h"
#include "io/input_file.h"
#include "io/read_progress.h"
#include "processing/writing/cloud_color_layers.h"

namespace tsrn {
namespace {

// Bytes from the start of the file. Neighbouring fields are read on from the same seek: the format
// offset also leads to the record size and the 32-bit count, the scale offset to the origin
// offsets.
constexpr std::size_t kLasVersionOffset = 24;
constexpr std::size_t kLasPointsOffset = 96;
constexpr std::size_t kLasFormatOffset = 104;
constexpr std::size_t kLasScaleOffset = 131;
constexpr std::size_t kLasLongCountOffset = 247;
constexpr int kLongCountMinorVersion = 4;

constexpr std::size_t kLasPositionSize = 3 * sizeof(std::int32_t);
constexpr std::size_t kLasColorSize = 3 * sizeof(std::uint16_t);
/// Where the records of each point format have their colour; 0 for none. Higher formats are compressed.
constexpr std::size_t kLasColorOffsets[] = {0, 0, 20, 28, 0, 28, 0, 30, 30, 0, 30};
/// Most scanners put a byte into the upper half of a colour word.
constexpr double kFullColorWord = 0xFF00;

constexpr int kLowestLandColor = 5;
constexpr int kHighestLandColor = 243;

// The length of `records` is a multiple of `recordSize`, so the loops that cut off one record at a
// time end exactly at empty.
struct LasPoints {
    ByteSpan records;  ///< As many of those announced as are whole.
    std::size_t recordSize = 0;
    // 0 also when the format has colour but the records are too short to hold it.
    std::size_t colorOffset = 0;
    double fullColor = kFullColorWord;
    std::array<double, 3> scale{};
    std::array<double, 3> offset{};
};

/// Others put it into the lower half.
bool HasByteColors(const LasPoints& points) {
    // One word above 255 settles it. A cloud that is black throughout passes as byte colours,
    // which changes nothing, as 0 stays 0 under either divisor.
    for (ByteSpan rest = points.records; !rest.empty(); rest = rest.subspan(points.recordSize)) {
        ByteReader color(rest.subspan(points.colorOffset), ByteOrder::little);
        if (std::ranges::max(color.Read<std::uint16_t, 3>()) > UINT8_MAX) return false;
    }
    return true;
}

std::optional<LasPoints> ReadLasHeader(ByteReader in) {
    LasPoints points;
    in.Seek(kLasVersionOffset);
    const auto [majorVersion, minorVersion] = in.Read<std::uint8_t, 2>();
    in.Seek(kLasPointsOffset);
    const std::size_t start = in.U32();
    in.Seek(kLasFormatOffset);
    const std::size_t format = in.U8();
    points.recordSize = in.U16();
    std::uint64_t count = in.U32();
    in.Seek(kLasScaleOffset);
    points.scale = in.Read<double, 3>();
    points.offset = in.Read<double, 3>();
    if (minorVersion == kLongCountMinorVersion) {
        in.Seek(kLasLongCountOffset);
        // A long count of 0 leaves the 32-bit one in force.
        if (const auto longCount = in.Read<std::uint64_t>(); longCount != 0) count = longCount;
    }
    in.Seek(start);
    if (in.overran() || majorVersion != 1 || minorVersion > kLongCountMinorVersion) return std::nullopt;
    // The size check also keeps the division below from being by zero.
    if (format >= std::size(kLasColorOffsets) || points.recordSize < kLasPositionSize) return std::nullopt;

    // The count is cut to what the file holds before it is multiplied, so a huge one cannot
    // overflow. With 1000 points of 26 bytes announced and 2610 bytes left, 100 records are taken.
    points.records = in.Bytes(std::min<std::uint64_t>(count, in.remaining() / points.recordSize) * points.recordSize);
    if (kLasColorOffsets[format] + kLasColorSize <= points.recordSize) points.colorOffset = kLasColorOffsets[format];
    // Needs both the records and the colour offset, so it comes last.
    if (points.colorOffset != 0 && HasByteColors(points)) points.fullColor = UINT8_MAX;
    return points;
}

void ReadLasPoint(ByteReader record, const LasPoints& points, Geometry& cloud) {
    const auto coordinate = [&](int axis) {
        return SanitizeDouble(record.I32() * points.scale[axis] + points.offset[axis]);
    };
    // Braces evaluate from left to right, which matters because each call reads the next integer.
    // A raw 12345 with scale 0.01 and offset 500 becomes 623.45.
    cloud.AddVertex({coordinate(0), coordinate(1), coordinate(2)});
    if (points.colorOffset == 0) return;
    record.Seek(points.colorOffset);
    // 0x8000 over 0xFF00 gives the same 0.502 as 128 over 255. A full 0xFFFF comes out just above
    // 1, hence the clamp.
    const auto channel = [&] { return ClampUnit(static_cast<float>(record.U16() / points.fullColor)); };
    cloud.cloudColors.Append({.color = {channel(), channel(), channel()}});
}

// False for a cloud without colours and for one whose points all have the same colour.
bool HasRealColors(const Geometry& cloud) {
    return std::ranges::any_of(cloud.cloudColors,
                               [&](const tag_CLOUD_COLOR& point) { return point.color != cloud.cloudColors[0].color; });
}

/// Spreads the colours of the land over the cloud's heights.
void MakePseudoColors(TTsrnBase& state, Geometry& cloud) {
    state.ShowStatusText("Creating pseudo colors for point cloud.");
    std::array<tag_CLOUD_COLOR, kDemColorCount> colors;
    std::ranges::transform(BuiltInDemColorMap(), colors.begin(),
                           [&](const Rgb8& color) { return SetCloudColorPen(state, ToRgb(color)); });
    HeightRange range{INFINITY, -INFINITY};
    for (const tag_FVECTOR& vertex : cloud.vertices) {
        range = {std::min(range.min, vertex.position.z), std::max(range.max, vertex.position.z)};
    }

    constexpr int kSteps = kHighestLandColor - kLowestLandColor;
    const double span = range.SpanAbove(range.min);
    cloud.cloudColors.Resize(cloud.vertexCount());
    for (int i = 0; i < cloud.vertexCount(); ++i) {
        const double share = (cloud.vertices[i].position.z - range.min) / span;
        // The 238 steps run from entry 5 to entry 243, both included: a share of 0.5 is step 119
        // and takes entry 124.
        cloud.cloudColors[i] = colors[kLowestLandColor + TruncateWithin(share * kSteps, 0, kSteps)];
    }
}

}  // namespace

bool TRwlas::Identify(const InputFile& file) {
    return HasSignature(file.bytes(), "LASF");
}

void TRwlas::Read(const InputFile& file) {
    state().ShowStatusText("Reading LiDAR File");
    const std::optional<LasPoints> points = ReadLasHeader({file.bytes(), ByteOrder::little});
    // Checked before the layer is added, so a rejected file leaves no empty layer behind.
    if (!points || points->records.empty()) return state().RaiseError();

    tag_LAYER_DATA& layer = state().AddLayer("Object", LayerReuse::AlwaysNew);
    layer.material.pen = kDefaultPen;
    layer.hasData = layer.output = true;
    Geometry& cloud = state().AddGeometryRecord(&layer, RecordKind::Cloud);
    ReadProgress progress(state(), file.bytes());
    for (ByteSpan rest = points->records; !rest.empty(); rest = rest.subspan(points->recordSize)) {
        if (!progress.Continue(rest)) return;
        ReadLasPoint({rest.first(points->recordSize), ByteOrder::little}, *points, cloud);
    }
    if (HasRealColors(cloud)) {
        FindCloudDxfPens(state(), cloud);
    } else {
        MakePseudoColors(state(), cloud);
    }
    state().ClearStatusText();
}

void TRwlas::Write(const std::string&) {
    state().ReportFailure("Not currently supported.", "Writing LiDAR file", MessageIcon::Information);
}

}  // namespace tsrn
