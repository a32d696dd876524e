// The exports that turn TrueType text into the model.
#include "api/call.h"
#include "core/scope_guard.h"
#include "tools/outlines/drawing_finish.h"
#include "tools/text/ttf_engine.h"
#include "tsrn/tsrn.h"

namespace tsrn::api {
namespace {

// Longer texts are cut, not refused: of 300 characters the first 255 are built.
constexpr std::size_t kMaxTextLength = 255;

bool BuildTrueTypeText(TTsrnBase& state, std::u16string_view text) {
    const ScopedHourglass hourglass(state);
    const ScopedValue quiet(state.quiet, true);
    // The fallback font is stored in the options, so it stays chosen after this call.
    if (state.options.text.faceName.empty()) state.options.text.faceName = "Arial";
    state.options.mouse.mode = MouseOptions::Mode::Normal;
    state.engine<TRttf>().ReadFontAndBuild(text);
    return FinishDrawing(state);
}

template <class Unit>
int ReplaceModelByText(const Unit* text) {
    // Tested before the clear, so a null or empty text leaves the current model alone.
    if (!text || !*text) return 0;
    Tsrn_Clear();
    const bool built = Call(false, [&](TTsrnBase& state) {
        std::u16string codes;
        // The unsigned cast prevents sign extension: a char of 0xE9 becomes 0x00E9, not 0xFFE9.
        // Bytes are not decoded as UTF-8.
        while (codes.size() < kMaxTextLength && *text)
            codes.push_back(static_cast<std::make_unsigned_t<Unit>>(*text++));
        return BuildTrueTypeText(state, codes);
    });
    // Removes what a failed build may have left behind.
    if (!built) Tsrn_Clear();
    return built;
}

}  // namespace
}  // namespace tsrn::api

int Tsrn_TTF_To3D(const char* text) {
    return tsrn::api::ReplaceModelByText(text);
}

int Tsrn_TTF_Unicode_To_3D(const uint16_t* text) {
    return tsrn::api::ReplaceModelByText(text);
}
