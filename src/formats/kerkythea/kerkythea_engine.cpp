/*
 * Exports the model as a Kerkythea scene file. Meshes are gathered first, and the file is opened
 * only once there is something to put in it. The calls then follow the nesting: kernel settings
 * directly under the root, next the scene object with its settings, models, cameras and lights,
 * and last the root's own parameters.
 */
#include "formats/kerkythea/kerkythea_engine.h"

#include "core/export_names.h"
#include "core/path.h"
#include "core/state.h"
#include "formats/kerkythea/kerkythea_models.h"
#include "io/escape.h"

namespace tsrn {
namespace {

// The result is a view into the model's string, so the list must not change while it is in use.
// With no image it is empty, which WriteGlobalSettings turns into its own marker.
std::string_view FirstBackgroundImage(const tag_OBJECT_DATA& model) {
    for (const std::string& image : model.backgroundImages) {
        if (!image.empty()) return image;
    }
    return {};
}

// A landscape grid takes the place of the layers' meshes. Without one, welding has to come before
// the walk over the layers, as ModelWriter reads the welded vertices.
void WriteModels(kerkythea::ModelWriter models, MeshLists& lists, const std::optional<LandscapeOutput>& grid) {
    if (grid) return models.WriteModel(*grid);
    lists.WeldVerticesNormalUv();
    lists.ForEachLayer([&](const OutputLayer& layer) {
        if (!layer.meshes.empty()) models.WriteModel(layer);
    });
}

}  // namespace

void TRwkerkythea::Write(const std::string& path) {
    MeshLists lists(state(), model().dxfDataList, {.uvOrigin = UvOrigin::Top});
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    const bool hasMeshes =
        std::ranges::any_of(lists.layers(), [](const OutputLayer& layer) { return !layer.meshes.empty(); });
    // Cameras or lights alone do not make a file. Failures from both gathering steps are checked
    // before the path is opened.
    const auto file = (grid || hasMeshes) && !state().Failed() ? state().OpenFileForWrite(path) : nullptr;
    if (!file) return;
    state().ShowStatusText("Writing Kerkythea File");
    // Must precede the models: their identifiers are built from these names, and two equal names
    // would give two objects the same identifier.
    MakeUniqueExportNames(model().layers);

    const std::string sceneName(PathBaseName(path));
    kerkythea::Document document(state(), *file);
    file->Line("<!-- \"{}\" -->", EscapeXmlComment(path));
    file->OpenBlock(R"(<Root Label="Default Kernel" Name="" Type="Kernel">)");
    WriteKernelSettings(document);
    document.OpenObject({"./Scenes/" + sceneName, "Default Scene", sceneName, "Scene"});
    WriteGlobalSettings(document, FirstBackgroundImage(model()));

    WriteModels(kerkythea::ModelWriter(state(), document, path), lists, grid);
    WriteCameras(state(), document);
    WriteLights(state(), document);
    WriteSceneParameters(document);
    document.CloseObject();
    WriteRootParameters(document, sceneName);
    file->CloseBlock("</Root>");
    file->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
