/*
 * Hands the finished clumps over to the model. Each mesh is first divided among layers by polygon
 * tag, then gives its prelights to those layers, and only then becomes a record that is split by
 * layer. Once all records exist they are cleaned and brought into the model's frame, and the
 * layers get their pivots, names and normals last, since these depend on the final geometry. The
 * meshes are moved out of the scene, so this can run only once for a scene.
 */
#include "formats/rwx/read/rwx_finish.h"

#include <algorithm>

#include "core/avatar_tags.h"
#include "core/axes.h"
#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "io/textures/tex_coords.h"
#include "processing/primitives/record_placement.h"
#include "processing/vertex_normals.h"

namespace tsrn::rwx {
namespace {

class Finisher {
public:
    Finisher(TTsrnBase& state, Scene& scene) : state_(state), model_(state.model()), scene_(scene) {}

    void Finish() {
        for (tag_RWX_CLUMP& clump : scene_.clumps) {
            if (clump.inPrototype) continue;
            // The mesh and the primitives become separate records, because only the mesh has
            // traits for its vertices.
            AddRecords(std::move(clump.mesh));
            AddRecords(std::move(clump.primitives));
        }
        for (const tag_LAYER_DATA* layer : scene_.layers) {
            for (tag_DXF_DATA& record : layer->records()) FinishRecord(record);
        }
        // The records have just been cleaned one by one, with merging of vertices switched off.
        state_.skipCleanup = true;
        state_.MergeLayerRecordsByKind(model_.dxfDataList);
        FinishLayers();
    }

private:
    void AddRecords(std::unique_ptr<ClumpMesh> mesh) {
        if (!mesh || mesh->faces.empty()) return;
        // Tags come before prelights, so that a layer split off for a tag takes the colour of its
        // own faces and not that of its parent's. Both need the face layers and traits, which the
        // record does not keep.
        SeparateTags(*mesh);
        TakePrelights(*mesh);
        tag_DXF_DATA& record = state_.AddGeometryRecord(mesh->faces[0].faceLayer);
        record.geometry() = std::move(*mesh);
        state_.SplitRecordByFaceLayer(record);
    }

    /// A layer keeps its faces with the lowest tag, and those of each further tag get a child layer.
    void SeparateTags(Geometry& mesh) {
        using LayersByTag = std::map<int, tag_LAYER_DATA*>;
        // Ordered by sequence number rather than by address, so that new layers are made in the
        // same order on each run.
        std::map<std::int64_t, LayersByTag> bySequence;
        for (tag_CONNECT& face : mesh.faces) {
            face.part = std::max(face.part, 0);
            bySequence[face.faceLayer->sequence()].try_emplace(face.part, face.faceLayer);
        }
        for (auto& [sequence, byTag] : bySequence) {
            // Negative tags have become 0, so a highest tag of 0 means that there is no other and
            // the layer can stay as it is.
            if (byTag.rbegin()->first == 0) continue;
            const int width = DecimalDigits(byTag.size() - 1);
            int number = 0;
            for (auto& [tag, layer] : byTag) {
                // Tags 0, 5 and 9 on one layer leave 0 where it is and make layers numbered 2 and
                // 3 for the others. Each entry still points to the original layer here, so the new
                // ones become its direct children and not a chain.
                if (++number > 1) layer = &AddTagLayer(*layer, NumberedLayerName(layer->name(), number, width));
                layer->material.polygonTag = tag;
            }
        }
        for (tag_CONNECT& face : mesh.faces) face.faceLayer = bySequence[face.faceLayer->sequence()][face.part];
    }

