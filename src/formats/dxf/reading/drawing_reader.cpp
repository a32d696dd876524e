/*
 * Turns the text of a drawing into the model held by the state. ReadDrawing lets ReadSections hand
 * each section to its reader in the order of the file; one GroupReader and one EntitySections
 * serve them all, so layers and blocks met earlier are at hand when ENTITIES refers to them. The
 * result is then finished either as a point cloud or as layered geometry. Failures are recorded in
 * the state, which is checked before the model is finished.
 */
#include "formats/dxf/reading/drawing_reader.h"

#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/dxf/reading/entity_section.h"
#include "formats/dxf/reading/pen_split.h"
#include "formats/dxf/reading/table_reader.h"
#include "formats/dxf/regions/loops.h"
#include "processing/face_orientation.h"
#include "processing/seam_closing.h"
#include "terrain/scans/scan_mesh.h"
#include "tools/extrusion/extrude.h"

namespace tsrn::dxf {
namespace {

constexpr std::string_view kReadCaption = "Reading DXF File";
constexpr std::string_view kCloudCaption = "Reading DXF Point Cloud File";

/// Returns whether one of them was ENTITIES.
bool ReadSections(TTsrnBase& state, GroupReader& groups, EntitySections& entities) {
    const auto show = [&](std::string_view caption) { state.ShowStatusText(caption, StatusMode::OncePerSecond); };
    bool hasEntities = false;
    while (!state.Failed() && groups.NextSection()) {
        const std::string_view section = Trim(groups.text());
        if (section == "HEADER") {
            show("Reading DXF HEADER Section");
            // The header is kept only in a mode that holds on to the drawing's entities; otherwise
            // its groups are passed over.
            if (state.model().dxfMode == DxfMode::None) {
                groups.SkipToEndSection();
            } else {
                ReadHeaderSection(groups, state.model().dxfHeader);
            }
        } else if (section == "TABLES") {
            show("Reading DXF TABLES Section");
            ReadTablesSection(groups, state, entities.layers());
        } else if (section == "BLOCKS") {
            show("Reading DXF BLOCKS Section");
            entities.ReadBlocksSection();
        } else if (section == "ENTITIES") {
            show("Reading DXF ENTITIES Section");
            // Set before reading, so an ENTITIES section that holds nothing still counts as
            // present.
            hasEntities = true;
            entities.ReadEntitiesSection();
        } else {
            groups.SkipToEndSection();
        }
    }
    return hasEntities;
}

void FinishPointCloud(TTsrnBase& state, ScanSamples& samples) {
    // Plain points become samples and leave no record, so a record here means that some other
    // entity was read.
    if (state.model().layers.size() > 1 || !state.model().dxfDataList.empty() || samples.empty()) {
        return state.ReportFailure(
            "This is NOT a valid point cloud file.\n\nOnly the POINT entity should be used in the file.", kCloudCaption,
            MessageIcon::Information);
    }
    PointCloudToMesh(state, std::move(samples));
}

/// A solid that was exported face by face, each as an anonymous block, becomes one surface again.
void JoinAnonymousBlockFaces(TTsrnBase& state, const std::unordered_set<const tag_DXF_DATA*>& meshes) {
    if (meshes.size() < 2) return;
    RecordList& records = state.model().dxfDataList;
    // The other records are set aside so that merging, seam closing and quad making touch the
    // block meshes alone; they are appended again at the end.
    RecordList others;
    for (tag_DXF_DATA& record : records) {
        if (!meshes.contains(&record)) others.PushBack(records.Extract(record));
    }
    state.MergeEntitiesOnEachLayer();
    for (tag_DXF_DATA& record : records) {
        CloseSeams(record, {kRegionTolerance, kRegionTolerance, kRegionTolerance});
        state.CleanGeometryRecord(record);
    }
    state.DeleteQuads();
    state.MakeQuads();
    std::vector<Geometry*> joined;
    for (tag_DXF_DATA& record : records) joined.push_back(&record);
    AlignSurfaceNormals(joined);
    records.Append(others);
}

void FinishModel(TTsrnBase& state, const EntitySections& entities) {
    tag_OBJECT_DATA& model = state.model();
    for (const tag_LAYER_DATA& layer : model.layers) {
        // Done in every mode, hence before the early return.
        if (layer.hasData && layer.lineType) layer.lineType->used = true;
    }
    if (model.dxfMode != DxfMode::None) return;

    // The set must be collected before the blocks are cleared, because finding it reads the name
    // of the block that owns each record.
    const auto anonymousMeshes = entities.AnonymousBlockMeshes();
    model.dxfBlocks.clear();
    JoinAnonymousBlockFaces(state, anonymousMeshes);
    if (model.extrusionMode) {
        state.engine<TExtrude>().PrepareExtrusionData();
    } else if (state.options.dxf.splitLayersByPen) {
        SplitLayersByPen(state);
    }
}

}  // namespace

void ReadDrawing(TTsrnBase& state, const InputFile& file) {
    tag_OBJECT_DATA& model = state.model();
    model.dxfHeader.clear();
    if (!model.extrusionMode) model.noFill = false;
    // Both cleanup options are forced on for this read and get their former values back on
    // whichever return is taken.
    const ScopedValue mergeVertices(state.options.cleanup.mergeVertices, true);
    const ScopedValue removeDuplicateFaces(state.options.cleanup.removeDuplicateFaces, true);
    const ScopeExit clearCaption([&] { state.ClearStatusText(); });
    state.ShowStatusText(model.readAsPointCloud ? kCloudCaption : kReadCaption);

    GroupReader groups(file.text(), state);
    EntitySections entities(state, file, groups);
    const bool hasEntities = ReadSections(state, groups, entities);
    // A failure that was already reported must not be followed by the message about a missing
    // section.
    if (state.Failed()) return;
    if (!hasEntities) {
        return state.ReportFailure("The DXF file did not contain an ENTITIES section.", kReadCaption,
                                   MessageIcon::Information);
    }
    // This is only a notice: the entities that could be converted are still finished below.
    if (entities.metAcisEntity() && !state.quiet) {
        state.ShowMessageBox(
            "3DSOLID, BODY and REGION are ACIS entities that are NOT converted.\n\n"
            "Export the drawing from AutoCAD as a 3DS file.",
            kReadCaption, MessageIcon::Information);
    }
    if (model.readAsPointCloud) {
        FinishPointCloud(state, entities.samples());
    } else {
        FinishModel(state, entities);
    }
}

}  // namespace tsrn::dxf
