/*
 * Parses the whole file into a scene first and puts it into the model only if nothing failed. The
 * reading state and the builder are gone by then, and with them their shares in the solids.
 */
#include "formats/vrml/read/vrml_reader.h"

#include "core/state.h"
#include "formats/vrml/read/vrml_parser.h"

namespace tsrn {
namespace {

vrml::Scene ParseScene(TTsrnBase& state, const InputFile& file) {
    vrml::Reading reading{.state = state, .budget = ExpansionBudget(file.size())};
    vrml::SceneBuilder builder(reading);
    vrml::Parser(reading, builder).ParseFile(file);
    return builder.TakeScene();
}

}  // namespace

void ReadVrmlFile(TTsrnBase& state, const InputFile& file) {
    state.ShowStatusText("Reading VRML File");
    state.options.inert.setByReaders = InertOptions{}.setByReaders;
    vrml::Scene scene = ParseScene(state, file);
    if (!state.Failed()) vrml::DeliverScene(state, std::move(scene));
    // Set after a failed read too.
    state.skipCleanup = true;
}

}  // namespace tsrn
