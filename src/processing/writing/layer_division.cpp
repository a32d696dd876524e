/*
 * Brings meshes that exceed a writer's limit within it by sorting their faces into ever smaller
 * lists, and gives each list that is cut off a layer and a record of its own. CheckWriterLimits
 * tests the output layers, obtains consent and starts RecordDivider, which walks the record list
 * once. New records are appended to that list, so the same walk reaches them later and can divide
 * them too. A failure stops further cutting, but halves already cut off still get records, so
 * their faces stay in the model.
 */
#include "processing/writing/layer_division.h"

#include <algorithm>
#include <optional>
#include <unordered_map>

#include <fmt/format.h>

#include "core/geometry_measures.h"
#include "core/layer_names.h"
#include "core/model_change.h"
#include "core/state.h"
#include "processing/layer_extraction.h"

namespace tsrn {
namespace {

constexpr std::string_view kCaption = "Write File";
constexpr double kFlatExtent = 1e-12;
constexpr int kLastPartNumber = 99;
constexpr std::size_t kLongestPartBase = 76;

bool IsTooLarge(const tag_DXF_DATA& record, const MeshLimitCheck& check) {
    if (!record.layer() || !record.layer()->output || record.faces.empty()) return false;
    if (!check.limit.Allows(record.vertexCount(), record.edgeCount(), record.faceCount())) return true;
    // No weld has more entries than the mesh has corners.
    const bool weldMayOverflow = check.writtenVertexCount && !check.limit.Allows(3 * record.faceCount(), 0, 0);
    // The weld is counted only when three corners per face could exceed the limit. With room for
    // 65000 vertices, a mesh of 20000 faces yields at most 60000 and passes without the call.
    return weldMayOverflow && !check.limit.Allows(check.writtenVertexCount(record), 0, 0);
}

bool MayDivide(TTsrnBase& state, const MeshLimitCheck& check) {
    // The option is tested before the quiet flag, so a quiet run that has it set still divides,
    // while one without it refuses instead of asking.
    if (state.options.divideWithoutAsking) return true;
    if (state.quiet) return false;
    const char* question = check.dxfPolyface ? "Too many vertices for a DXF Polyface.\nSome programs may not be able "
                                               "to read the file\nDivide all layers?"
                                             : "Too many vertices, edges or faces\n\nDivide all layers?";
    return state.ShowMessageBox(question, kCaption, MessageIcon::Question, MessageButtons::YesNo) == Answer::Yes;
}

/// What stays of a mesh, and the halves that were taken from it one after the other.
struct MeshPart {
    Geometry geometry;
    // Each entry carries what was cut from it in turn, so a mesh becomes a tree whose geometries
    // together hold each usable face once.
    std::vector<MeshPart> takenOff;
};

/// Halves lists of faces, so that each face is copied once however often the mesh is halved.
class MeshHalver {
public:
    MeshHalver(const Geometry& mesh, const WriterLimit& limit) : mesh_(mesh), limit_(limit) {}

    /// Halves the mesh once, and each half for as long as it is too large. Nothing when it cannot be halved.
    std::optional<MeshPart> Divide() {
        // Halving cannot get below one triangle with three vertices and three edges of its own, so
        // a limit that refuses this is given up before any work.
        const bool oneFaceFits = limit_.Allows(3, 3, 1);
        if (!oneFaceFits) return std::nullopt;
        Faces faces;
        faces.reserve(mesh_.faceCount());
        for (int index = 0; index < mesh_.faceCount(); ++index) {
            const tag_CONNECT& face = mesh_.faces[index];
            // Faces that fail this test end up in no part, because the cuts below look up vertices
            // by corner.
            if (mesh_.HasCorners(face)) faces.push_back({index, face.c, face.e});
        }
        BoxBuilder bounds;
        AddVertices(bounds, mesh_);
        // The first cut is made without testing the list: the caller may have found the mesh too
        // large by its welded vertex count, which BoundsIfTooLarge does not see.
        Faces upper = TakeUpperHalf(faces, bounds.box());
        if (upper.empty()) return std::nullopt;
        MeshPart whole = DivideWhileTooLarge(std::move(faces));
        // This half was cut before those taken from the remainder, so it goes in front to keep the
        // layers numbered in the order of cutting.
        whole.takenOff.insert(whole.takenOff.begin(), DivideWhileTooLarge(std::move(upper)));
        return whole;
    }

private:
    struct Face {
        int index;
        std::array<int, 3> corners;
        std::array<int, 3> edges;
    };
    using Faces = LargeVector<Face>;

