/*
 * Relocates the model's textures with the host's folder, naming and format, after replacing codes
 * outside the known range by a default, because the enum conversions check nothing.
 */
#include "api/call.h"
#include "core/text.h"
#include "tsrn/textures.h"

using namespace tsrn;

int Tsrn_Relocate_Textures(const char* folder, int names, int format) {
    if (names < 0 || names > TSRN_RELOCATE_UNIQUE_NAMES) names = TSRN_RELOCATE_KEEP_EXISTING;
    if (format < 0 || format > TSRN_RELOCATE_AS_PNG) format = TSRN_RELOCATE_SAME_FORMAT;
    return api::Call(0, [&](TTsrnBase& state) {
        return state.RelocateTextures(TextOrEmpty(folder), RelocateNames{names}, RelocateFormat{format});
    });
}
