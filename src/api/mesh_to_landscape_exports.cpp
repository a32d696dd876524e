/*
 * Lets a host measure the model, try out a sampling grid and then turn the meshes into a
 * landscape. The three calls stand on their own but share one condition on the model's state. The
 * first two zero the caller's arrays before the model is looked at, so a refusal leaves zeros
 * behind. The conversion reports nothing back.
 */
#include <algorithm>

#include "api/call.h"
#include "core/grid_topology.h"
#include "core/numbers.h"
#include "core/text.h"
#include "tsrn/terrain.h"

using namespace tsrn;

namespace {

constexpr int kExtentCount = 9;
constexpr int kGridCountCount = 5;
constexpr int kGridSizeCount = 4;

// One outline record, a view that is not ready or a busy model is enough to refuse all three
// exports.
bool CanSampleMeshes(const tag_OBJECT_DATA& model) {
    return model.IsIdle() && model.viewReady && model.outlineDataList.empty();
}

}  // namespace

int Tsrn_Get_Mesh_To_Landscape_Size(double extents[9]) {
    if (!extents) return 0;
    std::fill_n(extents, kExtentCount, 0);
    return api::Call(0, [&](TTsrnBase& state) {
        if (!CanSampleMeshes(state.model())) return false;
        const auto [min, max] = state.GetMeshToLandscapeSize();
        const Vec3 size = max - min;
        // Grouped by axis as min, max, size: a box from (0, 0, 0) to (10, 20, 5) gives 0, 10, 10,
        // 0, 20, 20, 0, 5, 5.
        std::ranges::copy(std::array{min.x, max.x, size.x, min.y, max.y, size.y, min.z, max.z, size.z}, extents);
        return true;
    });
}

int Tsrn_Calculate_Mesh_To_Landscape(double spacingX, double spacingY, int counts[5], double sizes[4]) {
    // Each array is zeroed on its own, so a null in one still leaves the other with defined
    // contents.
    if (counts) std::fill_n(counts, kGridCountCount, 0);
    if (sizes) std::fill_n(sizes, kGridSizeCount, 0);
    return api::Call(0, [&](TTsrnBase& state) {
        if (!counts || !sizes || !CanSampleMeshes(state.model())) return false;
        const std::optional<SamplingGrid>& grid = state.ComputeMeshToLandscapeGrid(spacingX, spacingY);
        if (!grid) return false;
        const GridTopology mesh{grid->x.count, grid->y.count};
        std::ranges::copy(
            std::array{mesh.columns, mesh.rows, mesh.vertexCount(), mesh.edgeCount(), mesh.triangleCount()}, counts);
        std::ranges::copy(std::array{grid->x.Length(), grid->y.Length(), grid->x.LastStep(), grid->y.LastStep()},
                          sizes);
        return true;
    });
}

void Tsrn_Convert_Mesh_To_Landscape(const char* xyzFileName, double threshold, double baseDepth) {
    api::Call([&](TTsrnBase& state) {
        if (!CanSampleMeshes(state.model())) return;
        // A std::string must not be built from a null pointer, so the file name passes through
        // TextOrEmpty first.
        state.ConvertMeshToLandscape(std::string(TextOrEmpty(xyzFileName)), SanitizeDouble(threshold),
                                     SanitizeDouble(baseDepth));
    });
}
