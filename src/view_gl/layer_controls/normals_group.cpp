/*
 * Builds the label and buttons for vertex normals and carries out what they ask. A button hands a
 * smoothing angle, or none to erase, to a shared handler, which calls SetLayerNormals if the layer
 * can be edited and reports a change only if that returns true.
 */
#include "view_gl/layer_controls/normals_group.h"

#include "core/changed_layers.h"
#include "core/state.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

// One record with both faces and a normals mode is enough; a mode on a record without faces does
// not count.
bool HasNormals(const tag_LAYER_DATA& layer) {
    return std::any_of(layer.records().begin(), layer.records().end(),
                       [](const tag_DXF_DATA& record) { return !record.faces.empty() && record.normalsMode != 0; });
}

}  // namespace

ui::Control NormalsGroup(TTsrnBase& state, LayerChoice& choice, const std::string& smooth, const std::string& flat,
                         const std::function<void()>& changed) {
    using namespace ui;
    // The texts are captured by value, since the control outlives this call. `choice` is captured
    // by reference and must live as long as the control.
    const auto caption = [&choice, smooth, flat] { return HasNormals(choice.layer()) ? smooth : flat; };
    const auto color = [&choice] { return HasNormals(choice.layer()) ? PixelColor{255, 0, 0} : PixelColor{}; };
    const auto set = [&state, &choice, changed](std::optional<double> smoothingAngle) {
        if (choice.CanEdit() && SetLayerNormals(state.model(), choice.layer(), smoothingAngle)) changed();
    };
    // The angles are read from the options at the click, so a later change of them is respected.
    return Group("Vertex Normals", {Label(caption).Name("Normals").Color(color),
                                    Row({Button("Hard", [&state, set] { set(state.options.hardNormalAngle); })
                                             .Hint("Calculate hard smoothing vertex normals for selected layer"),
                                         Button("Soft", [&state, set] { set(state.options.softNormalAngle); })
                                             .Hint("Calculate soft smoothing vertex normals for selected layer"),
                                         Button("Erase", [set] { set(std::nullopt); })
                                             .Name("Erase normals")
                                             .Hint("Erase vertex normals for selected layer")})});
}

bool SetLayerNormals(tag_OBJECT_DATA& model, tag_LAYER_DATA& layer, std::optional<double> smoothingAngle) {
    // Calculating always counts as a change, even if the layer already had normals.
    if (smoothingAngle) {
        CalculateLayerVertexNormals(layer, *smoothingAngle);
    } else if (!EraseLayerVertexNormals(layer)) {
        return false;
    }
    MarkLayerChanged(model, layer);
    return true;
}

}  // namespace tsrn
