/*
 * Compares a mesh's vertex, edge and face counts with a writer's limits and reports those that are
 * too large; a count equal to its limit still passes.
 */
#include "io/mesh/item_counts.h"

#include <fmt/format.h>

#include "core/state.h"

namespace tsrn {
namespace {

constexpr std::string_view kWriteCaption = "Write File";

}  // namespace

void RefuseExcess(TTsrnBase& state, const ItemCounts& counts, const WriterLimit& limit, std::string_view heading) {
    const auto check = [&](std::string_view items, std::int64_t count, int most) {
        if (count <= most) return;
        // The item name is used twice: 70000 vertices against a limit of 65535 give "Too Many
        // Points" and, on the next line, "Points = 70000".
        state.ReportFailure(fmt::format("{0}Too Many {1}\n{1} = {2}", heading, items, count), kWriteCaption,
                            MessageIcon::Information);
    };
    check("Points", counts.vertices, limit.vertices);
    check("Edges", counts.edges, limit.edges);
    check("Faces", counts.faces, limit.faces);
}

void RefuseLargeLandscape(TTsrnBase& state, const GridTopology& grid, const WriterLimit& limit) {
    if (!ItemCounts::Of(grid).Exceed(limit)) return;
    state.ReportFailure("DEM is too large.\nFile will be bad", kWriteCaption, MessageIcon::None);
}

}  // namespace tsrn
