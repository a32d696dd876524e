/*
 * Turns the flat node list into layers and records in one pass, keeping a stack of open groups and
 * the transforms in force. The list is in tree order, so a group is open until the index reaches
 * its end, and then the frame saved for it comes back. Each visible piece becomes a layer, and its
 * records are moved or copied into the model. Naming, body parts, pens and normals follow once all
 * layers exist. The scene is used up on the way.
 */
#include "formats/vrml/read/vrml_scene.h"

#include "core/avatar_tags.h"
#include "core/axes.h"
#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "formats/vrml/read/vrml_staging.h"
#include "processing/material_setters.h"
#include "processing/primitives/record_placement.h"
#include "processing/vertex_normals.h"

namespace tsrn::vrml {
namespace {

constexpr int kLayerNumberDigits = 6;

/// The transforms in force at a point of the tree.
struct Frame {
    Matrix4 matrix;
    Vec3 pivot;  ///< The sum of their translations.
    bool hasTransform = false;

    // The inner matrix goes on the right, so it acts on a point first. The pivot ignores rotation
    // and scale: translations (1,0,0) and (0,2,0) give (1,2,0) even with a turn between them.
    void Apply(const Matrix4& inner) {
        matrix = matrix * inner;
        pivot += TranslationOf(inner);
        hasTransform = true;
    }
};

struct OpenGroup {
    int end = 0;  ///< The first node after it.
    bool hidden = false;
    std::optional<Frame> frameAfter{};  ///< None when its placements go on.
};

// Used while other pieces still need the solid. The text is cloned as well, since a record owns
// it; the caller sets the layer.
std::unique_ptr<tag_DXF_DATA> CopyOfRecord(const tag_DXF_DATA& record) {
    auto copy = std::make_unique<tag_DXF_DATA>();
    copy->geometry() = record;
    copy->kind = record.kind;
    copy->normalsMode = record.normalsMode;
    if (record.text) copy->text = std::make_unique<tag_DXF_TEXT>(*record.text);
    return copy;
}

/// Lines and points are not lit: they show the emissive colour. Many files give them only a diffuse one.
void ShowUnlit(tag_MATERIAL& material) {
    if (material.secondColor != Rgb{}) SetMaterialColor(material, material.secondColor);
}

class SceneDelivery {
public:
    SceneDelivery(TTsrnBase& state, Scene& scene) : state_(state), model_(state.model()), scene_(scene) {}

    void DoTransform() {
        state_.ShowStatusText("Do Transform");
        // The bottom entry spans the whole list and is never popped, so the stack cannot run empty
        // inside the loop.
        std::vector<OpenGroup> groups{{.end = static_cast<int>(scene_.nodes.size())}};
        Frame frame;
        for (int index = 0; index < groups.front().end && !state_.Failed(); ++index) {
            // Several groups can end at one index: with sizes 3, 2, 1 at places 0, 1, 2 both
            // groups end at 3. The inner one is popped first, so the frame saved by the outermost
            // confining group is the one that stays.
            for (; index == groups.back().end; groups.pop_back()) frame = groups.back().frameAfter.value_or(frame);
            const tag_VRML_NODE& node = scene_.nodes[index];
            const bool hidden = node.hidden || groups.back().hidden;
            if (node.size > 1) {
                // Pushed before the visit, so that the saved frame lacks the node's own matrix. A
                // group hidden in its own right confines its placements whatever else it says.
                groups.push_back({.end = index + node.size, .hidden = hidden});
                if (node.confines != tag_VRML_NODE::Confines::Nothing || node.hidden) groups.back().frameAfter = frame;
            }
            Visit(node, hidden, frame);
        }
        AddSceneLights(state_, scene_.lights);
        state_.ClearStatusText();
    }

private:
    void Visit(const tag_VRML_NODE& node, bool hidden, Frame& frame) {
        switch (node.role) {
            using enum tag_VRML_NODE::Role;
            case Group:
            case Property: break;
            case Transform:
                // Without children there is no stack entry that would take the matrix back, so it
                // must not be applied.
                if (node.size > 1) frame.Apply(scene_.matrices[node.item]);
                break;
            case Placement: frame.Apply(scene_.matrices[node.item]); break;
            case Piece:
                if (!hidden) AddPiece(scene_.pieces[node.item], frame);
                // Released even when hidden, so that the last visible use can find itself the sole
                // owner. Viewpoints and lights are placed whether hidden or not.
                scene_.pieces[node.item].solid.reset();
                break;
            case Viewpoint:
                model_.sceneCameras.push_back(PlaceViewpoint(scene_.viewpoints[node.item], frame.matrix));
                break;
            case Light:
                PlaceLight(scene_.lights[node.item], frame.hasTransform ? &frame.matrix : nullptr, state_.options.vrml);
                break;
        }
    }

