/*
 * Writes a model as VideoScape text: the signature, the point count, one line per point, then one
 * line per polygon. Points and polygons are walked alike, by kind of element and then by layer,
 * because polygons name points by their place in the file.
 */
#include "core/state.h"
#include "formats/lightwave/object_lists.h"
#include "formats/lightwave/videoscape/videoscape.h"
#include "io/output_file.h"

namespace tsrn::lightwave {
namespace {

constexpr std::array kVideoScapeElements{Element::Face, Element::Line, Element::Loop};

void WriteVertexLines(OutputFile& out, const ObjectLists& lists) {
    constexpr int kDecimals = 4;
    // The total must be known first, since its line stands above the points.
    std::int64_t count = 0;
    for (const ListedLayer& layer : lists.layers()) count += lists.PointCount(layer, kVideoScapeElements);
    out.PutLine(count);

    for (const Element element : kVideoScapeElements) {
        for (const ListedLayer& layer : lists.layers()) {
            lists.WritePoints(layer, element, [&](const Vec3& point) {
                out.PutLine(Fixed(point.x, kDecimals), ' ', Fixed(point.y, kDecimals), ' ', Fixed(point.z, kDecimals));
            });
        }
    }
}

void WritePolygonLines(OutputFile& out, const ObjectLists& lists) {
    // Each call hands the next one its `base`, so corner numbers run on across layers and kinds.
    int base = 0;
    for (const Element element : kVideoScapeElements) {
        for (const ListedLayer& layer : lists.layers()) {
            base = lists.WritePolygons(layer, element, base, [&](std::span<const int> corners, int) {
                // A triangle of points 0, 1 and 2 with colour 7 becomes "3 0 1 2 7".
                out.Put(corners.size());
                for (const int corner : corners) out.Put(' ', corner);
                out.PutLine(' ', layer.layer.material.lightWave.videoScapeColor);
            });
        }
    }
}

}  // namespace

void WriteVideoScapeFile(TTsrnBase& state, const std::string& path) {
    // A failure while the lists are built returns before the output is opened.
    const ObjectLists lists(state, state.model().dxfDataList);
    if (state.Failed()) return;
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    state.ShowStatusText("Writing VideoScape File");
    out->layout.lineEnd = "\n";
    out->PutLine(kVideoScapeSignature);
    WriteVertexLines(*out, lists);
    WritePolygonLines(*out, lists);
    out->Close();
    state.ClearStatusText();
}

}  // namespace tsrn::lightwave
