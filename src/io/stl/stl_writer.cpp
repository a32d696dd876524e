/*
 * Writes the mesh layers of a model as STL solids, in text or binary. Write gathers the faces into
 * mesh lists, opens the file, and has WriteSolid send each layer through one shared SolidWriter.
 * That writer keeps the place and value of the binary facet count between BeginSolid and EndSolid,
 * so facets belong between these two calls and solids cannot be nested. The warnings come last and
 * read the same lists.
 */
#include <algorithm>
#include <array>

#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"
#include "io/stl/stl.h"
#include "processing/mesh_edges.h"
#include "processing/names.h"

namespace tsrn {
namespace {

constexpr ExportNameRules kNameRules{.letterCase = NameCase::Lower};

/// Corners in the file's axes, anticlockwise seen from outside.
using Facet = std::array<Vec3, 3>;

// The cross product of the two edges that leave corner 2. Corners (0,0,0), (1,0,0), (0,1,0) give
// the edges (0,-1,0) and (1,-1,0), and so the normal (0,0,1). A facet without area has length 0
// and is not divided, so its normal stays 0 0 0 instead of becoming NaN.
Vec3 FacetNormal(const Facet& facet) {
    constexpr double kNegligible = 1e-15;
    Vec3 normal = Cross(facet[0] - facet[2], facet[1] - facet[2]);
    if (const double length = Length(normal); length > 0) normal /= length;
    // Applied after scaling, so the limit means the same for tiny and huge facets.
    return {ZeroIfBelow(normal.x, kNegligible), ZeroIfBelow(normal.y, kNegligible), ZeroIfBelow(normal.z, kNegligible)};
}

/// Spells solids and their facets, as text or in binary.
class SolidWriter {
public:
    SolidWriter(TTsrnBase& state, OutputFile& out)
        : out_(out),
          binary_(state.outputFormat == OutputFormat::StlBinary),
          coord_(state.SetCoordFormat()),
          normal_(state.SetNormalFormat()) {}

    void BeginSolid(std::string_view name) {
        if (!binary_) return out_.OpenBlock("solid {}", name);
        out_.WritePadded(name, kStlHeaderSize);
        // The number of facets is unknown until the faces have been walked. A zero holds its place
        // here, and EndSolid overwrites it at this offset. Each binary solid gets a header and
        // count of its own.
        countOffset_ = out_.position();
        facetCount_ = 0;
        out_.Le<std::uint32_t>(facetCount_);
    }

    void WriteFacet(const Facet& facet) {
        if (binary_) {
            WriteBinaryFacet(facet);
        } else {
            WriteTextFacet(facet);
        }
    }

    void EndSolid() {
        if (!binary_) return out_.CloseBlock("endsolid");
        out_.PatchLe<std::uint32_t>(countOffset_, facetCount_);
    }

private:
    // Takes 50 bytes: four triples of 4-byte floats, the normal first, and a 16-bit attribute. The
    // count rises only here, so it matches what was written even when WriteSolid skips faces.
    void WriteBinaryFacet(const Facet& facet) {
        constexpr int kNoAttribute = 0;
        for (const Vec3& v : {FacetNormal(facet), facet[0], facet[1], facet[2]}) out_.Le<float>(v.x, v.y, v.z);
        out_.Le<std::uint16_t>(kNoAttribute);
        ++facetCount_;
    }

    void WriteTextFacet(const Facet& facet) {
        WriteTriple("facet normal ", normal_, FacetNormal(facet));
        // The facet line carries numbers and goes through WriteTriple instead of OpenBlock, so the
        // level is raised and lowered by hand.
        ++out_.level;
        out_.OpenBlock("outer loop");
        for (const Vec3& corner : facet) WriteTriple("vertex ", coord_, corner);
        out_.CloseBlock("endloop");
        out_.PutLine("endfacet");
        --out_.level;
    }

    void WriteTriple(std::string_view keyword, const NumberFormat& number, const Vec3& v) {
        out_.PutLine(keyword, number(v.x), ' ', number(v.y), ' ', number(v.z));
    }

    OutputFile& out_;
    const bool binary_;
    const NumberFormat coord_;
    const NumberFormat normal_;
    std::uint64_t countOffset_ = 0;
    std::uint32_t facetCount_ = 0;
};

void WriteSolid(SolidWriter& writer, const MeshLists& lists, const OutputLayer& layer, std::string_view name) {
    writer.BeginSolid(name);
    lists.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        const auto corner = [&](int k) { return lists.OutputPoint(face.polygon.position(k)); };
        // A face that repeats a corner has no area and is left out. Only indices are compared:
        // distinct vertices at the same position still pass, and get a zero normal.
        if (AreDistinct(face.polygon.face().c)) writer.WriteFacet({corner(0), corner(1), corner(2)});
    });
    writer.EndSolid();
}

bool HasNonPositiveVertex(const TTsrnBase& state, const MeshLists& lists) {
    bool found = false;
    lists.WriteLayerVertexLists([&](const ListedVertex& vertex) {
        // Tested as written to the file, not as stored in the model. Zero counts too: a point (5,
        // 3, 0) is enough.
        const Vec3 point = state.VertexToOutput(vertex.source.position);
        found = found || std::min({point.x, point.y, point.z}) <= 0;
    });
    return found;
}

void WarnOfWhatPrintersRefuse(TTsrnBase& state, const MeshLists& lists) {
    const auto warn = [&](std::string_view text, bool& showAgain) { WARN; };
    Options& options = state.options;
    // The option is tested first, which spares the walk over all vertices when the warning is off.
    if (options.warnStlNotPositive && HasNonPositiveVertex(state, lists)) {
        warn("At least one coordinate is <= 0.0\n"
             "This may cause problems when the object is made in the StereoLithography Apparatus or Printer.",
             options.warnStlNotPositive);
    }
    if (options.warnStlManySolids && lists.layers().size() > 1) {
        warn("More than one object (layer) was written to the file.\nSome programs may NOT be able to read this file.",
             options.warnStlManySolids);
    }
}

}  // namespace

void TRwstl::Write(const std::string& path) {
    // TODO(LandscapeOutput)
    RecordList combined;
    // Stays empty when layers are not combined. That emptiness then decides both which records are
    // listed and whether a solid is named after its layer or after the file.
    if (state().options.combineLayers) combined = BuildCombinedWriteRecords(state(), model().dxfDataList);
    const MeshLists lists(state(), combined.empty() ? model().dxfDataList : combined,
                          {.axes = kStlAxes, .corners = CornerOrder::Reversed, .leaveOut = std::not_fn(&Geometry::IsMesh)});
    // Leaves before the file is opened, so a model without meshes does not touch what is at the
    // path.
    if (lists.layers().empty()) return;

    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    state().ShowStatusText("Writing StereoLithography File");
    // Has to precede the loop below, which reads each layer's exportName.
    MakeUniqueExportNames(model().layers, kNameRules);
    SolidWriter writer(state(), *out);
    lists.ForEachLayer([&](const OutputLayer& layer) {
        WriteSolid(writer, lists, layer, combined.empty() ? layer.layer.exportName : MakeExportName(PathBaseName(path), kNameRules));
    });
    out->Close();
    state().ClearStatusText();
    if (!state().quiet) WarnOfWhatPrintersRefuse(state(), lists);
}

}  // namespace tsrn