    tag_LAYER_DATA& AddLayer(const LayerName& exportName, int layerNumber) {
        const std::string name =
            NumberedLayerName(state_.options.defaultLayerName, layerCounter_++, kLayerNumberDigits);
        tag_LAYER_DATA& layer = state_.AddLayer(name, exportName.origin);
        layer.exportName = exportName.text;
        layer.layerNumber = layerNumber;
        layer.hasData = layer.output = true;
        return layer;
    }

    void AddPiece(const Piece& piece, const Frame& frame) {
        Solid& solid = *piece.solid;
        tag_LAYER_DATA& layer = AddLayer(piece.exportName, piece.layerNumber);
        // The pivot is summed in the file's axes and is turned to the model's only here.
        layer.pivot = ToModelAxes(SanitizeVector(frame.pivot), AxisOrder::XzMinusY);
        layer.material = MaterialOf(piece.appearance);
        layer.material.doubleSided = solid.doubleSided;
        SetMaterialSmoothingAngle(layer.material, solid.creaseAngle);
        // The first record speaks for all, so a solid needs at least one.
        if (solid.records.front()->kind != RecordKind::Mesh) ShowUnlit(layer.material);

        // The last owner may give its records away; an earlier one has to leave them for the
        // pieces to come.
        const bool isLastUse = piece.solid.use_count() == 1;
        for (std::unique_ptr<tag_DXF_DATA>& source : solid.records) {
            tag_DXF_DATA& record = model_.dxfDataList.PushFront(isLastUse ? std::move(source) : CopyOfRecord(*source));
            record.SetLayer(&layer);
            // The matrix is in the file's axes, so it has to act before the axes are swapped.
            if (frame.hasTransform) TransformRecord(record, frame.matrix);
            SwapRecordAxes(record);
            if (!solid.faceColors.empty()) SplitByFaceColor(record, solid.faceColors);
        }
        state_.CheckForUserAbort();
    }

    /// The record's own layer takes the lowest colour, and a copy of that layer each of the others.
    void SplitByFaceColor(tag_DXF_DATA& record, std::span<const int> colors) {
        tag_LAYER_DATA& own = *record.layer();
        std::vector<tag_LAYER_DATA*> layers{&own};
        while (layers.size() < colors.size()) {
            layers.push_back(&AddLayer({own.exportName, own.nameOrigin}, scene_.recordCounter++));
            layers.back()->material = own.material;
            layers.back()->pivot = own.pivot;
        }
        for (std::size_t i = 0; i < colors.size(); ++i) SetMaterialColor(layers[i]->material, ColorOfCode(colors[i]));
        for (tag_CONNECT& face : record.faces) {
            face.faceLayer = layers[std::ranges::lower_bound(colors, face.part) - colors.begin()];
        }
        state_.SplitRecordByFaceLayer(record);
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    Scene& scene_;
    int layerCounter_ = 0;
};

/// A world with a layer "pelvis" is an avatar, whose parts get their standard names.
void TagBodyParts(LayerList& layers) {
    if (!layers.Find(AvatarTagName(AvatarNames::Sequence, kAvatarRootTag))) return;
    for (tag_LAYER_DATA& layer : layers) {
        const int tag = FindAvatarTag(AvatarNames::Sequence, layer.name()).value_or(kNoAvatarTag);
        if (tag == kNoAvatarTag) continue;
        layers.Rename(layer, AvatarTagName(AvatarNames::Standard, tag));
        layer.material.avatarTag = static_cast<std::int16_t>(tag);
    }
}

}  // namespace

void DeliverScene(TTsrnBase& state, Scene scene) {
    SceneDelivery(state, scene).DoTransform();
    if (state.Failed()) return;
    // Body parts are found by layer name, so the names are put together first.
    state.AssembleLayerNames();
    TagBodyParts(state.model().layers);
    state.AssignLayerDxfPens();
    CleanUpVertexNormals(state.model().dxfDataList);
}

}  // namespace tsrn::vrml
