/*
 * Joins the rows of a scan into a surface and, for double Z data, closes it into a solid. The
 * samples are first converted and arranged, then one `ScanMesher` splits them into rows, makes
 * neighbouring rows run in opposite directions, fills heights without data and stitches each row
 * to the next. Rows are spans into the samples, and vertices refer back to samples by index, so
 * the sample container must not be resized or reordered once the record is being built.
 */
#include "terrain/scans/scan_mesh.h"

#include <algorithm>
#include <cmath>

#include "core/state.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "terrain/from_mesh/solid_from_surface.h"
#include "terrain/scans/scan_no_data.h"

namespace tsrn {
namespace {

using ScanTriangle = std::array<int, 3>;
using NoDataHandling = XyzImportOptions::NoData;

/// Leaves a mesh with just the edges and the samples of the triangles that were kept.
void CompactMeshRecord(Geometry& mesh) {
    BuildEdgesFromFaces(mesh);
    RemoveUnusedVertices(mesh);
}

class ScanMesher {
public:
    ScanMesher(TTsrnBase& state, ScanSamples& samples, const XyzImportOptions& settings)
        : state_(state),
          samples_(samples),
          settings_(settings),
          doubleZ_(settings.type == XyzImportOptions::Type::DoubleZScan) {}

    void Run(ScanSource source) {
        const std::vector<ScanRow> rows = FindScanRows(samples_);
        // Only a map gets a spacing. For a probe it stays empty, and `Keeps` then rejects no
        // triangle for its width.
        if (source == ScanSource::Map) mapSpacing_ = EstimateScanSpacing(rows);
        // The rows are reordered in place, so the spans stay valid. Filling follows, as it works
        // from neighbours in the final order, and both must precede the copying of positions into
        // the record.
        MakeSerpentine(rows);
        FillNoData();

        const tag_LAYER_DATA* first = state_.model().layers.first();
        tag_DXF_DATA& record = AddPointsRecord(state_, first ? first->name() : state_.options.defaultLayerName,
                                               rows.size() > 1 ? RecordKind::Mesh : RecordKind::Cloud);
        // A vertex's mark leads back to its sample after the clean-up has renumbered it.
        for (std::uint32_t i = 0; i < samples_.size(); ++i) {
            // Vertex `i` is sample `i` at this point, which lets `AddStrip` use sample indices as
            // face corners.
            record.vertices.Append({.mark = i, .position = samples_[i].position});
        }
        if (rows.size() > 1) BuildSurface(rows, record);
        // The underside is taken from unscaled samples, so the heights are scaled only after the
        // solid is closed.
        if (doubleZ_) CloseSolid(record);
        ScaleHeights(record);
    }

private:
    bool DeletesNoData() const {
        return settings_.useNoData && settings_.noDataHandling == NoDataHandling::DeleteTriangles;
    }

    void FillNoData() {
        // When triangles are to be deleted, the NoData heights must stay, because `Keeps`
        // recognises the samples by them.
        if (!settings_.useNoData || DeletesNoData()) return;
        state_.ShowStatusText("Fixing NoData Triangles");
        const bool replaces = settings_.noDataHandling == NoDataHandling::UseReplacement;
        FillNoDataSamples(samples_, settings_.noDataValue,
                          replaces ? std::optional(settings_.noDataReplacement) : std::nullopt);
    }

    void BuildSurface(std::span<const ScanRow> rows, tag_DXF_DATA& record) {
        for (std::size_t row = 0; row + 1 < rows.size(); ++row) {
            // After `MakeSerpentine` the even rows rise in x, so the row's parity gives the
            // direction.
            AddStrip(rows[row], rows[row + 1], row % 2 == 0, record);
            state_.CheckForUserAbort();
            // A surface that was aborted or failed is neither compacted nor cleaned.
            if (state_.Failed()) return;
        }
        CompactMeshRecord(record);
        state_.CleanGeometryRecord(record, {.discardLineEdges = true});
        state_.skipCleanup = true;
    }

