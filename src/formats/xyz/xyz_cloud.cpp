/*
 * Reads a stream of XYZ points into clouds without building faces, turning each point to the
 * model's axes. ReadXyzNoMesh either hands over to ReadCloudsById, which keeps a cloud per ID, or
 * fills one cloud, with a color per point if asked. In both loops Extra must follow each Point,
 * since a point's extra values come right after its coordinates.
 */
#include "formats/xyz/xyz_cloud.h"

#include <tsl/robin_map.h>

#include "core/axes.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "processing/writing/cloud_color_layers.h"
#include "terrain/scans/scan_mesh.h"

namespace tsrn {
namespace {

Rgb ReadPointColor(WordScanner words, bool integers) {
    const float full = integers ? kMaxColorByte : 1;
    const auto channel = [&] {
        const std::string_view number = WithoutLetter(words.Word(), "rgb");
        return ClampUnit(DoubleToFloat(TextWithCommaToDouble(number)) / full);
    };
    // Braces evaluate left to right, so the three calls take red, green and blue in the order of
    // the words.
    return {channel(), channel(), channel()};
}

void ReadCloudsById(TTsrnBase& state, XyzValues& values, AxisOrder axes) {
    tsl::robin_map<std::string_view, Geometry*, NoCaseHash, NoCaseEqual> clouds;
    while (const std::optional<Vec3> point = values.Point()) {
        const std::string_view id = values.Extra(1).rest();
        // A new ID yields a null pointer here, filled in below through the reference. IDs that
        // differ only in case share a cloud.
        Geometry*& cloud = clouds[id];
        if (!cloud) {
            tag_LAYER_DATA& layer = state.AddLayer(id.empty() ? state.options.defaultLayerName : id, OriginOf(id));
            layer.hasData = layer.output = true;
            cloud = &state.AddGeometryRecord(&layer, RecordKind::Cloud);
        }
        cloud->AddVertex(ToModelAxes(*point, axes));
    }
}

}  // namespace

void ReadXyzNoMesh(TTsrnBase& state, XyzValues& values, const XyzImportOptions& xyz) {
    using Extra = XyzImportOptions::Extra;
    const Extra extra = xyz.binary ? Extra::None : xyz.extraValues;
    if (extra == Extra::Id && xyz.idAsLayerName) return ReadCloudsById(state, values, xyz.axisOrder);

    constexpr int kChannels = 3;
    // The last comparison counts as 1 for an unused ID, which must still be consumed, and 0 for
    // None.
    const int extraCount = extra == Extra::Rgb ? kChannels : extra == Extra::Skip ? xyz.skipCount : extra == Extra::Id;
    Geometry& cloud = AddPointsRecord(state, state.options.defaultLayerName, RecordKind::Cloud);
    while (const std::optional<Vec3> point = values.Point()) {
        cloud.AddVertex(ToModelAxes(*point, xyz.axisOrder));
        const WordScanner words = values.Extra(extraCount);
        if (extra == Extra::Rgb) cloud.cloudColors.Append({ReadPointColor(words, xyz.rgbIntegers)});
    }
    if (!state.Failed()) FindCloudDxfPens(state, cloud);
}

}  // namespace tsrn
