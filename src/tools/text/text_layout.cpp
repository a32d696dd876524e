/*
 * Sets a string as flat shapes sorted into layers. Characters are placed one after the other in
 * font units, then the text is scaled as a whole unless font units are kept, and last the letters
 * may be cut out of plates. The order matters, because the plate margin is added to coordinates
 * that already have their final scale. The error counter in the state ends the work between
 * characters and between plates.
 */
#include "tools/text/text_layout.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "tools/outlines/outline_chain.h"
#include "tools/text/ttf_font.h"

namespace tsrn {
namespace {

constexpr std::string_view kTextLayerName = "Text";

// Pens run from 1 to `kPenCount` - 1 and then start over, so that pen 0 is not handed out.
TextLayer NumberedLayer(std::size_t number) {
    return {fmt::format("{}{}", kTextLayerName, number), static_cast<int>(number % (kPenCount - 1)) + 1, {}};
}

std::vector<TextLayer> SetCharacters(TTsrnBase& state, const TrueTypeFont& font, std::u16string_view text,
                                     const TextOptions& options) {
    const bool layerEach = options.layerPerCharacter && text.size() > 1;
    std::vector<TextLayer> layers;
    if (!layerEach) layers.emplace_back(NumberedLayer(0)).name = kTextLayerName;

    // Each distinct character is shaped once. A damaged one is held as an empty optional, which
    // raises the error below.
    std::map<char16_t, std::optional<TextShapes>> known;
    for (int pen = 0; const char16_t code : text) {
        state.ShowStatusText("Creating characters", StatusMode::OncePerSecond);
        if (!known.contains(code)) known[code] = ShapeCharacter(state, font, code, options);
        if (!known[code]) state.RaiseError();
        if (state.Failed()) break;
        // A space gets a layer too, without shapes, so that the layer numbers keep step with the
        // positions in the text.
        if (layerEach) layers.push_back(NumberedLayer(layers.size()));
        TextShapes shapes = *known[code];
        ShiftAndScale(shapes, pen);
        std::ranges::move(shapes, std::back_inserter(layers.back().shapes));
        pen += AdvanceOf(font, code);
    }
    return layers;
}

// Only x is shifted, so the baseline stays at y = 0. With the line box of the font, the scale does
// not depend on which letters the text has.
void ScaleText(std::vector<TextLayer>& layers, const TrueTypeFont& font, const TextOptions& options) {
    const Box box = BoxAround(layers);
    double height = box.Size().y;
    if (options.fontLineBox) {
        const GlyphBox line = font.GetLineBox();
        height = line.yMax - line.yMin;
    }
    for (TextLayer& layer : layers) ShiftAndScale(layer.shapes, -box.min.x, options.height / UsableHeight(height));
}

/// Anticlockwise, with so many further corners along its bottom and top, which keep the triangles of a long plate
/// short.
Geometry MakePlate(const Box& plate, int extraCorners) {
    const double step = plate.Size().x / (extraCorners + 1);
    OutlineLoop corners;
    // With one extra corner and a plate from x = 0 to 10 the step is 5: the bottom gets 0, 5 and
    // 10, the top 10, 5 and 0.
    for (int i = 0; i <= extraCorners; ++i) corners.push_back({plate.min.x + i * step, plate.min.y, 0});
    corners.push_back({plate.max.x, plate.min.y, 0});
    for (int i = 0; i <= extraCorners; ++i) corners.push_back({plate.max.x - i * step, plate.max.y, 0});
    corners.push_back({plate.min.x, plate.max.y, 0});
    return MakeClosedOutline(corners);
}

/// Cuts each layer's unfilled outlines out of a plate. The plates lie side by side.
void AddBorderPlates(TTsrnBase& state, std::vector<TextLayer>& layers, int characterCount, const TextOptions& options) {
    const double margin = options.border;
    const Box text = BoxAround(layers);
    const std::size_t layerCount = layers.size();
    const int extraCorners = layerCount == 1 && characterCount > 1 ? characterCount : 0;

    // Starts with no width. With a margin of 2 and letters 10 and 6 wide, the plates span 0 to 14
    // and 14 to 24. All share the height of the whole text.
    Box plate{{0, text.min.y - margin, 0}, {0, text.max.y + margin, 0}};
    for (std::size_t i = 0; i < layerCount && !state.Failed(); ++i) {
        if (layers[i].shapes.empty()) continue;
        const Box letters = BoxAround({&layers[i], 1});
        plate.min.x = plate.max.x;
        plate.max.x += letters.Size().x + 2 * margin;
        ShiftAndScale(layers[i].shapes, plate.min.x + margin - letters.min.x);

        if (options.separateOutlines) {
            // Appending may move the layers in memory, so the source is reached by its index. The
            // copy is made before the plate joins the outlines of this layer.
            TextLayer& copy = layers.emplace_back(NumberedLayer(layerCount + i));
            copy.shapes = layers[i].shapes;
            FillGlyphOutlines(state, copy.shapes, options);
        }
        const Geometry outline = MakePlate(plate, extraCorners);
        FillGlyphOutlines(state, layers[i].shapes, options, &outline);
    }
}

}  // namespace

std::vector<TextLayer> LayOutText(TTsrnBase& state, const TrueTypeFont& font, std::u16string_view text,
                                  const TextOptions& options) {
    TextOptions letterOptions = options;
    // The holes must stay unpaired here, since the plate is to be filled together with the bare
    // outlines later.
    if (options.borderPlate) letterOptions.pairHoles = false;
    std::vector<TextLayer> layers = SetCharacters(state, font, text, letterOptions);
    if (!options.keepFontUnits) ScaleText(layers, font, options);
    if (options.borderPlate) AddBorderPlates(state, layers, static_cast<int>(text.size()), options);
    return layers;
}

Box BoxAround(std::span<const TextLayer> layers) {
    BoxBuilder builder;
    for (const TextLayer& layer : layers) {
        for (const Geometry& shape : layer.shapes) AddVertices(builder, shape);
    }
    return builder.box();
}

double UsableHeight(double height) {
    constexpr double kLeastHeight = 1e-6;
    return std::abs(height) < kLeastHeight ? 1 : height;
}

}  // namespace tsrn
