/*
 * Recognizes, reads and writes both forms of 3D Studio file by handing the work to the ASCII or
 * the binary functions. Read lets FormOf choose the form, has a Scene filled and passes it to
 * FinishModel, which completes the layers and geometry. Write takes the form from the output
 * format and wraps the state in an OutputScene for the writer. The stages report failure through
 * the state, which is checked before the next one starts.
 */
#include "formats/3ds/3ds_engine.h"

#include "core/layer_names.h"
#include "core/state.h"
#include "formats/3ds/3ds_pose.h"
#include "formats/3ds/3ds_reader.h"
#include "formats/3ds/3ds_writer.h"
#include "io/line_reader.h"
#include "io/mesh/avatar_naming.h"
#include "io/phrases.h"

namespace tsrn {

using namespace studio3d;

namespace {

enum class Form { Unknown, Binary, Ascii };

Form FormOf(const InputFile& file) {
    constexpr int kLinesToExamine = 20;
    const std::string_view text = WithoutEmptyFirstLines(file.text());

    const auto root = static_cast<Chunk>(ByteReader(AsBytes(text), ByteOrder::little).U16());
    // The binary form is known by its first chunk id alone; otherwise the first 20 filled lines
    // are searched for an ASCII heading.
    if (root == Chunk::Main || root == Chunk::Editor || root == Chunk::Project) return Form::Binary;

    LineReader lines(text);
    for (int i = 0; i < kLinesToExamine; ++i) {
        // Past the end of a short text this gives empty lines, and the loop simply runs out.
        const std::string_view line = lines.ReadFilledLine().value_or("");
        if (StartsWithPhrase(line, "Ambient light color") || StartsWithPhrase(line, "Named object")) return Form::Ascii;
    }
    return Form::Unknown;
}

void AssignPens(TTsrnBase& state, const Scene& scene) {
    // Without material chunks there are no colors to derive pens from, so all layers get the
    // default pen.
    if (scene.hasMaterialChunks) return state.AssignLayerDxfPens();
    state.SortLayerNames();
    for (tag_LAYER_DATA& layer : state.model().layers) state.SetMaterialPen(layer.material, kDefaultPen);
}

void FinishModel(TTsrnBase& state, Scene& scene, ExpansionBudget budget) {
    tag_OBJECT_DATA& model = state.model();
    MakeLayerNamesUnique(model.layers);
    CopyInstances(state, scene, budget);
    if (state.Failed()) return;

    model.layerTree.RestoreLayerParents(model.layers);
    if (state.options.use3dsKeyframer) PoseObjects(model, scene);
    AssignPens(state, scene);

    for (tag_DXF_DATA& record : model.dxfDataList) {
        if (state.Failed()) return;
        state.CleanGeometryRecord(record);
    }
    // The loop above has cleaned the records already.
    state.skipCleanup = true;
    NameAvatarParts(model, AvatarNames::Sequence);
}

}  // namespace

bool TRw3ds::Identify(const InputFile& file) const {
    return FormOf(file) != Form::Unknown;
}

void TRw3ds::Read(const InputFile& file) {
    const Form form = FormOf(file);
    if (form == Form::Unknown) return;
    state().ShowStatusText("Reading 3D Studio File");

    Scene scene;
    form == Form::Binary ? ReadBinary(state(), file, scene) : ReadAscii(state(), file, scene);
    // The budget for copying instances is based on the file's size.
    if (!state().Failed()) FinishModel(state(), scene, ExpansionBudget(file.size()));
    state().ClearStatusText();
}

void TRw3ds::Write(const std::string& path) {
    const bool ascii = state().outputFormat == OutputFormat::Studio3dAscii;
    // Checked before the file is opened, so a model that does not fit leaves the output path
    // untouched. The ASCII form has no 16-bit counts and skips the check.
    if (!ascii && !FitsBinaryForm(state())) return;

    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    state().ShowStatusText("Writing 3D Studio File");
    const auto grid = model().hasLandscape ? state().BeginLandscapeOutput() : std::nullopt;
    const OutputScene scene(state(), grid);
    if (!state().Failed()) ascii ? WriteAscii(state(), scene, *out) : WriteBinary(state(), scene, *out);
    // Reached after a failure too, so the file is closed and the status text cleared either way.
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
