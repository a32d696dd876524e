#pragma once

#include "formats/rwx/rwx_material.h"
#include "io/word_scanner.h"

namespace tsrn::rwx {

using MaterialCommand = void (*)(tag_RWX_MATERIAL& material, WordScanner& operands);

/// Null for a word that is no command which changes the material.
MaterialCommand FindMaterialCommand(std::string_view word);

}  // namespace tsrn::rwx