    /// The first prelight among a layer's vertices is its emissive colour. Prelights are numbered as they were read.
    void TakePrelights(const ClumpMesh& mesh) const {
        std::unordered_map<tag_LAYER_DATA*, std::size_t> firsts;
        for (const tag_CONNECT& face : mesh.faces) {
            for (const int corner : face.c) {
                const std::size_t number = mesh.TraitsOf(corner).prelight;
                if (number == 0) continue;
                // Keeps the lowest number met, since the order of faces need not be that in which
                // the vertices were read.
                std::size_t& first = firsts.try_emplace(face.faceLayer, number).first->second;
                first = std::min(first, number);
            }
        }
        for (const auto& [layer, number] : firsts) layer->material.secondColor = scene_.prelights[number];
    }

    tag_LAYER_DATA& AddTagLayer(const tag_LAYER_DATA& parent, std::string_view name) {
        tag_LAYER_DATA& layer = scene_.AddLayer(name, parent.material, parent.pivot);
        // The material is copied whole, but a body part must stay with one layer, the parent.
        layer.material.avatarTag = kNoAvatarTag;
        model_.layerTree.AddChildLayerNode(model_.layerTree.FindLayerTreeNode(parent), layer);
        return layer;
    }

    void FinishRecord(tag_DXF_DATA& record) {
        // Vertices in one place differ in their texture coordinates, or keep an edge sharp.
        const ScopedValue unmerged(state_.options.cleanup.mergeVertices, false);
        state_.CleanGeometryRecord(record);
        // Only the position is kept; the faces have held their own copy of the texture coordinates
        // since they were added.
        for (tag_FVECTOR& vertex : record.vertices) vertex = {.position = vertex.position};
        for (tag_CONNECT& face : record.faces) {
            // Tags and layers have done their work by now: the tag is in the layer's material, and
            // the record lies in its layer.
            face.part = 0;
            face.faceLayer = nullptr;
        }
        TransformRecord(record, scene_.modelMatrix);
        SwapRecordAxes(record);
        FlipTexCoordV(record);
    }

    void FinishLayers() {
        const bool isAvatar = std::ranges::any_of(
            scene_.layers, [](const tag_LAYER_DATA* layer) { return layer->material.avatarTag == kAvatarRootTag; });
        // Has to precede the loop, which takes the centre as pivot for models that are no avatar.
        state_.CalculateLayerCenters();
        for (tag_LAYER_DATA* layer : scene_.layers) {
            // The joint goes through the same matrix and change of axes as the vertices, or it
            // would lie apart from them.
            const Vec3 joint = ToModelAxes(SanitizeVector(scene_.modelMatrix * layer->pivot), AxisOrder::XzMinusY);
            layer->pivot = isAvatar ? joint : layer->center;
            if (isAvatar) NameAfterBodyPart(*layer);
            if (layer->material.smoothing) CalculateLayerVertexNormals(*layer, state_.options.softNormalAngle);
        }
        state_.AssignLayerDxfPens();
        model_.layerTree.RefreshLayerTreeTexts(model_.fileNumber);
        model_.layerTree.CleanUpLayerTree();
        if (isAvatar) model_.layerTree.NameLayersAfterGroups(model_.layers);
    }

    /// A layer that is no body part, but whose name begins with that of one, gets it in the usual letter case.
    void NameAfterBodyPart(tag_LAYER_DATA& layer) {
        const int ownTag = layer.material.avatarTag;
        if (ownTag >= kAvatarRootTag && ownTag < kAvatarTagCount) {
            return model_.layers.Rename(layer, AvatarTagName(AvatarNames::Standard, ownTag));
        }
        if (scene_.avatarComments) return;
        // The first part that fits wins, and the rest of the name stays: with a part called Neck,
        // NECK_2 would become Neck_2.
        for (int tag = kAvatarRootTag; tag < kAvatarTagCount; ++tag) {
            const std::string part = AvatarTagName(AvatarNames::Standard, tag);
            if (StartsWithNoCase(layer.name(), part))
                return model_.layers.Rename(layer, part + layer.name().substr(part.size()));
        }
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    Scene& scene_;
};

}  // namespace

void FinishScene(TTsrnBase& state, Scene& scene) {
    Finisher(state, scene).Finish();
}

}  // namespace tsrn::rwx
