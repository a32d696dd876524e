/*
 * Turns a model's landscape or its meshes into StereoLithography solids, as text or in binary.
 * Both sources go through `WriteFile`, which opens the output and hands a `SolidWriter` to a
 * callback that supplies the geometry. The callback puts its facets between `BeginSolid` and
 * `EndSolid`, since a binary count is only completed by the latter. The writer also gathers facts
 * across all solids, and these decide the warnings after the file is closed.
 */
#include <algorithm>
#include <array>

#include "core/axes.h"
#include "core/export_names.h"
#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/stl/stl.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

constexpr ExportNameRules kNameRules{.letterCase = NameCase::Lower};

/// Corners anticlockwise seen from outside.
using Facet = std::array<Vec3, 3>;

// A facet without area has a cross product of length 0, which is left undivided and gives the
// normal 0 0 0. For the corners (0,0,0), (1,0,0), (0,1,0) the differences are (0,-1,0) and
// (1,-1,0), and the result is (0,0,1), towards whoever sees them anticlockwise.
Vec3 FacetNormal(const Facet& facet) {
    constexpr double kNegligible = 1e-15;
    Vec3 normal = CrossProduct(facet[0] - facet[2], facet[1] - facet[2]);
    if (const double length = VectorLength(normal); length > 0) normal /= length;
    return {ZeroIfBelow(normal.x, kNegligible), ZeroIfBelow(normal.y, kNegligible), ZeroIfBelow(normal.z, kNegligible)};
}

/// Spells solids and their facets, as text or in binary, and notes what some printers refuse.
class SolidWriter {
public:
    SolidWriter(TTsrnBase& state, OutputFile& out)
        : out_(out),
          binary_(state.outputFormat == OutputFormat::StlBinary),
          coord_(state.SetCoordFormat()),
          normal_(state.SetNormalFormat()) {}

    int solidCount() const { return solidCount_; }
    bool allPositive() const { return allPositive_; }

    void BeginSolid(std::string_view name) {
        ++solidCount_;
        if (!binary_) return out_.OpenBlock("solid {}", name);
        // Many programs take a file that begins with this word for text.
        const bool looksLikeText = name.starts_with("solid");
        // The bool serves as the number of spaces, so "solid_a" becomes " solid_a" and other names
        // stay as they are.
        out_.WritePadded(std::string(looksLikeText, ' ').append(name), kStlHeaderSize);
        // The number of facets is not known yet. A zero holds its place, and its position is kept
        // so that `EndSolid` can overwrite it.
        countOffset_ = out_.position();
        facetCount_ = 0;
        out_.Le<std::uint32_t>(facetCount_);
    }

