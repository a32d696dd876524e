/*
 * Writes a model as one CableMod XML document in which layers, or a single landscape grid, become
 * chassis surfaces built of nodes and triangles. The entry point at the end starts the landscape
 * output where the model has one and hands it to the writer, which goes from the harness down
 * through the surfaces to their nodes and elements. Where a grid is present it takes the place of
 * the mesh lists at every step. Without one, surfaces may be nested after the layer tree, and each
 * is then placed by its centre. The sections for cabling, topology and connectors are written as
 * empty elements.
 */
#include "core/export_names.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/cablemod/cablemod_engine.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

// Indexed by `cableModUnit`, so the order is part of the option's meaning: 0 is "um" and 5 is
// "inch".
constexpr std::string_view kUnitNames[] = {"um", "mm", "cm", "m", "mil", "inch"};

class HarnessWriter {
public:
    // The grid is kept by reference and must outlive the writer. `meshLayerCount_` counts the
    // layers that have at least one mesh and reads `lists_`, so it must stay declared after it.
    HarnessWriter(TTsrnBase& state, const std::optional<LandscapeOutput>& grid)
        : state_(state),
          model_(state.model()),
          lists_(state, model_.dxfDataList, {}),
          grid_(grid),
          meshLayerCount_(std::ranges::count(lists_.layers(), false, [](const auto& l) { return l.meshes.empty(); })) {}

    void Write(const std::string& path) {
        // With neither a grid nor a mesh, this returns before the file is opened, so no empty
        // document is left behind.
        if ((!grid_ && meshLayerCount_ == 0) || state_.Failed()) return;
        out_ = state_.OpenFileForWrite(path);
        if (!out_) return;
        state_.ShowStatusText("Writing CableMod File");
        // Has to be set before the first line goes out, or the start of the document would keep
        // its line breaks.
        if (state_.options.cableModSingleLine) out_->layout = {.lineEnd = "", .indent = ""};
        // `WriteSurface` uses the export name as the ID of a surface, so the names must be unique
        // before any is written.
        MakeUniqueExportNames(model_.layers);

        out_->Line(R"(<?xml version="1.0" encoding="UTF-8"?>)");
        out_->Line("<!--CableMod Version 3.7.7-->");
        out_->OpenBlock("<Harness>");
        WriteLaying();
        out_->Line("<DefaultSettings/>");
        out_->CloseBlock("</Harness>");
        out_->Close();
        state_.ClearStatusText();
    }

private:
    void WriteEmpty(std::initializer_list<std::string_view> elements) {
        for (const std::string_view element : elements) out_->Line("<{}/>", element);
    }

    void WriteLaying() {
        int& unit = state_.options.cableModUnit;
        // The reference makes this correct the stored option too: a value of 9 becomes 5 in the
        // options and is written as "inch".
        unit = std::clamp<int>(unit, 0, std::size(kUnitNames) - 1);
        out_->OpenBlock("<Laying UNITS=\"{}\">", kUnitNames[unit]);
        WriteEmpty({"Materials", "CableLib"});
        out_->OpenBlock("<Shapes3D Name=\"Shapes\">");
        WriteSurfaces();
        out_->CloseBlock("</Shapes3D>");
        out_->OpenBlock("<Topology>");
        WriteEmpty({"Knots", "Segments", "Routes"});
        out_->CloseBlock("</Topology>");
        WriteEmpty({"Cabling", "Interfaces", "Connectors", "Connections", "Fixings", "ObjectGroups"});
        out_->CloseBlock("</Laying>");
    }

    void WriteSurfaces() {
        if (grid_) return WriteSurface(grid_->layer(), {});
        const LayerTree& tree = model_.layerTree;
        // A lone surface needs no groups, so nesting asks for at least two layers with meshes.
        const bool nested = state_.options.writeHierarchyGroups && meshLayerCount_ > 1 && !tree.empty();
        if (nested) WriteSurfaceTree();
        lists_.ForEachLayer([&](const OutputLayer& layer) {
            // After a nested walk only the layers that have no node in the tree are left to write;
            // the others would appear twice.
            if (!layer.meshes.empty() && !(nested && tree.FindLayerTreeNode(layer.layer)))
                WriteSurface(layer.layer, {});
        });
    }

