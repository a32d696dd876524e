/*
 * Gives a host the size, spacing, height range and single heights of a landscape's grid, and lets
 * it read and change the colours used to draw it. Queries on the grid go through CallOnLandscape,
 * so they give 0 for other models; the colour map belongs to the state and needs no landscape. A
 * picture of the terrain takes two steps: Tsrn_CreateDemBitmap sizes a bitmap kept in the model,
 * and Tsrn_GetDemClip paints into it and copies it to a window.
 */
#include "tsrn/terrain.h"

#include <cmath>

#include "api/call.h"
#include "api/host_values.h"
#include "core/scope_guard.h"
#include "core/text.h"
#include "platform/x11_connection.h"
#include "terrain/dem_clip.h"

using namespace tsrn;

namespace {

/// Runs `body(state, landscape)` when the model is a landscape; otherwise gives 0.
template <class Body>
int CallOnLandscape(Body body) {
    // The && chain turns the body's result into 1 or 0, and the body does not run unless both
    // conditions on the model hold.
    return api::Call(0, [&](TTsrnBase& state) {
        tag_OBJECT_DATA& model = state.model();
        return model.hasLandscape && !model.dxfDataList.empty() && body(state, model.landscape);
    });
}

// Writes both values or neither, so a host that passes one null pointer gets 0 and no half-filled
// result.
template <class T>
bool StorePair(T first, T second, T* firstTarget, T* secondTarget) {
    if (!firstTarget || !secondTarget) return false;
    *firstTarget = first;
    *secondTarget = second;
    return true;
}

bool IsDemColor(int index) {
    return index >= 0 && index < kDemColorCount;
}

// Depths other than 8 and 24 fall back to 32 bits, so 16 gives a 32-bit bitmap.
BitmapFormat FormatOfDepth(int bits) {
    switch (bits) {
        case 8: return BitmapFormat::pf8bit;
        case 24: return BitmapFormat::pf24bit;
        default: return BitmapFormat::pf32bit;
    }
}

SeaLevelMode ToSeaLevelMode(int mode) {
    switch (mode) {
        case TSRN_CONTOUR_SEA_AT_COLOR_4: return SeaLevelMode::SeaAtColor4;
        case TSRN_CONTOUR_SEA_AT_COLOR_0: return SeaLevelMode::SeaAtColor0;
        default: return SeaLevelMode::MinimumAtColor0;
    }
}

}  // namespace

int Tsrn_GetDemSize(int* columns, int* rows) {
    return CallOnLandscape([&](TTsrnBase&, const tag_LANDSCAPE& landscape) {
        return StorePair(landscape.columns, landscape.rows, columns, rows);
    });
}

int Tsrn_GetDemSpacing(double* dx, double* dy) {
    return CallOnLandscape([&](TTsrnBase&, const tag_LANDSCAPE& landscape) {
        return StorePair(landscape.spacingX, landscape.spacingY, dx, dy);
    });
}

int Tsrn_GetDemMinMax(double* min, double* max) {
    return CallOnLandscape([&](TTsrnBase&, const tag_LANDSCAPE& landscape) {
        return StorePair(landscape.range.min, landscape.range.max, min, max);
    });
}

int Tsrn_GetDemHeight(int column, int row, float* height) {
    return CallOnLandscape([&](TTsrnBase&, const tag_LANDSCAPE& landscape) {
        // With 100 columns the last valid column is 99. On failure the host's value is left as it
        // was.
        if (!height || column < 0 || column >= landscape.columns || row < 0 || row >= landscape.rows) return false;
        *height = landscape.Height(column, row);
        return true;
    });
}

int Tsrn_GetDemColorMap(int index, float rgb[3]) {
    return api::Call(0, [&](TTsrnBase& state) {
        if (!rgb || !IsDemColor(index)) return false;
        api::StoreColor(ToRgb(state.demColorMap[index]), rgb);
        return true;
    });
}

int Tsrn_SetDemColorMap(int index, const float rgb[3]) {
    return api::Call(0, [&](TTsrnBase& state) {
        if (!rgb || !IsDemColor(index)) return false;
        // The map keeps the colour as ToRgb8 gives it, so reading it back may differ slightly from
        // the value that was set.
        state.demColorMap[index] = ToRgb8(api::LoadColor(rgb));
        state.RefreshDemView();
        return true;
    });
}

int Tsrn_CreateDemBitmap(int bits, int width, int height) {
    return CallOnLandscape([&](TTsrnBase& state, const tag_LANDSCAPE&) {
        // Tested before the old bitmap is dropped, so a bad size leaves the existing one in place.
        if (width < 1 || height < 1) return false;
        state.model().demBitmap = {};
        state.model().demBitmap.SetSize(width, height, FormatOfDepth(bits));
        return true;
    });
}

void Tsrn_DeleteDemBitmap() {
    // Uses the plain call rather than CallOnLandscape, so the bitmap can be released even when the
    // model is not a landscape.
    api::Call([](TTsrnBase& state) { state.model().demBitmap = {}; });
}

int Tsrn_GetDemClip(uintptr_t window, int x0, int y0) {
    return CallOnLandscape([&](TTsrnBase& state, const tag_LANDSCAPE& landscape) {
        TMy_Bitmap& bitmap = state.model().demBitmap;
        if (!window || bitmap.IsEmpty() || x0 < 0 || y0 < 0) return false;
        PaintDemClip(landscape, state.demColorMap, {x0, y0}, bitmap);
        // Without a display the clip is still painted into the model's bitmap and the call still
        // gives 1.
        if (HasDisplay()) X11Connection::Get()->CopyToWindow(window, bitmap);
        return true;
    });
}

void Tsrn_WriteDemContourMap(const char* fileName, int mode, float factor1, float factor2) {
    if (TextOrEmpty(fileName).empty()) return;
    CallOnLandscape([&](TTsrnBase& state, const tag_LANDSCAPE& landscape) {
        state.contourMap.SetMode(ToSeaLevelMode(mode), landscape.range);
        // The sign is dropped, so -2.5 acts as 2.5. These settings stay in the state's contour map
        // after the call.
        state.contourMap.SetFactors(std::abs(factor1), std::abs(factor2));
        state.contourMap.grey = false;
        // Holds quiet on just for the write; the earlier value returns when the scope ends.
        const ScopedValue quiet(state.quiet, true);
        state.WriteDemContourMap(fileName);
        return true;
    });
}