    /// The corners are output positions that still have Z up.
    void WriteFacet(Facet facet) {
        // The test must come before the change of axes, which overwrites the corner. A coordinate
        // of exactly 0 already counts as not positive. The normal is worked out later from the
        // changed corners, so it is in the file's axes as well.
        for (Vec3& corner : facet) {
            if (std::min({corner.x, corner.y, corner.z}) <= 0) allPositive_ = false;
            corner = FromModelAxes(corner, kStlAxes);
        }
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
    void WriteBinaryFacet(const Facet& facet) {
        constexpr int kNoAttribute = 0;
        // Twelve floats and the attribute take 50 bytes, so a solid of 12 facets takes 80 + 4 +
        // 600 = 684.
        for (const Vec3& v : {FacetNormal(facet), facet[0], facet[1], facet[2]}) out_.Le<float>(v.x, v.y, v.z);
        out_.Le<std::uint16_t>(kNoAttribute);
        ++facetCount_;
    }

    void WriteTextFacet(const Facet& facet) {
        WriteTriple("facet normal ", normal_, FacetNormal(facet));
        // `WriteTriple` puts a plain line and opens no block, so the level is raised by hand to
        // match the closing "endfacet".
        ++out_.level;
        out_.OpenBlock("outer loop");
        for (const Vec3& corner : facet) WriteTriple("vertex ", coord_, corner);
        out_.CloseBlock("endloop");
        out_.CloseBlock("endfacet");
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
    int solidCount_ = 0;
    // Once false it stays so for the rest of the file, whichever solid the corner was in.
    bool allPositive_ = true;
};

void WarnOfWhatPrintersRefuse(TTsrnBase& state, const SolidWriter& written) {
    // The option decides whether the message appears, and its address goes to the dialog, which
    // can therefore change it.
    const auto warn = [&](std::string_view text, bool& wanted) {
        if (wanted) state.RunMsgBoxDialog(text, "Write STL File", MessageButtons::Ok, &wanted);
    };
    if (!written.allPositive()) {
        warn(
            "At least one coordinate is <= 0.0\n"
            "This may cause problems when the object is made in the StereoLithography Apparatus or Printer.",
            state.options.warnStlNotPositive);
    }
    if (written.solidCount() > 1) {
        warn("More than one object (layer) was written to the file.\nSome programs may NOT be able to read this file.",
             state.options.warnStlManySolids);
    }
}

void WriteFile(TTsrnBase& state, const std::string& path, const std::function<void(SolidWriter&)>& writeSolids) {
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    state.ShowStatusText("Writing StereoLithography File");
    // This must precede the callback, which reads the export names as it begins each solid.
    MakeUniqueExportNames(state.model().layers, kNameRules);
    SolidWriter writer(state, *out);
    writeSolids(writer);
    out->Close();
    state.ClearStatusText();
    if (!state.quiet) WarnOfWhatPrintersRefuse(state, writer);
}

void WriteLandscapeSolid(SolidWriter& writer, const LandscapeOutput& grid) {
    writer.BeginSolid(grid.layer().exportName);
    grid.WriteLandscapeFaces([&](const GridCell& cell) {
        // The cell is split from north-west to south-east, and both halves run anticlockwise seen
        // from above.
        writer.WriteFacet({cell.nw.position, cell.sw.position, cell.se.position});
        writer.WriteFacet({cell.nw.position, cell.se.position, cell.ne.position});
    });
    writer.EndSolid();
}

void WriteLayerSolid(SolidWriter& writer, const MeshLists& lists, const OutputLayer& layer, std::string_view name) {
    writer.BeginSolid(name);
    lists.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        const auto corner = [&](int k) { return lists.OutputPoint(face.polygon.position(k)); };
        // Compares vertex indices, not positions: a face 4, 4, 7 is dropped, while separate
        // vertices at one place still pass.
        if (AreDistinct(face.polygon.face().c)) writer.WriteFacet({corner(0), corner(1), corner(2)});
    });
    writer.EndSolid();
}

/// The layers as one solid, when the host asks for that. Of a wall that they hold from both sides, one side is left;
/// and as that may be its back, the solid is then made to face outward.
RecordList CombineIntoSolid(TTsrnBase& state) {
    RecordList combined = CombineIfAsked(state);
    if (combined.empty()) return combined;
    // Faces of the layers less those of the combined record. Two boxes of 12 faces that share a
    // wall of two give 24 - 22 = 2, so the normals are aligned; at 0 the faces keep their
    // orientation.
    int repeated = -combined.first()->faceCount();
    for (const tag_LAYER_DATA* layer : FindMeshLayers(state)) repeated += layer->counts.faces;
    if (repeated > 0) AlignSurfaceNormals(*combined.first(), OpenPatches::AsSolid);
    return combined;
}

/// Without faces there is no file.
void WriteMeshes(TTsrnBase& state, const std::string& path) {
    RecordList& records = state.model().dxfDataList;
    RecordList combined = CombineIntoSolid(state);
    const MeshLists lists(state, combined.empty() ? records : combined,
                          {.corners = CornerOrder::Reversed, .leaveOut = std::not_fn(&Geometry::IsMesh)});
    // Leaving before `WriteFile` means that the path is not even opened.
    if (lists.layers().empty()) return;

    const std::string wholeName = MakeExportName(PathBaseName(path), kNameRules);
    WriteFile(state, path, [&](SolidWriter& writer) {
        lists.ForEachLayer([&](const OutputLayer& layer) {
            WriteLayerSolid(writer, lists, layer, combined.empty() ? layer.layer.exportName : wholeName);
        });
    });
}

}  // namespace

void TRwstl::Write(const std::string& path) {
    if (!model().hasLandscape) {
        WriteMeshes(state(), path);
    } else if (const auto grid = state().BeginLandscapeOutput()) {
        WriteFile(state(), path, [&](SolidWriter& writer) { WriteLandscapeSolid(writer, *grid); });
    }
}

}  // namespace tsrn