    // Shrinks the list until it fits and recurses into each half taken off. With a limit of 3
    // faces and cuts by order, 10 faces shrink to 5 and then 3; the 5 taken off become 3 with a
    // nested 2, and the last cut gives another 2.
    MeshPart DivideWhileTooLarge(Faces faces) {
        MeshPart part;
        while (const std::optional<Box> bounds = BoundsIfTooLarge(faces)) {
            Faces upper = TakeUpperHalf(faces, *bounds);
            // Only a list of at most one face yields nothing here, and without this exit the loop
            // would not end.
            if (upper.empty()) break;
            part.takenOff.push_back(DivideWhileTooLarge(std::move(upper)));
        }
        std::vector<int> indices(faces.size());
        std::ranges::transform(faces, indices.begin(), &Face::index);
        part.geometry = extractor_.Faces(indices);
        return part;
    }

    std::optional<Box> BoundsIfTooLarge(const Faces& faces) {
        const auto faceCount = static_cast<int>(faces.size());
        // Too many faces settle the answer, so edges need no counting then; the vertices are still
        // collected because the box is built from them.
        const bool mayFit = limit_.Allows(0, 0, faceCount);
        // Both subsets are shared by all calls of the recursion, so their contents are lost at the
        // next call.
        vertices_.Clear();
        edges_.Clear();
        for (const Face& face : faces) {
            for (int k = 0; k < 3; ++k) {
                vertices_.Add(face.corners[k]);
                if (mayFit) edges_.Add(face.edges[k]);
            }
        }
        if (limit_.Allows(vertices_.size(), edges_.size(), faceCount)) return std::nullopt;
        BoxBuilder bounds;
        for (const int vertex : vertices_.members()) bounds.Add(mesh_.vertices[vertex].position);
        return bounds.box();
    }

    /// Halves across the first axis that parts the faces, or else by their order: those of a fan all start at one
    /// corner. Takes none of a single face.
    Faces TakeUpperHalf(Faces& faces, const Box& bounds) const {
        for (int axis = 0; axis < 3; ++axis) {
            if (bounds.Size()[axis] < kFlatExtent) continue;
            if (Faces upper = TakeBeyondMiddle(faces, bounds, axis); !upper.empty()) return upper;
        }
        // No axis has parted the faces, so the list is cut by position: of five faces the last two
        // go, of one face none.
        Faces later(faces.end() - std::ssize(faces) / 2, faces.end());
        faces.resize(faces.size() - later.size());
        return later;
    }

    /// Takes out the faces whose first corner does not lie below the middle; none when that would be all.
    Faces TakeBeyondMiddle(Faces& faces, const Box& bounds, int axis) const {
        const double middle = bounds.Center()[axis];
        Faces upper;
        upper.reserve(faces.size());
        auto lowerEnd = faces.begin();
        for (const Face& face : faces) {
            if (mesh_.vertices[face.corners[0]].position[axis] >= middle) {
                upper.push_back(face);
            } else {
                *lowerEnd++ = face;
            }
        }
        // With no lower face nothing has been written back yet, so the list is still whole for the
        // next axis to try.
        if (lowerEnd == faces.begin()) return {};
        faces.erase(lowerEnd, faces.end());
        return upper;
    }