    /// A group only arranges its surfaces: each lies about its own centre, which is given from the model's origin.
    void WriteSurfaceTree() {
        const auto isWritten = [](const LayerTreeNode* node) { return node && node->layer() && node->layer()->output; };
        // The walk below reads the centre of each layer, so they are worked out first.
        state_.CalculateLayerCenters();
        // Copied before the walk, since `outputOrigin` holds a layer's centre while its surface is
        // written. With the origin at x = 2 and a centre at x = 12, the offset is 10.
        const Vec3 origin = model_.outputOrigin;
        bool anyWritten = false;
        int groupCount = 0;
        std::vector<bool> openedGroup;
        model_.layerTree.Walk(
            [&](const LayerTreeNode& node, int) {
                if (isWritten(&node)) {
                    const ScopedValue aboutCenter(model_.outputOrigin, node.layer()->center);
                    WriteSurface(*node.layer(), node.layer()->center - origin);
                    anyWritten = true;
                }
                // Each node pushes one entry on the way in and pops it on the way out, so blocks
                // close in step even where none was opened. A root without a layer pushes false,
                // as nothing is written yet, and its children stay at the top. If its child A is
                // written and has a written first child B, A's surface comes first, then
                // "Shapes_1" opens around B.
                openedGroup.push_back(anyWritten && isWritten(node.firstChild()));
                if (openedGroup.back()) out_->OpenBlock("<Shapes3D Name=\"Shapes_{}\">", ++groupCount);
            },
            [&](const LayerTreeNode&, int) {
                if (openedGroup.back()) out_->CloseBlock("</Shapes3D>");
                openedGroup.pop_back();
            });
    }

    void WriteSurface(const tag_LAYER_DATA& layer, const Vec3& offset) {
        out_->OpenBlock(R"(<Surface ClassName="Chassis" ID="{0}" ImportedFrom="" Name="{0}">)", layer.exportName);
        // The result may be null or have no meshes; the surface is then written without a body.
        // With a grid it is not looked at further.
        const OutputLayer* listed = lists_.Find(layer);
        if (grid_ || (listed && !listed->meshes.empty())) WriteSurfaceBody(listed, offset);
        out_->CloseBlock("</Surface>");
    }

    void WriteSurfaceBody(const OutputLayer* layer, const Vec3& offset) {
        WritePoint(offset * state_.outputScale, "<Location");
        WritePoint({}, "<Rotation");
        WritePoint({}, "<RotationCenter Default=\"true\" ");
        WriteEmpty({"ViewOptions"});
        out_->Enclose("<Definition>", "</Definition>", [&] {
            out_->Enclose("<Nodes>", "</Nodes>", [&] { WriteNodes(layer); });
            out_->Enclose("<SurfaceElements>", "</SurfaceElements>", [&] { WriteElements(layer); });
        });
        WriteEmpty({"Films"});
    }

    void WriteNodes(const OutputLayer* layer) {
        if (grid_) return grid_->WriteLandscapeVertices([&](const GridVertex& v) { WriteNode(v.number, v.position); });
        lists_.WriteVertexList(layer->meshes, [&](const ListedVertex& v) { WriteNode(v.number, v.point); });
    }

    void WriteElements(const OutputLayer* layer) {
        if (grid_) return grid_->WriteLandscapeFaces([&](const GridCell& cell) { WriteGridElement(cell); });
        lists_.WriteFaceList(*layer, {}, [&](const ListedFace& face) {
            WriteElement(face.number, {face.corners[0].vertex, face.corners[1].vertex, face.corners[2].vertex});
        });
    }

    // Cuts the cell from north-west to south-east into two triangles that turn the same way.
    // Doubling the number keeps them distinct: cell 3 gives elements 6 and 7.
    void WriteGridElement(const GridCell& cell) {
        WriteElement(2 * cell.number, {cell.nw.number, cell.se.number, cell.sw.number});
        WriteElement(2 * cell.number + 1, {cell.nw.number, cell.ne.number, cell.se.number});
    }

    // `start` holds the beginning of a tag that is still open, so callers can put attributes of
    // their own before the coordinates that complete it.
    template <class... Start>
    void WritePoint(const Vec3& p, const Start&... start) {
        out_->PutLine(start..., " X=\"", coord_(p.x), "\" Y=\"", coord_(p.y), "\" Z=\"", coord_(p.z), "\"/>");
    }

    void WriteNode(int index, const Vec3& point) { WritePoint(point, "<Node Index=\"", index, '"'); }

    void WriteElement(int index, std::array<int, 3> corners) {
        out_->PutLine("<Ep Index=\"", index, "\">");
        // The level is changed by hand, and the two changes must stay paired or the lines that
        // follow would be indented wrongly.
        ++out_->level;
        for (const int corner : corners) out_->PutLine("<pt RefId=\"", corner, "\"/>");
        --out_->level;
        out_->PutLine("</Ep>");
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    // Initialised from `state_`, so it must be declared after it.
    const NumberFormat coord_ = state_.SetCoordFormat();
    MeshLists lists_;
    const std::optional<LandscapeOutput>& grid_;
    std::ptrdiff_t meshLayerCount_;
    std::unique_ptr<OutputFile> out_;
};

}  // namespace

void TRwcablemod::Write(const std::string& path) {
    // Held here until the writer is done, as that keeps only a reference to it.
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    HarnessWriter(state(), grid).Write(path);
}

}  // namespace tsrn
