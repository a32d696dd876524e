/*
 * Picks the writer by output format: Vrml1 gets WriteVrml1, any other value gets WriteVrml2.
 */
#include "formats/vrml/write/vrml_writer.h"

#include "core/state.h"
#include "formats/vrml/vrml_engine.h"

namespace tsrn {

void TRwvrml::Write(const std::string& path) {
    state().outputFormat == OutputFormat::Vrml1 ? WriteVrml1(state(), path) : WriteVrml2(state(), path);
}

}  // namespace tsrn