    /// Walks back along `lower` and on along `upper`, which begins where that ends, until either is used up. So a row
    /// of one sample is joined to the row before it only.
    void AddStrip(ScanRow lower, ScanRow upper, bool lowerRises, Geometry& mesh) const {
        // Both rows lie one after the other in the samples. Take 0, 1, 2 at x = 0, 1, 2 and 3, 4,
        // 5 at x = 2, 1, 0: the walk starts with `last` 2, `behind` 1 and `ahead` 3, and makes the
        // triangles (1, 3, 2), (1, 4, 3), (0, 4, 1) and (0, 5, 4).
        const int lowerStart = static_cast<int>(lower.data() - samples_.data());
        int ahead = lowerStart + static_cast<int>(lower.size());
        const int upperEnd = ahead + static_cast<int>(upper.size());
        int last = ahead - 1;
        int behind = last - 1;
        while (behind >= lowerStart && ahead < upperEnd) {
            // Swapping two corners with the direction keeps every strip facing the same way.
            const ScanTriangle triangle =
                lowerRises ? ScanTriangle{behind, ahead, last} : ScanTriangle{behind, last, ahead};
            if (Keeps(triangle)) mesh.faces.Append({.c = triangle});
            // The side that has come less far along x moves on, and on a tie the lower one. The
            // sample just passed becomes `last`, so the next triangle shares the edge between
            // `behind` and `ahead`.
            const bool lowerSteps = lowerRises ? X(ahead) <= X(behind) : X(ahead) >= X(behind);
            last = lowerSteps ? behind-- : ahead++;
        }
    }

    bool Keeps(const ScanTriangle& triangle) const {
        const auto hasNoData = [this](int i) { return IsNoDataSample(samples_[i], settings_.noDataValue); };
        const auto hasNoDepth = [this](int i) { return samples_[i].position.z == samples_[i].secondZ; };
        // One corner without data is enough to drop a triangle, but a missing depth counts only
        // when all three corners lack it, so triangles at the rim of the solid stay.
        if (DeletesNoData() && std::ranges::any_of(triangle, hasNoData)) return false;
        if (doubleZ_ && std::ranges::all_of(triangle, hasNoDepth)) return false;
        // Only the width along x is tested: with a spacing of 10, a triangle 19 wide is kept and
        // one 20 wide is dropped.
        const auto [west, east] = std::minmax({X(triangle[0]), X(triangle[1]), X(triangle[2])});
        return !mapSpacing_ || east - west < 2 * *mapSpacing_;
    }

    void CloseSolid(tag_DXF_DATA& record) const {
        BuildSolidFromGrid(state_, record, [&](int index) {
            const tag_FVECTOR& vertex = record.vertices[index];
            return Vec3{vertex.position.x, vertex.position.y, samples_[vertex.mark].secondZ};
        });
    }

    void ScaleHeights(Geometry& mesh) const {
        // A factor near zero is ignored, as it would flatten the mesh. A negative one is applied.
        if (!settings_.scaleZ || std::abs(settings_.scaleFactorZ) <= kLeastZScale) return;
        for (tag_FVECTOR& vertex : mesh.vertices) vertex.position.z *= settings_.scaleFactorZ;
    }

    double X(int sample) const { return samples_[sample].position.x; }

    TTsrnBase& state_;
    ScanSamples& samples_;
    const XyzImportOptions& settings_;
    bool doubleZ_;
    std::optional<double> mapSpacing_;  ///< A triangle twice as wide bridges a gap in the data.
};

}  // namespace

void PointCloudToMesh(TTsrnBase& state, ScanSamples samples, const XyzImportOptions& settings, ScanSource source) {
    if (state.Failed() || samples.empty()) return;
    // Conversion precedes arranging because the row tolerance of 0.0005 is in the units of the
    // coordinates. In degrees of latitude it would be some 55 metres and could merge rows.
    if (source == ScanSource::Map) DegreesToMetres(samples);
    state.ShowStatusText("Converting Point Cloud To 3D Mesh");
    if (const auto fault = ArrangeScanSamples(samples)) {
        return state.ReportFailure(*fault, "Convert XYZ file to 3D", MessageIcon::Information);
    }
    ScanMesher(state, samples, settings).Run(source);
}

tag_DXF_DATA& AddPointsRecord(TTsrnBase& state, std::string_view layerName, RecordKind kind) {
    tag_LAYER_DATA& layer = state.AddLayer(layerName, LayerReuse::ReuseExisting);
    layer.hasData = layer.output = true;
    return state.AddGeometryRecord(&layer, kind);
}

}  // namespace tsrn
