/*
 * Recognises a VRML file by the version its first line announces, and hands the reading to
 * ReadVrmlFile.
 */
#include "formats/vrml/vrml_engine.h"

#include "formats/vrml/read/vrml_reader.h"
#include "formats/vrml/read/vrml_vocabulary.h"

namespace tsrn {

bool TRwvrml::Identify(const InputFile& file) const {
    return vrml::VersionOf(file.text()).has_value();
}

void TRwvrml::Read(const InputFile& file) {
    ReadVrmlFile(state(), file);
}

}  // namespace tsrn