    const Geometry& mesh_;
    const WriterLimit& limit_;
    GeometryExtractor extractor_{mesh_};
    IndexSubset vertices_{mesh_.vertexCount()};
    IndexSubset edges_{mesh_.edgeCount()};
};

tag_LAYER_DATA* AddPartLayer(TTsrnBase& state, const tag_LAYER_DATA& whole) {
    // Cutting the name first leaves room for the underscore and two digits. If the numbers 01 to
    // 99 are all taken, the result is null and the division fails.
    const std::string base = SanitizeName(whole.exportName.substr(0, kLongestPartBase));
    for (int number = 1; number <= kLastPartNumber; ++number) {
        const std::string name = fmt::format("{}_{:02}", base, number);
        if (state.model().layers.Find(name)) continue;

        tag_LAYER_DATA& part = state.AddLayer(name, LayerReuse::AlwaysNew);
        part.material = whole.material;
        part.hasUV = whole.hasUV;
        part.hasVertexColors = whole.hasVertexColors;
        part.dxfFlags = whole.dxfFlags;
        part.NoteGeometryFrom(whole);
        LayerTree& tree = state.model().layerTree;
        if (LayerTreeNode* parent = tree.FindLayerTreeNode(whole)) tree.AddChildLayerNode(parent, part);
        return &part;
    }
    return nullptr;
}

/// Gives the halves their layers and records. Those of a half are named when the walk along the list comes to it.
class RecordDivider {
public:
    RecordDivider(TTsrnBase& state, const MeshLimitCheck& check) : state_(state), check_(check) {}

    /// Goes from that record to the end of the list. False when a mesh is still too large, or a half has no layer of
    /// its own.
    bool DivideFrom(tag_DXF_DATA* record) {
        for (; record; record = record->next()) {
            if (const auto waiting = waiting_.extract(record)) AddRecords(*record, waiting.mapped());
            while (divided_ && IsTooLarge(*record, check_)) DivideRecord(*record);
        }
        return divided_;
    }

private:
    void DivideRecord(tag_DXF_DATA& record) {
        if (record.quadCount > 0) state_.QuadsToTriangles(record.layer());
        std::optional<MeshPart> whole = MeshHalver(record, check_.limit).Divide();
        divided_ = whole.has_value();
        if (!whole) return;
        record.geometry() = std::move(whole->geometry);
        AddRecords(record, whole->takenOff);
    }

    void AddRecords(const tag_DXF_DATA& whole, std::vector<MeshPart>& halves) {
        for (MeshPart& half : halves) {
            // After one failure the flag stays false, and this and all later halves join the layer
            // of the mesh they came from.
            tag_LAYER_DATA* layer = divided_ ? AddPartLayer(state_, *whole.layer()) : nullptr;
            divided_ = layer != nullptr;
            tag_DXF_DATA& part = state_.model().dxfDataList.PushBack();
            part.SetLayer(layer ? layer : whole.layer());
            part.kind = whole.kind;
            part.pen = whole.pen;
            part.savedLayer = whole.savedLayer;
            part.normalsMode = whole.normalsMode;
            part.geometry() = std::move(half.geometry);
            waiting_[&part] = std::move(half.takenOff);
            if (layer) state_.SortLayerNames();
        }
    }

    TTsrnBase& state_;
    const MeshLimitCheck& check_;
    std::unordered_map<const tag_DXF_DATA*, std::vector<MeshPart>> waiting_;
    bool divided_ = true;
};

}  // namespace

bool CheckWriterLimits(TTsrnBase& state, const MeshLimitCheck& check) {
    tag_OBJECT_DATA& model = state.model();
    const auto isTooLarge = [&](const tag_DXF_DATA& record) { return IsTooLarge(record, check); };
    const auto needsDividing = [&](const tag_LAYER_DATA& layer) {
        return std::ranges::any_of(layer.records(), isTooLarge);
    };
    if (std::ranges::none_of(model.layers.Outputs(), needsDividing)) return true;
    if (!MayDivide(state, check)) {
        state.RaiseError();
        return false;
    }

    const ModelChange change(model);
    model.layers.EndOutputAlone();
    // AddPartLayer builds the names of the parts from the export name, so this has to come before
    // the division.
    for (tag_LAYER_DATA& layer : model.layers) layer.exportName = layer.name();
    const bool divided = RecordDivider(state, check).DivideFrom(model.dxfDataList.first());

    model.refreshFlag = Refresh::Everything;
    state.RefreshLayerList();
    state.CountLayerData();
    state.RebuildTextureList();
    if (!divided) state.ReportFailure("Can not divide object due to error", kCaption, MessageIcon::Information);
    return divided;
}

}  // namespace tsrn
