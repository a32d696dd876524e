/*
 * Hands a base name to RenameEmbeddedTextures; a null or empty name gives 0 without calling it.
 */
#include "api/call.h"
#include "api/host_values.h"
#include "tsrn/materials.h"

using namespace tsrn;

int Tsrn_Rename_Embedded_Textures(const char* baseName) {
    return api::Call(
        0, [&](TTsrnBase& state) { return !api::IsEmptyOrNull(baseName) && state.RenameEmbeddedTextures(baseName); });
}
