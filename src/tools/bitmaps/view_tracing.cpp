/*
 * Draws the view once with each traced layer in a flat colour that spells its number, then traces
 * the borders between those numbers and replaces the model by the outlines. Numbers are given out
 * while drawing, and names and true colours are collected separately; both go through the layers
 * in the same order with the same `IsTraced` test, which keeps them in step. The drawing has to
 * succeed before the model is cleared, so a failure there leaves the layers in place.
 */
#include "tools/bitmaps/view_tracing.h"

#include "core/model_change.h"
#include "core/numbers.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "platform/desktop.h"
#include "tools/bitmaps/bitmap_to_3d.h"
#include "tools/outlines/drawing_finish.h"

namespace tsrn {
namespace {

bool IsTraced(const tag_LAYER_DATA& layer) {
    return layer.output && layer.material.transparencyColor == Rgb{};
}

/// The view's shape, grown in steps for as long as it fits the screen.
PixelSize TracingSize(Viewport view) {
    constexpr int kGrowth = 5;
    constexpr PixelSize kUsualScreen{1920, 1080};
    const PixelSize screen = HasDisplay() ? ScreenSize() : kUsualScreen;
    PixelSize size{view.width, view.height};
    // A view without height skips the loop, which would otherwise divide by zero.
    while (view.height > 0) {
        // The width is worked out afresh from the view, so rounding does not add up. A view of 800
        // by 600 on a screen of 1920 by 1080 ends at 1440 by 1080, as the next height, 1085, no
        // longer fits.
        const PixelSize larger{(size.height + kGrowth) * view.width / view.height, size.height + kGrowth};
        if (larger.width > screen.width || larger.height > screen.height) break;
        size = larger;
    }
    // A view that was larger than the screen from the start is cut to it here, each side by
    // itself.
    return {std::min(size.width, screen.width), std::min(size.height, screen.height)};
}

/// While it exists, the traced layers glow in the colours that spell 1, 2 and so on, and the others are hidden.
class IdentificationColors {
public:
    explicit IdentificationColors(tag_OBJECT_DATA& model) : model_(model) {
        saved_.reserve(model.layers.size());
        for (const tag_LAYER_DATA& layer : model.layers)
            saved_.push_back({layer.material, layer.output, layer.hasVertexColors});
        for (int code = 0; tag_LAYER_DATA & layer : model.layers) {
            layer.output = IsTraced(layer);
            if (!layer.output) continue;
            // Counting starts at 1 because 0 is the background. Code 258 is 1 * 256 + 2, so it is
            // drawn with a green byte of 1 and a blue byte of 2.
            const Rgb color = ColorRaster::ColorOfCode(++code);
            layer.material = {.baseColor = color, .diffuseColor = color, .secondColor = color};
            layer.hasVertexColors = false;
        }
        model.refreshFlag = Refresh::Everything;
    }
    IdentificationColors(const IdentificationColors&) = delete;
    IdentificationColors& operator=(const IdentificationColors&) = delete;

    ~IdentificationColors() {
        // Saved looks are matched to layers by position alone, so no layer may be added or removed
        // while this object exists.
        for (auto look = saved_.begin(); tag_LAYER_DATA & layer : model_.layers) {
            std::tie(layer.material, layer.output, layer.hasVertexColors) = std::move(*look++);
        }
        model_.refreshFlag = Refresh::Everything;
    }

private:
    tag_OBJECT_DATA& model_;
    std::vector<std::tuple<tag_MATERIAL, bool, bool>> saved_;
};

bool RenderLayerCodes(TTsrnBase& state, TMy_Bitmap& picture) {
    const IdentificationColors colors(state.model());
    // Light, textures or anything drawn over a layer would change the colour that spells its code,
    // so they are all off for this one drawing.
    const ScopedValue background(state.colorMap[kColorBackground], {});
    const ScopedValue lights(state.lights, {.globalAmbient = {}, .directional = {}});
    const ScopedValue stage(state.options.stage.show, false);
    const ScopedValue restoredView(state.options.view);
    ViewOptions& view = state.options.view;
    view.renderMode = ViewOptions::RenderMode::FlatPerMaterial;
    view.showTextures = view.showViewAxes = view.showBackground = view.showMeasureLines = view.showBillboards = false;
    return state.RenderOglThumbnail(picture);
}

ColorRaster NameLayerCodes(const LayerList& layers, const TMy_Bitmap& picture) {
    // The first entry belongs to code 0, so the first traced layer lands at index 1, the code it
    // is drawn with.
    ColorRaster raster{picture, {PixelColor{}}, {"Background"}};
    for (const tag_LAYER_DATA& layer : layers) {
        if (!IsTraced(layer)) continue;
        const Rgb& color = layer.material.diffuseColor;
        raster.palette.push_back({UnitToByte(color.r), UnitToByte(color.g), UnitToByte(color.b)});
        raster.names.push_back(layer.name());
    }
    return raster;
}

}  // namespace

bool Convert3DTo2D(TTsrnBase& state) {
    tag_OBJECT_DATA& model = state.model();
    if (!model.IsIdle() || std::ranges::none_of(model.layers, IsTraced)) return false;
    const ScopedHourglass hourglass(state);
    const PixelSize size = TracingSize(state.viewport());
    TMy_Bitmap picture(size.width, size.height);
    // The raster refers to the picture rather than copying it, so it can be made before the
    // drawing and still read the finished pixels.
    const ColorRaster raster = NameLayerCodes(model.layers, picture);
    if (!RenderLayerCodes(state, picture)) return false;

    const ModelChange change(model);
    // Taken out here and put back below, so that the list outlasts `ClearWork`.
    std::vector<SourceFile> sources = std::move(model.sourceFiles);
    state.ClearWork();
    model.sourceFiles = std::move(sources);
    BuildOutlineRecords(state, raster, {.joinOutlines = false}, ExpansionBudget(picture.pixels().size()));
    for (tag_DXF_DATA& record : model.dxfDataList) record.entityCode = 0;
    state.AssignLayerDxfPens();
    return FinishDrawing(state);
}

}  // namespace tsrn
