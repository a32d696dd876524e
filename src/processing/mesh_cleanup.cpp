/*
 * Runs the clean-up passes on geometry and splits records whose edges or faces belong elsewhere.
 * `CleanGeometryRecord` picks the passes from the mode and the options and leaves the main work to
 * `RemoveDuplicates`, which drops bad items, welds vertices and then drops repeats. Seams are
 * closed after that, followed by another round of the same if it changed anything. The shared
 * state supplies the options and tells whether the task has failed, which is tested between the
 * steps.
 */
#include "processing/mesh_cleanup.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "processing/duplicate_removal.h"
#include "processing/layer_extraction.h"
#include "processing/mesh_edges.h"
#include "processing/seam_closing.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

std::string_view LayerName(const tag_DXF_DATA& record) {
    return record.layer() ? std::string_view(record.layer()->name()) : std::string_view();
}

std::string Caption(std::string_view step, std::string_view layerName) {
    return layerName.empty() ? std::string(step) : fmt::format("{} (Layer: {})", step, layerName);
}

/// An axis without a tolerance of its own has the fixed one.
Vec3 WeldTolerance(Vec3 wanted) {
    for (int axis = 0; axis < 3; ++axis) {
        // Negated so that a value that is not a number is replaced as well. {0.01, 0, -1} keeps
        // 0.01 and gets the fixed tolerance on the other two axes.
        if (!(wanted[axis] > 0)) wanted[axis] = kCoincidentWithin;
    }
    return wanted;
}

}  // namespace

void MeshCleanup::CleanGeometryRecord(tag_DXF_DATA& record, CleanupMode mode) {
    if (record.vertices.empty() || record.edges.empty() || state().options.cleanup.skip) return;
    // Without faces the edges are all there is to the shape, so they stay.
    if (mode.discardLineEdges && !record.faces.empty()) DiscardLineEdges(record);
    if (mode.soundUnlessWelded && state().options.cleanup.mergeVertices) {
        const int vertexCount = record.vertexCount();
        WeldVertices(record, WeldTolerance({}));
        // An unchanged count means that nothing merged, so by the caller's promise nothing is bad
        // or repeated and the remaining passes are skipped. Unused vertices still have to go.
        if (record.vertexCount() == vertexCount) return RemoveUnusedVertices(record);
    }
    RemoveDuplicates(record, LayerName(record), mode.useMergeTolerance);
    if (!mode.closeSeams || !state().options.cleanup.mergeVertices || state().Failed()) return;
    // The host may have set the tolerance for a model in other units.
    constexpr double kSmallShare = 1e-3;
    // A share of the box's diagonal: a box of 3 by 4 by 0 has a diagonal of 5, which gives 0.005.
    const double small = kSmallShare * VectorLength(BoxAround(record).Size());
    // The second round welds with the fixed tolerance, as closing the seams has already used the
    // wider one.
    if (CloseSeams(record, WeldTolerance(mergeTolerance), small)) RemoveDuplicates(record, LayerName(record));
}

void MeshCleanup::RemoveDuplicates(Geometry& geometry, std::string_view layerName, bool useMergeTolerance) {
    const CleanupOptions& options = state().options.cleanup;
    if (geometry.vertices.empty() || geometry.edges.empty() || options.skip || state().Failed()) return;
    ShowCleanupCaption("Remove Duplicates", layerName);
    RemoveBadEdgesAndFaces(geometry);
    // If every edge was bad, the work ends here and the vertices stay.
    if (geometry.edges.empty()) return ClearCleanupCaption();

    ShowCleanupCaption("Remove Duplicate Vertices", layerName);
    if (state().Failed()) return ClearCleanupCaption();
    if (options.mergeVertices) WeldVertices(geometry, WeldTolerance(useMergeTolerance ? mergeTolerance : Vec3{}));

    // Welding leaves collapsed edges and faces behind, so it is too late for an abort.
    if (!geometry.faces.empty()) ShowCleanupCaption("Remove Duplicate Polygons", layerName);
    RemoveRepeats(geometry, options.removeDuplicateFaces ? RepeatedQuads::Drop : RepeatedQuads::Keep);
    ClearCleanupCaption();
}

void MeshCleanup::RemoveBadEdgesAndPolygons(Geometry& geometry, std::string_view layerName) {
    ShowCleanupCaption("Remove bad edges and polygons", layerName);
    RemoveBadEdgesAndFaces(geometry);
    ClearCleanupCaption();
}

void MeshCleanup::SplitOffLineEdges(tag_DXF_DATA& record) {
    tag_LAYER_DATA* layer = record.layer();
    if (!layer) return;
    // `TakeLineEdges` uses the edge numbers in the faces directly as indices, so faces that name
    // missing edges must go first.
    RemoveBadEdgesAndPolygons(record, layer->name());
    Geometry lines = TakeLineEdges(record);
    if (lines.edges.empty()) return;

    state().AddGeometryRecord(layer, RecordKind::Outline).geometry() = std::move(lines);
    layer->NoteGeometry();
}

void MeshCleanup::SplitRecordByFaceLayer(tag_DXF_DATA& record) {
    tag_LAYER_DATA* ownLayer = record.layer();
    if (!ownLayer || !record.IsMesh()) return;
    const auto isForeign = [&](const tag_CONNECT& face) { return face.faceLayer && face.faceLayer != ownLayer; };
    const bool mixed = std::any_of(record.faces.begin(), record.faces.end(), isForeign);
    for (tag_CONNECT& face : record.faces) {
        // From here on null means the record's own layer, which the last extraction relies on.
        // This is done even when there is nothing to split.
        if (!isForeign(face)) face.faceLayer = nullptr;
    }
    if (!mixed) return;

    RemoveBadEdgesAndPolygons(record, ownLayer->name());
    LayerExtractor extractor(record);
    for (tag_LAYER_DATA* layer : extractor.faceLayers()) {
        if (!layer) continue;
        Geometry faces = extractor.ExtractLayerFaces(layer);
        if (faces.faces.empty()) continue;
        tag_DXF_DATA& part = state().AddGeometryRecord(layer);
        part.normalsMode = record.normalsMode;
        part.geometry() = std::move(faces);
    }
    // Comes last because the extractor was made from this record, whose geometry is replaced here
    // by the faces with a null layer.
    record.geometry() = extractor.ExtractLayerFaces(nullptr);
}

void MeshCleanup::SetPointsInFaces(tag_DXF_DATA& record) {
    state().ShowStatusText(Caption("Set points in faces", LayerName(record)), StatusMode::OncePerSecond);
    for (tag_CONNECT& face : record.faces) {
        if (record.HasEdges(face)) {
            SetFaceCornersFromEdges(record, face);
        } else {
            // Three zeros are the mark by which `CompactMeshRecord` recognises a cleared face. The
            // corners stay as they were.
            face.e = {};
        }
    }
}

void MeshCleanup::ShowCleanupCaption(std::string_view step, std::string_view layerName) {
    if (state().options.cleanup.showCaptions) {
        state().ShowStatusText(Caption(step, layerName), StatusMode::OncePerSecond);
    } else {
        // Keeps the user able to abort at each step when no captions are shown.
        state().CheckForUserAbort();
    }
}

void MeshCleanup::ClearCleanupCaption() {
    if (state().options.cleanup.showCaptions) state().ClearStatusText();
}

}  // namespace tsrn
